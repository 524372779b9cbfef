/*
 * Gives the system's monotonic clock as one number: 2 s and 5 ns become 2'000'000'005.
 */
#include "Platform/System/Clock.h"

#include <ctime>

namespace Platform::System {

int64_t GetMonotonicNanoseconds() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return now.tv_sec * int64_t{1'000'000'000} + now.tv_nsec;
}

}  // namespace Platform::System
