#pragma once

#include <array>
#include <cstdint>
#include <limits>

#include "UI/Gx/Device/RenderObjects.h"

namespace UI::Gx {

class CommandBuffer;
class Renderer;

// The points of a live frame whose times are taken
enum class Timestamp : uint32_t {
    Prepared = 1,  // shadow maps lie before it: their cost does not depend on the resolution
    Reflections,
    Lighting,
    Haze,
    Transparency,
    End,
};

void InsertTimestamp(CommandBuffer& commands, Timestamp timestamp);

// How long the device needs for the live frames of one view. Results come two frames late; waiting
// for them is what keeps frames from queueing up on a slow device.
class FrameTiming {
public:
    // In milliseconds, from one timestamp to the next
    struct Statistic {
        double minimum = std::numeric_limits<double>::infinity();
        double maximum = 0, mean = 0;
        uint32_t count = 0;
    };
    using Statistics = std::array<Statistic, GpuTimer::timestampCount>;

    explicit FrameTiming(Renderer& renderer);

    void BeginFrame();
    // A frame that made targets or a still says nothing about the next, nor does one that linked a
    // program or follows a dialog: none of them is recorded.
    void EndFrame(bool isTypical);

    void Accumulate(const GpuTimer::Result& result);
    void Reset() { statistics = {}; }
    const Statistics& GetStatistics() const { return statistics; }
    double GetSlowestRecentFrame() const;  // in seconds, of the last eight

private:
    struct Query {
        Core::Types::Ref<GpuTimer> timer;
        bool isTypical = false;
    };

    Renderer& renderer;
    std::array<Query, 3> queries;
    uint32_t current = 0;
    uint32_t linkedPrograms = 0;  // when the frame began
    int32_t finishedModalLoops;
    int32_t resultsToSkip = 0;

    std::array<double, 8> recentFrames{};
    uint32_t nextFrame = 0;
    Statistics statistics;
};

}  // namespace UI::Gx
