#include "Core/Concurrency/RunAtFixedRate.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>
#include <vector>

namespace Core::Concurrency {

TEST(RunAtFixedRateTests, KeepsPassesAPeriodApartAndMakesUpForNone) {
    using Clock = std::chrono::steady_clock;
    std::vector<Clock::time_point> starts;
    std::vector ends{Clock::now()};
    RunAtFixedRate(200, [&] {
        starts.push_back(Clock::now());
        if (starts.size() == 2)
            std::this_thread::sleep_for(std::chrono::milliseconds(17));
        ends.push_back(Clock::now());
        return starts.size() < 6;
    });
    ASSERT_EQ(starts.size(), 6);
    // A period counts from some moment between the end of one pass and the start of the next.
    for (size_t i = 1; i < starts.size(); ++i)
        EXPECT_GE(starts[i] - ends[i - 1], std::chrono::milliseconds(5)) << i;
}

}  // namespace Core::Concurrency
