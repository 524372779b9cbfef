/*
 * Works out the pixel sizes of a lit frame in two steps. GetInternalSize fits the targets to the
 * view and the quality options, and ForLevel then picks the part of them that a frame fills at a
 * given level. Both end in RoundUp, so that sizes stay multiples of 8 and halves and quarters of
 * them are exact.
 */
#include "UI/Gx/Viewport/FrameSizes.h"

#include <algorithm>
#include <cstdint>

namespace UI::Gx {

using Size = FrameSizes::Size;

namespace {

// Below this level the haze shrinks faster than the surfaces, down to half their size.
constexpr float fullHazeLevel = 0.15625f;
constexpr int32_t maxEnlargedWidth = 4096;

Size RoundUp(Size size) {
    const auto round = [](int32_t length) { return std::max((length + 7) / 8 * 8, 8); };
    return {round(size.x), round(size.y)};
}

Size ScaleToHeight(Size size, int32_t height) {
    return {int32_t(int64_t(size.x) * height / size.y), height};
}

// By a third or a quarter, whichever stays below its limit.
Size Enlarge(Size size, int32_t thirdLimit, int32_t quarterLimit) {
    // With limits of 1080 and 1440, a height of 720 becomes 960, 1080 becomes 1350, and 1200
    // stays, as 1500 would be too much.
    if (const Size larger = size + Divide(size, 3); larger.y < thirdLimit)
        return larger;
    const Size larger = size + Divide(size, 4);
    return larger.y < quarterLimit ? larger : size;
}

int32_t GetMinInternalHeight(int32_t preset) {
    return preset == 0 ? 480 : preset == 1 ? 540 : preset == 4 ? 900 : 720;
}

}  // namespace

Size FrameSizes::GetInternalSize(Size view, const RenderOptions& options) {
    Size size = view;
    if (options.qualityPreset == 3)
        size = Enlarge(view, 1080, 1440);
    else if (options.qualityPreset == 4)
        size = Enlarge(view, 1440, 2160);
    if (size.y > maxHeight)
        size = ScaleToHeight(size, maxHeight);
    if (const int32_t least = GetMinInternalHeight(options.qualityPreset); size.y < least) {
        size = ScaleToHeight(size, least);
        // For preset 2, a view of 3000 by 300 would become 7200 by 720. It is cut to 4096 by 409,
        // which keeps its shape but falls below the least height, and is rounded to 4096 by 416.
        if (size.x > maxEnlargedWidth)
            size = {maxEnlargedWidth, least * maxEnlargedWidth / size.x};
    }
    if (!options.adaptiveQuality && options.heightLimit > 0 && size.y > options.heightLimit)
        size = ScaleToHeight(size, options.heightLimit);
    return RoundUp(size);
}

FrameSizes FrameSizes::ForLevel(Size internal, float level) {
    // Level 0.25 gives 720 rows, so internal targets of 1920 by 1080 are filled to 1280 by 720.
    // Higher levels stop at the internal size.
    const float height = (1 - level) * minHeight + level * maxHeight;
    const float width = float(internal.x) / internal.y * height;
    const Size requested =
        RoundUp({std::min(int32_t(width), internal.x), std::min(int32_t(height), internal.y)});
    const float haze = 0.5f + 0.5f * std::min(level / fullHazeLevel, 1.0f);
    return {internal, requested,
            RoundUp({int32_t(haze * requested.x), int32_t(haze * requested.y)})};
}

}  // namespace UI::Gx
