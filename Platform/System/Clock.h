#pragma once

#include <cstdint>

namespace Platform::System {

// Nanoseconds of a clock that never jumps, since an arbitrary start.
int64_t GetMonotonicNanoseconds();

}  // namespace Platform::System
