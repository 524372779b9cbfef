#pragma once

#include <atomic>
#include <cstdint>

#include "Model/Base/Document/DocumentTrigger.h"

namespace UI::Windows {

class SimulatorViewWindow;

// Hears of the changes that concern a view, on whichever thread they are made, and has the view
// follow them on the main thread: once, however many have come in the meantime.
class SimulatorViewTriggers final : Model::Base::DocumentTriggerHandler {
public:
    enum Change : uint32_t {
        Settings = 1,
        Camera = 2,
        Objects = 4,  // have moved or look different
        Selection = 8,
    };

    explicit SimulatorViewTriggers(SimulatorViewWindow& window);

    void Post(Change change);  // from any thread
    void Flush();              // follows what waits

private:
    using Trigger = Model::Base::DocumentPropertiesTrigger;

    void Fire(Model::Base::DocumentTrigger& trigger, bool replayed) override;
    bool NeedsRefresh(uint32_t changes) const;

    SimulatorViewWindow& window;
    std::atomic<uint32_t> waiting = 0;
    std::atomic<bool> showsPlot;
    Trigger settings, camera, drawing, plotAppearance, highlight, selection;
};

}  // namespace UI::Windows
