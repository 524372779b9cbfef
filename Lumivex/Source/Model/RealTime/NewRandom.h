#pragma once

#include <atomic>
#include <cstdint>

#include "Core/Types/Random.h"

namespace Model::RealTime {

// With a seed that no other has had, so that no two strobes or flames move alike.
inline Core::Types::Random NewRandom() {
    static std::atomic<uint32_t> seed = 1;
    return Core::Types::Random(seed++);
}

}  // namespace Model::RealTime
