#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Core/Types/Composite/Vector2f.h"

namespace Communication::Base {
class LaserImage;
}

namespace UI::Gx {

struct LaserVertex {
    Core::Types::Composite::Vector2f position;  // in the beam's image, from -1 to 1
    std::array<float, 4> color;                 // linear Rec. 709, and the coverage
};

// Lengths are in the units of the positions.
struct LaserPen {
    Core::Types::Composite::Vector2f scale;  // of the frame, about its middle
    float width;
    float texel;
};

// The lines and dots of a laser frame as triangles, in the bytes of their vertices; what passes
// 2 MiB is dropped. Takes the frame's lock.
std::vector<uint8_t> BuildLaserStrokes(const Communication::Base::LaserImage& frame,
                                       const LaserPen& pen);

}  // namespace UI::Gx
