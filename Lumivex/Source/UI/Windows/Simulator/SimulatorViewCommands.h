#pragma once

#include <functional>
#include <vector>

#include "UI/Windows/Simulator/SimulatorViewSelection.h"

namespace Core::Windows {
class UserAction;
}
namespace Model::Base {
class SimulatorView;
}
namespace UI::Support {
class UserActionTable;
}

namespace UI::Windows {

// The table of what menus and keys can tell a view: when each command applies, and what it does.
class SimulatorViewCommands {
public:
    explicit SimulatorViewCommands(SimulatorViewWindow& window);

    bool Run(Core::Windows::UserAction& action);  // false for the actions of other windows
    void ApplyStates(const SelectionSummary& newSummary);
    void SelectMappingRegion(const Model::Base::MappingRegion* region);  // null for none

private:
    using Operation = Model::Operations::SelectionOperation;
    using Condition = std::function<bool()>;

    struct Command {
        // It is available when the selection offers one of these, and enabled only while that is
        // open. Commands that need none are available while they are enabled.
        Command& Needs(Operation operation);
        Command& When(Condition condition);  // all of them
        Command& CheckedWhen(Condition condition);

        Core::Windows::UserAction* action;
        std::function<void()> run;  // none: there is nothing to do
        std::vector<Operation> operations{};
        std::vector<Condition> conditions{};
        Condition isChecked{};
    };

    Command& Add(Core::Windows::UserAction& action, std::function<void()> run);
    // For views that edit, while no other job is under way.
    Command& AddEdit(Core::Windows::UserAction& action, Operation operation,
                     std::function<void()> run);
    void AddArrangingCommands();
    void AddShapeCommands();
    void AddMappingCommands();
    void AddFixtureCommands();
    void AddSelectingCommands();
    void AddCameraCommands();
    void AddDisplayCommands();
    void AddDeveloperCommands();

    void EnterMode(EditMode mode);
    void MapToExtents();
    void SwingToSelection();
    void FitView(bool selectionOnly);

    SimulatorViewWindow& window;
    Model::Base::Project& project;
    Model::Base::SimulatorView& view;
    Support::UserActionTable& actions;
    std::vector<Command> commands;
    SelectionSummary summary;  // for the conditions
};

}  // namespace UI::Windows
