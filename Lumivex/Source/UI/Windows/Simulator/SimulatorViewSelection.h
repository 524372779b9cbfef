#pragma once

#include <cstdint>
#include <optional>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Uuid.h"
#include "Model/Operations/SelectionOperationMask.h"

namespace Model::Base {
class MappingRegion;
}

namespace UI::Windows {

class SimulatorViewWindow;

// What the user is doing in a view.
enum class EditMode {
    Normal = 0,
    Measuring = 2,  // with the drafter
    Replace = 4,
    MaterialMapping = 5,
    Focus = 6,
};

// What is selected, and what a view lets the user do with it.
struct SelectionSummary {
    Model::Operations::SelectionOperationMask mask;
    uint32_t count = 0, topLevelCount = 0;
    uint32_t selectedFocusPlanes = 0, focusPlanesInProject = 0;
};

// Keeps the navigator's frame, handles and buttons, and the states of the commands, in line with
// the selection and with what the user is doing to it.
class SimulatorViewSelection {
public:
    explicit SimulatorViewSelection(SimulatorViewWindow& window) : window(window) {}

    // Walks the project, and asks for a frame. `recentre` puts the pivot in the middle of the
    // selection; `clear` withdraws the offer of the insertion point.
    void RefreshSelectionState(bool recentre, bool clear);

    SelectionSummary Summarize() const;
    Core::Types::BoundingBox GetExtent() const;
    uint32_t GetNavigatorFlags(const SelectionSummary& summary) const;  // in the present mode
    bool IsBoxShown() const;
    // Moves change only the plot that the view shows, and leave the rig as it is.
    bool IsAdjustingPlot() const;

    EditMode GetEditMode() const { return editMode; }
    void SetEditMode(EditMode mode);

    // That which material mapping fits to the selection. Null for none, also when it was deleted.
    Model::Base::MappingRegion* GetMappingRegion() const;
    void SetMappingRegion(const Model::Base::MappingRegion* region);

    // The selection was dropped into a plan, which says nothing about its depth: the navigator
    // offers the insertion point.
    bool planFlag = false;
    // Live views have a button for the consoles that record cues.
    bool offersCueRecording = false;

private:
    bool IsPlotAligned() const;
    bool MayAim(const SelectionSummary& summary) const;
    uint32_t GetNormalFlags(const SelectionSummary& summary) const;
    uint32_t GetFocusFlags(const SelectionSummary& summary) const;
    Core::Types::BoundingBox GetBoxToShow() const;

    SimulatorViewWindow& window;
    EditMode editMode = EditMode::Normal;
    Core::Types::Uuid mappingRegion;
};

}  // namespace UI::Windows
