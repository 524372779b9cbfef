#pragma once

#include <array>
#include <cstdint>

namespace UI::Gx {

// Holds the frame rate of a live view by moving its level, from which FrameSizes follow. It creeps
// by the time that the device has needed, and leaps when many more lights come on at once.
class AdaptiveQuality {
public:
    static constexpr float startLevel = 0.25f;

    struct Frame {
        int32_t preset = 2;
        float ceiling = 1;          // the level at which the targets are filled
        double gpuTime = 0;         // seconds, of the slowest recent frame
        double timeShare = 1;       // of this view, among all that are lit
        uint32_t lightCost = 0;     // of all lights that shine
        int32_t previousWidth = 0;  // in pixels
    };

    void Update(const Frame& frame);
    // For views that are not live: they come back at no more than the level of the start.
    void Rest();

    float GetLevel() const { return level; }

private:
    struct Thresholds;

    static const Thresholds& GetThresholds(int32_t preset);
    float AddLoad(const Frame& frame);  // and compare it with the recent ones
    void FollowGpuTime(double gpuTime, float ceiling, const Thresholds& thresholds);
    void SetLevel(double newLevel);

    float level = startLevel;
    int32_t cooldown = 8;  // frames in which only a spike changes the level
    std::array<float, 64> loads = [] {
        std::array<float, 64> ones;
        ones.fill(1);
        return ones;
    }();
    uint32_t nextLoad = 0;
};

}  // namespace UI::Gx
