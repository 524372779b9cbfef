#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <numeric>

namespace UI::Gx {

// Counts frames in slots of 300 ms. The rate is that of the last four that are complete.
class FrameRate {
public:
    void CountFrame(int64_t milliseconds) {
        const int64_t slot = milliseconds / slotLength;
        for (int64_t i = std::min<int64_t>(slot - currentSlot, counts.size()); i > 0; --i) {
            std::shift_left(counts.begin(), counts.end(), 1);
            counts.back() = 0;
        }
        currentSlot = slot;
        ++counts.back();
    }

    int32_t GetFramesPerSecond() const {
        return std::accumulate(counts.begin(), counts.end() - 1, 0) * 1000 / (4 * slotLength);
    }

private:
    static constexpr int32_t slotLength = 300;

    std::array<int32_t, 5> counts{};  // the current one last
    int64_t currentSlot = 0;
};

}  // namespace UI::Gx
