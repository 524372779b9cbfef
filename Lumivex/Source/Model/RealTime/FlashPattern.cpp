/*
 * Works out the intervals of a strobe once, in the constructor, and answers every later question
 * from one running total, GetOpenTimeUntil. Both IsOpen and GetClosure take the difference of two
 * such totals, so they agree on where each flash starts and ends.
 */
#include "Model/RealTime/FlashPattern.h"

#include <algorithm>

namespace Model::RealTime {

namespace {

// 0 is the shortest interval, 255 the longest.
constexpr uint8_t randomLengths[] = {53,  221, 84,  99,  9,   153, 234, 215, 42,  57,  124,
                                     84,  146, 20,  186, 30,  232, 69,  148, 28,  202, 128,
                                     221, 144, 194, 184, 110, 85,  170, 176, 162, 239, 139,
                                     228, 175, 69,  185, 233, 167, 35,  62,  197};

// The limits of a strobe come from files, and may be anything.
int64_t CutToMilliseconds(float time, int64_t least) {
    // A NaN fails the comparison and gives the least value; an infinite time is cut to 1e9, which
    // keeps the cast defined.
    return time > least ? int64_t(std::min(time, 1e9f)) : least;
}

}  // namespace

FlashPattern::FlashPattern(float frequency, float flashSeconds, bool random)
    : flash(ToMilliseconds(flashSeconds)) {
    const int64_t shortest = GetPeriod(frequency);
    if (!random) {
        intervals[count++] = length = shortest;
        return;
    }
    const int64_t longest = CutToMilliseconds(3000 / frequency, 1);
    for (const uint8_t share : randomLengths) {
        // At 10 hertz the limits are 100 and 300, so the share 53 gives 100 + 53 * 200 / 255 =
        // 141.
        intervals[count] = shortest + share * (longest - shortest) / 255;
        length += intervals[count++];
    }
}

int64_t FlashPattern::GetPeriod(float frequency) {
    return CutToMilliseconds(1000 / frequency, 1);
}

int64_t FlashPattern::ToMilliseconds(float seconds) {
    return CutToMilliseconds(seconds * 1000, 0);
}

bool FlashPattern::IsOpen(int64_t position) const {
    return GetOpenTimeUntil(position + 1) > GetOpenTimeUntil(position);
}

float FlashPattern::GetClosure(int64_t end, uint32_t window) const {
    // The window must be above 0, since it also divides below.
    end += length * (window / length + 1);  // whole rounds, so that the window starts above 0
    return 1 - float(GetOpenTimeUntil(end) - GetOpenTimeUntil(end - window)) / window;
}

int64_t FlashPattern::GetOpenTimeUntil(int64_t position) const {
    const int64_t rounds = position / length;
    int64_t rest = position % length;
    int64_t open = 0;
    for (uint32_t i = 0; i < count; ++i) {
        // A flash longer than its interval fills it and does not run into the next.
        const int64_t lit = std::min(flash, intervals[i]);
        // The rest is negative for intervals not yet reached, and the clamp makes them count 0.
        // With one interval of 100 and a flash of 20, position 250 gives 2 * 20 + 20 = 60.
        open += rounds * lit + std::clamp<int64_t>(rest, 0, lit);
        rest -= intervals[i];
    }
    return open;
}

}  // namespace Model::RealTime
