#pragma once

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
    double fastestOurs = HUGE_VAL, fastestReference = HUGE_VAL;
    for (int round = 0; round <= rounds; ++round) {
        fastestOurs = std::min(fastestOurs, time(ours));
        prepare();
        fastestReference = std::min(fastestReference, time(reference));
    }
    const double ratio = fastestOurs / fastestReference;
    std::printf("%-50s %5.2f%s\n", name, ratio, ratio > limit ? "  TOO SLOW" : "");
    return ratio <= limit;
}
