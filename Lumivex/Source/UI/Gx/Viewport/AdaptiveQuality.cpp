/*
 * Turns the light load and device time of each frame into a level from 0 to 1. Update first
 * compares the load with its recent average and reacts to a leap at once. Only without such a
 * leap, and as a rule after the cooldown, does it follow the device time. Every change made in
 * answer to load or time goes through SetLevel, which clamps the level and starts the cooldown
 * again.
 */
#include "UI/Gx/Viewport/AdaptiveQuality.h"

#include <algorithm>
#include <numeric>

namespace UI::Gx {

namespace {

constexpr double step = 0.001;

}  // namespace

struct AdaptiveQuality::Thresholds {
    // The load, as a multiple of the recent one, above which the level falls by a step, is halved,
    // and leaps down to the jump level
    float spikeRatio, halvingRatio, jumpRatio, jumpLevel;
    // Seconds of the device, above which the level leaps down to the slow level, or falls...
    double hardTime, slowLevel, bigDecreaseTime, smallDecreaseTime;
    // ...and below which it rises
    double smallIncreaseTime, bigIncreaseTime;
    double stepFactor;
};

const AdaptiveQuality::Thresholds& AdaptiveQuality::GetThresholds(int32_t preset) {
    static constexpr Thresholds byPreset[] = {
        {5, 15, 20, 0.1f, 0.0975, 0, 0.0375, 0.030833333, 0.0225, 0.014166667, 1},
        {7, 15, 13, 0.1f, 0.1975, 0.05f, 0.0475, 0.030833333, 0.029758065, 0.023815789, 1},
        {15, 30, 30, 0.3f, 0.125, 0.1f, 1 / 17.0, 0.04, 1 / 30.0, 1 / 32.0, 2 / 3.0},
        {15, 30, 30, 0.3f, 0.125, 0.1f, 1 / 17.0, 0.05, 1 / 26.0, 1 / 30.0, 2 / 3.0},
    };
    return byPreset[std::clamp(preset, 1, 4) - 1];  // 0 is as 1
}

void AdaptiveQuality::Update(const Frame& frame) {
    const Thresholds& thresholds = GetThresholds(frame.preset);
    const float loadRatio = AddLoad(frame);
    // A view with half of the time counts 0.01 s as 0.02 s, as if it had to fill the whole frame.
    // The share must not be 0.
    const double gpuTime = frame.gpuTime / frame.timeShare;
    level = std::min(level, frame.ceiling);

    if (loadRatio > thresholds.jumpRatio)
        SetLevel(std::min(level, thresholds.jumpLevel));
    else if (loadRatio > thresholds.halvingRatio)
        SetLevel(level / 2);
    else if (loadRatio > thresholds.spikeRatio)
        SetLevel(level - step);
    else if (cooldown > 0 && gpuTime <= thresholds.hardTime)
        --cooldown;
    else
        FollowGpuTime(gpuTime, frame.ceiling, thresholds);
}

void AdaptiveQuality::Rest() {
    level = std::min(level, startLevel);
}

float AdaptiveQuality::AddLoad(const Frame& frame) {
    const double width = frame.previousWidth;
    // The cost counts as at least 1000. At a width of 1920 that gives a load of 4.6, and a cost of
    // 10000 gives 46, which after steady frames is a ratio of 10.
    const auto load = float(std::max(frame.lightCost * 0.01, 10.0) * width * width * 1.25e-7);
    // Taken before the new load is stored, so that a spike does not raise the average it is
    // compared with.
    const float average = std::accumulate(loads.begin(), loads.end(), 0.0f) / loads.size();
    loads[nextLoad++ % loads.size()] = load;
    return load / std::max(average, 0.1f);
}

void AdaptiveQuality::FollowGpuTime(double gpuTime, float ceiling, const Thresholds& thresholds) {
    const double smallStep = 5 * step * thresholds.stepFactor, bigStep = 2 * smallStep;
    // Once at the slow level, a time that is still above hardTime goes on to the next test and
    // lowers the level by big steps, of 0.01 where stepFactor is 1.
    if (gpuTime > thresholds.hardTime && level > thresholds.slowLevel)
        SetLevel(thresholds.slowLevel);
    else if (gpuTime > thresholds.bigDecreaseTime && level > 0)
        SetLevel(level - bigStep);
    else if (gpuTime > thresholds.smallDecreaseTime && level > 0)
        SetLevel(level - smallStep);
    else if (gpuTime < thresholds.bigIncreaseTime && level < ceiling)
        SetLevel(level + smallStep);
    else if (gpuTime < thresholds.smallIncreaseTime && level < ceiling)
        SetLevel(level + step);
}

void AdaptiveQuality::SetLevel(double newLevel) {
    level = float(std::clamp(newLevel, 0.0, 1.0));
    cooldown = 2;
}

}  // namespace UI::Gx
