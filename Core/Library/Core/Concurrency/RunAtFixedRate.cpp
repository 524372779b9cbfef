/*
 * Runs a callback on the calling thread at a steady pace, sleeping through most of each gap and
 * yielding through its last 2 ms.
 */
#include "Core/Concurrency/RunAtFixedRate.h"

#include <chrono>
#include <thread>

#include "Core/Assert.h"
#include "Platform/System/Clock.h"

namespace Core::Concurrency {

void RunAtFixedRate(uint32_t rate, std::function<bool()> pass) {
    using Platform::System::GetMonotonicNanoseconds;
    CORE_ASSERT("Core/Library/Core/Concurrency/RunAtFixedRate", rate > 0);
    // The fraction is dropped: a rate of 60 gives 16,666,666 ns.
    const int64_t period = 1'000'000'000 / rate;
    // A sleep may end late, so the last stretch is only yielded away.
    constexpr int64_t yieldOnly = 2'000'000;

    int64_t start = GetMonotonicNanoseconds();
    while (pass()) {
        const int64_t next = start + period;
        // The reading that ends the wait becomes the next start, so a late pass shifts those after
        // it.
        while ((start = GetMonotonicNanoseconds()) < next) {
            if (next - start > yieldOnly) {
                std::this_thread::sleep_for(std::chrono::nanoseconds(next - start - yieldOnly));
            } else {
                for (int i = 0; i < 10; ++i)
                    std::this_thread::yield();
            }
        }
    }
}

}  // namespace Core::Concurrency
