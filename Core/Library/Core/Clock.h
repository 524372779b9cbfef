#pragma once

#include <cstdint>

namespace Core::Clock {

// Since the process started; never jumps. May be called on any thread.
int64_t GetMilliseconds();

}  // namespace Core::Clock
