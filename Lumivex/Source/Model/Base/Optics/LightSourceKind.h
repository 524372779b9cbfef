#pragma once

#include <cstdint>

namespace Model::Base {

// What a light source emits. Files may hold other codes, here and below.
enum class LightSourceKind : int32_t {
    Glow = 0,  // is seen, and lights nothing
    Light = 1,
    Video = 2,  // projects pictures
    Laser = 3,
    VideoPanel = 4,  // shows pictures on its cells, and lights nothing
};

enum class LampTechnology : int32_t { Default = 0, Incandescent = 1 };

}  // namespace Model::Base
