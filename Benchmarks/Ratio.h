#pragma once

#include <algorithm>
#include <chrono>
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
template <typename Clock = std::chrono::steady_clock, typename Ours, typename Reference>
bool PrintRatio(const char* name, double limit, Ours ours, Reference reference, int rounds = 30) {
    const auto time = [](auto& run) {
        const auto start = Clock::now();
        run();
        return std::chrono::duration<double>(Clock::now() - start).count();
    };
    double fastestOurs = time(ours), fastestReference = time(reference);
    for (int round = 0; round < rounds; ++round) {
        fastestOurs = std::min(fastestOurs, time(ours));
        fastestReference = std::min(fastestReference, time(reference));
    }
    const double ratio = fastestOurs / fastestReference;
    std::printf("%-50s %5.2f%s\n", name, ratio, ratio > limit ? "  TOO SLOW" : "");
    return ratio <= limit;
}
