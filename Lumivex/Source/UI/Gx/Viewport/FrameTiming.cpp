/*
 * Measures live frames with a ring of three timers. EndFrame closes the timer of its frame, steps
 * to the oldest one and reads that before the next BeginFrame uses it again. Results that pass the
 * filters go through Accumulate into the recent frames and the statistics. BeginFrame and EndFrame
 * must therefore alternate.
 */
#include "UI/Gx/Viewport/FrameTiming.h"

#include <algorithm>
#include <cmath>

#include "Core/Windows/Direct3D11/Adapter.h"
#include "Core/Windows/ModalLoop.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

using Core::Windows::FinishedModalLoops;

namespace {

constexpr int32_t resultsSpoiltByModalLoop = 10;

}  // namespace

void InsertTimestamp(CommandBuffer& commands, Timestamp timestamp) {
    commands.commands.emplace_back(InsertTimestampCommand{uint32_t(timestamp)});
}

FrameTiming::FrameTiming(Renderer& renderer)
    : renderer(renderer), finishedModalLoops(FinishedModalLoops) {
    for (Query& query : queries)
        query.timer = renderer.CreateGpuTimer();
}

void FrameTiming::BeginFrame() {
    linkedPrograms = renderer.GetAdapter().Device->GetLinkedProgramCount();
    renderer.BeginGpuTimer(queries[current].timer);
}

void FrameTiming::EndFrame(bool isTypical) {
    renderer.EndGpuTimer(*queries[current].timer);
    // Kept with the query, because its result is read two frames later and must be judged by its
    // own frame.
    queries[current].isTypical =
        isTypical && linkedPrograms == renderer.GetAdapter().Device->GetLinkedProgramCount();
    // The ten skipped results are those of the two frames before this one, of this one and of the
    // seven after it.
    if (std::exchange(finishedModalLoops, FinishedModalLoops) != FinishedModalLoops)
        resultsToSkip = resultsSpoiltByModalLoop;

    current = (current + 1) % queries.size();
    // Frame 2 ends with query 2 and reads query 0, which frame 0 used. In the first two frames the
    // query read is still unused, and isTypical is false.
    const GpuTimer::Result* result = renderer.ReadGpuTimer(*queries[current].timer);
    if (resultsToSkip > 0)
        --resultsToSkip;
    else if (result && queries[current].isTypical)
        Accumulate(*result);
}

void FrameTiming::Accumulate(const GpuTimer::Result& result) {
    const double frame =
        result.sinceFirst[size_t(Timestamp::End)] - result.sinceFirst[size_t(Timestamp::Prepared)];
    if (!std::isnan(frame))
        recentFrames[nextFrame++ % recentFrames.size()] = frame;
    for (size_t i = 0; i < statistics.size(); ++i) {
        const double milliseconds = result.sincePrevious[i] * 1000;
        if (std::isnan(milliseconds))
            continue;
        // A NaN is left out above, as it would stay in the mean for good. The mean moves by its
        // share of the difference: 4 and then 8 give 4 + 4 / 2 = 6.
        Statistic& statistic = statistics[i];
        statistic.minimum = std::min(statistic.minimum, milliseconds);
        statistic.maximum = std::max(statistic.maximum, milliseconds);
        ++statistic.count;
        statistic.mean += (milliseconds - statistic.mean) / statistic.count;
    }
}

double FrameTiming::GetSlowestRecentFrame() const {
    return std::max(std::ranges::max(recentFrames), 0.0);
}

}  // namespace UI::Gx
