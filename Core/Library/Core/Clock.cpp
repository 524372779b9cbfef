#include "Core/Clock.h"

#include "Platform/System/Clock.h"

namespace Core::Clock {

static int64_t GetStart() {
    static const int64_t start = Platform::System::GetMonotonicNanoseconds();
    return start;
}

// Takes the start while the program loads, unless somebody asks for the time even earlier.
[[maybe_unused]] static const int64_t startAtLoad = GetStart();

int64_t GetMilliseconds() {
    const int64_t start = GetStart();
    return (Platform::System::GetMonotonicNanoseconds() - start) / 1'000'000;
}

}  // namespace Core::Clock
