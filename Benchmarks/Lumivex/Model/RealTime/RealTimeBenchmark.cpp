/*
 * Times RealTimeManager::Tick for states at rest, against taking as many locks, and for states
 * whose colours have changed, against a plain memory copy. The states belong to PixelBar objects,
 * which register them on construction and answer a change by fetching the outputs of all their
 * cells.
 */
#include <cstring>
#include <deque>
#include <thread>
#include <vector>

#include "Communication/Base/CommunicationManager.h"
#include "Model/RealTime/MechanicalState.h"
#include "Model/RealTime/MechanicalStateScope.h"
#include "Model/RealTime/OpticalState.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Ratio.h"

using namespace Model::RealTime;

namespace {

// Handles the changes of its own state, which receives *this. The state is registered last, when
// it has its cells and has been reset.
struct PixelBar : MechanicalHandler {
    explicit PixelBar(uint32_t cellCount) {
        FixtureDescription description;
        description.Cells.resize(cellCount);
        description.Calibrations.emplace_back().Channels = EmitterColorimetry::rgbChannels;
        state.Configure(description);
        state.Reset();
        state.Register();
    }
    void SetLevel(float level) {
        // One scope spans all three colours and closes after the last of them.
        MechanicalStateScope scope;
        for (const FunctionCode code : {FunctionCode::Red, FunctionCode::Green, FunctionCode::Blue})
            scope.Enter(state).Apply({code, FunctionAttribute::Additive, 0, 0, 1, 65535}, level);
    }
    void HandleMechanicalStateChanged(MechanicalState&) override {
        state.GetCellOutputs(false, out);
    }

    MechanicalState state{*this};
    OpticalState out;
};

std::deque<PixelBar> MakeBars(int count, uint32_t cellCount) {
    // A deque does not move its elements when it grows at the end or is itself moved, so the *this
    // that each bar gave to its state stays right.
    std::deque<PixelBar> bars;
    for (int i = 0; i < count; ++i)
        bars.emplace_back(cellCount);
    return bars;
}

// The target is 2.
bool MeasureRest(RealTimeManager& manager) {
    // Not used again, but it must outlive the ticks, since its states are what they visit.
    const auto bars = MakeBars(2000, 1);
    std::vector<std::recursive_mutex> mutexes(2000);
    return PrintRatio(
        "Tick of 2,000 states at rest / as many locks", 3, [&] { manager.Tick(); },
        [&] {
            for (auto& mutex : mutexes)
                const std::lock_guard guard(mutex);
        },
        200);
}

// The target is 1.5.
bool MeasurePixels(RealTimeManager& manager) {
    auto bars = MakeBars(100, 100);
    // Filling both buffers touches their pages before the copy is timed.
    std::vector<char> source(16 << 20, 1), target(16 << 20);
    int frame = 0;
    const auto setLevels = [&] {
        // Each call brings a new level: 1/255 at first, then 2/255.
        ++frame;
        for (PixelBar& bar : bars)
            bar.SetLevel(frame / 255.f);
    };
    // Gives the first tick something to do.
    setLevels();
    return PrintRatio(
        "Tick of 10,000 changed RGB cells / copying 16 MiB", 2.2, [&] { manager.Tick(); },
        [&] {
            std::memcpy(target.data(), source.data(), source.size());
            Use(target);
        },
        30, setLevels);
}

}  // namespace

int main() {
    std::thread([] {}).join();  // locks are cheaper until a program has had a second thread
    Communication::Base::CommunicationManager communication;
    RealTimeManager manager(communication);
    const bool rest = MeasureRest(manager);
    const bool pixels = MeasurePixels(manager);
    return rest && pixels ? 0 : 1;
}
