/*
 * Checks the arithmetic behind the size and quality of frames, without a device. FrameSizes turns
 * a view and a preset or level into sizes, AdaptiveQuality moves that level by the measured times,
 * and FrameRate counts frames by their time stamps. The last two keep state between calls, so the
 * tests feed them frame by frame.
 */
#include <gmock/gmock.h>

#include "UI/Gx/Viewport/AdaptiveQuality.h"
#include "UI/Gx/Viewport/FrameRate.h"
#include "UI/Gx/Viewport/FrameSizes.h"

namespace UI::Gx {

using testing::FieldsAre;
using Size = FrameSizes::Size;

TEST(FrameSizes, InternalSizeFollowsViewAndPreset) {
    // Sides are rounded up to multiples of 8 and end at 4096: 8000 x 400 shrinks to 4096 x 204.8
    // and becomes 4096 x 208. A limit of 600 rows makes 1080p 1066.7 wide, hence 1072.
    const struct {
        Size view;
        int32_t preset, heightLimit;
        Size expected;
    } cases[] = {
        {{1280, 720}, 3, 0, {1712, 960}},   {{1920, 1080}, 3, 0, {2400, 1352}},
        {{3840, 2160}, 4, 0, {3840, 2160}}, {{7680, 4320}, 2, 0, {3840, 2160}},
        {{640, 360}, 2, 0, {1280, 720}},    {{640, 360}, 0, 0, {856, 480}},
        {{8000, 400}, 4, 0, {4096, 208}},   {{1920, 1080}, 2, 600, {1072, 600}},
        {{5120, 1}, 2, 0, {4096, 8}},       {{1, 1000}, 2, 480, {8, 480}},
    };
    for (const auto& [view, preset, limit, expected] : cases)
        EXPECT_THAT(FrameSizes::GetInternalSize(view, {preset, false, limit}),
                    FieldsAre(expected.x, expected.y));
    // With adaptive quality the limit of 600 does not apply.
    EXPECT_THAT(FrameSizes::GetInternalSize({1920, 1080}, {2, true, 600}), FieldsAre(1920, 1080));
}

TEST(FrameSizes, LevelShrinksSurfacesAndHazeEvenMore) {
    const FrameSizes lowest = FrameSizes::ForLevel({1920, 1080}, 0);
    EXPECT_THAT(lowest.requested, FieldsAre(432, 240));
    EXPECT_THAT(lowest.volumetric, FieldsAre(216, 120));
    EXPECT_THAT(FrameSizes::ForLevel({1920, 1080}, 0.25f).volumetric, FieldsAre(1280, 720));
    EXPECT_THAT(FrameSizes::ForLevel({1920, 1080}, 1).requested, FieldsAre(1920, 1080));
}

TEST(AdaptiveQuality, FollowsTheTimeOfTheDevice) {
    // Each row starts anew at level 0.25. Eight slow frames of 0.05 s change nothing yet, while
    // twelve lower it to 0.23. A second number of 0.1 caps the level in the very first frame.
    const struct {
        AdaptiveQuality::Frame frame;
        int frameCount;
        float level;
    } cases[] = {
        {{0, 1, 0.05}, 8, 0.25f},  // it waits at first
        {{0, 1, 0.05}, 12, 0.23f},   {{0, 1, 0.01}, 12, 0.26f},
        {{0, 1, 0.025}, 100, 0.25f}, {{0, 1, 0.025, 0.5}, 12, 0.23f},
        {{0, 0.1f, 0.025}, 1, 0.1f}, {{2, 1, 0.3}, 1, 0.05f},
        {{2, 1, 0.3}, 2, 0.04f},     {{2, 1, 0.3}, 7, 0},
        {{4, 1, 0.045}, 100, 0.25f}, {{3, 1, 0.045}, 9, 0.25f - 0.01f / 3},
    };
    for (int row = 0; const auto& [frame, frameCount, level] : cases) {
        AdaptiveQuality quality;
        for (int i = 0; i < frameCount; ++i)
            quality.Update(frame);
        EXPECT_NEAR(quality.GetLevel(), level, 1e-6) << row;
        ++row;
    }
}

TEST(AdaptiveQuality, LeapsDownWhenManyLightsComeOn) {
    const auto getLevelAfter = [](uint32_t ratio, double gpuTime) {
        AdaptiveQuality quality;
        AdaptiveQuality::Frame frame{0, 1, gpuTime, 1, 1000, 1000};
        for (int i = 0; i < 64; ++i)
            quality.Update(frame);
        frame.lightCost *= ratio;
        quality.Update(frame);
        return quality.GetLevel();
    };
    // The leap follows the inverse root of the ratio: 0.5 / 5 = 0.1 and 0.5 / 4 = 0.125, while a
    // ratio of 6 takes only a small step.
    EXPECT_FLOAT_EQ(getLevelAfter(25, 0.025), 0.1f);
    EXPECT_FLOAT_EQ(getLevelAfter(16, 0.025), 0.125f);
    EXPECT_FLOAT_EQ(getLevelAfter(6, 0.025), 0.249f);
    // Slow frames have already brought the level to 0, so the leap to 0.1 would be a rise.
    EXPECT_EQ(getLevelAfter(25, 1), 0);  // and never up
}

TEST(FrameRate, CountsTheLastCompleteSlotsAndForgetsAfterAPause) {
    FrameRate rate;
    // One frame every 20 ms makes 50 in a second.
    for (int time = 0; time <= 3000; time += 20)
        rate.CountFrame(time);
    EXPECT_EQ(rate.GetFramesPerSecond(), 50);
    // The slots before this frame are empty and its own is not complete, so it does not count yet.
    rate.CountFrame(60000);
    EXPECT_EQ(rate.GetFramesPerSecond(), 0);
}

}  // namespace UI::Gx
