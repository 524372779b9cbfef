/*
 * Checks how DateTime writes and orders dates, and compares its local clock with the C library's.
 */
#include "Core/Types/DateTime.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdlib>
#include <ctime>

#include "Support/PrintString.h"

namespace Core::Types {
namespace {

TEST(DateTime, ComparesAndWritesDates) {
    // The day of the week, 4 for Thursday, stands between month and day.
    const DateTime time{2024, 3, 4, 7, 14, 5, 9, 20};
    EXPECT_EQ(time.ToString(), U"2024-03-07 14:05:09");
    EXPECT_EQ(time.ToDateString(), U"2024-03-07");
    DateTime other = time;
    // The day of the week plays no part in the order.
    other.dayOfWeek = 1;
    EXPECT_EQ(time.Compare(other), 0);
    ++other.milliseconds;
    EXPECT_EQ(time.Compare(other), -1);
    other.month = 2;
    EXPECT_EQ(time.Compare(other), 1);
}

TEST(DateTime, ReadsTheLocalClock) {
    // POSIX counts offsets westwards, so this zone is 5:30 ahead of UTC, and the same 19800
    // seconds are subtracted below.
    setenv("TZ", "XXX-5:30", 1);
    tzset();
    const time_t before = std::time(nullptr);
    const DateTime local = DateTime::GetLocal();
    using Clock = std::chrono::system_clock;  // std::time may lag behind it
    const time_t after = Clock::to_time_t(Clock::now());
    unsetenv("TZ");
    tzset();
    tm fields{.tm_sec = local.second,
              .tm_min = local.minute,
              .tm_hour = local.hour,
              .tm_mday = local.day,
              .tm_mon = local.month - 1,
              .tm_year = local.year - 1900};
    const time_t utc = timegm(&fields) - (5 * 60 + 30) * 60;
    EXPECT_LE(before, utc);
    EXPECT_LE(utc, after);
    // timegm has filled in tm_wday from the date.
    EXPECT_EQ(local.dayOfWeek, fields.tm_wday);
}

}  // namespace
}  // namespace Core::Types
