#pragma once

#include <sched.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <ctime>

// Keeps the compiler from dropping a result that nobody reads.
template <typename T>
void Use(const T& value) {
    asm volatile("" : : "r"(&value) : "memory");
}

// Counts the time that all threads of the program spend on a processor.
struct ProcessorClock {
    using duration = std::chrono::duration<double>;
    static duration now() { return duration(double(std::clock()) / CLOCKS_PER_SEC); }
};

// A core is slow while its other half serves another virtual machine, and a thread tends to stay
// where it is. So it moves on, but not in each round, as caches are cold at first.
inline void SpreadOverCores(int round) {
    constexpr int roundsEach = 4;
    cpu_set_t allowed, next;
    if (round % roundsEach != 0 || sched_getaffinity(0, sizeof allowed, &allowed) != 0)
        return;
    CPU_ZERO(&next);
    CPU_SET(round / roundsEach % CPU_COUNT(&allowed), &next);
    if (sched_setaffinity(0, sizeof next, &next) == 0)
        sched_setaffinity(0, sizeof allowed, &allowed);
}

// Runs both in turn and prints how long ours takes in units of the reference, each at its fastest.
// False when that is beyond the limit, which leaves room for a busy machine above the target.
// `prepare` runs before each reference and does not count.
template <typename Clock = std::chrono::steady_clock, typename Ours, typename Reference,
          typename Prepare = void (*)()>
bool PrintRatio(
    const char* name, double limit, Ours ours, Reference reference, int rounds = 30,
    Prepare prepare = [] {}) {
    const auto time = [](auto& run) {
        const auto start = Clock::now();
        run();
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    // Each start of a program has its stack elsewhere, and is slower where a value lies across two
    // pages. From here on every start has the same places.
    alignas(4096) const char startOfPage = 0;
    Use(startOfPage);
    double fastestOurs = HUGE_VAL, fastestReference = HUGE_VAL;
    for (int round = 0; round <= rounds; ++round) {
        SpreadOverCores(round);
        fastestOurs = std::min(fastestOurs, time(ours));
        prepare();
        fastestReference = std::min(fastestReference, time(reference));
    }
    const double ratio = fastestOurs / fastestReference;
    std::printf("%-50s %5.2f%s\n", name, ratio, ratio > limit ? "  TOO SLOW" : "");
    return ratio <= limit;
}
