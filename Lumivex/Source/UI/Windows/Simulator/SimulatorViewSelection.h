#pragma once

#include "Core/Types/Uuid.h"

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

// Keeps the navigator's frame, handles and buttons, and the states of the commands, in line with
// the selection and with what the user is doing to it.
class SimulatorViewSelection {
public:
    explicit SimulatorViewSelection(SimulatorViewWindow& window) : window(window) {}

    // Walks the project, and asks for a frame. `recentre` puts the pivot in the middle of the
    // selection; `clear` withdraws the offer of the insertion point.
    void RefreshSelectionState(bool recentre, bool clear);

    EditMode GetEditMode() const { return editMode; }
    void SetEditMode(EditMode mode);

    // That which material mapping fits to the selection. Null for none, also when it was deleted.
    Model::Base::MappingRegion* GetMappingRegion() const;
    void SetMappingRegion(const Model::Base::MappingRegion* region);

    // The selection was dropped into a plan, which says nothing about its depth: the navigator
    // offers the insertion point.
    bool planFlag = false;

private:
    SimulatorViewWindow& window;
    EditMode editMode = EditMode::Normal;
    Core::Types::Uuid mappingRegion;
};

}  // namespace UI::Windows
