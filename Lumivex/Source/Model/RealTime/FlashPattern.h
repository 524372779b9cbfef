#pragma once

#include <array>
#include <cstdint>

namespace Model::RealTime {

// When a strobe is open: intervals that repeat for ever, each of which begins with a flash. All in
// whole milliseconds. An even strobe has one interval, a random one 42 of one to three periods.
//
//   |##......|##..............|##...|##......|##..
class FlashPattern {
public:
    FlashPattern(float frequency, float flashSeconds, bool random);  // above 0 hertz

    static int64_t GetPeriod(float frequency);  // at least 1
    static int64_t ToMilliseconds(float seconds);

    bool IsOpen(int64_t position) const;
    // The share of the time before `end` for which it is closed.
    float GetClosure(int64_t end, uint32_t window) const;

private:
    int64_t GetOpenTimeUntil(int64_t position) const;

    std::array<int64_t, 42> intervals;
    uint32_t count = 0;
    int64_t length = 0;  // of all intervals
    const int64_t flash;
};

}  // namespace Model::RealTime
