#pragma once

#include <vector>

#include "Core/Types/String.h"

namespace UI::Support {
class ManagedUserAction;
class UserActionTable;
}  // namespace UI::Support

namespace UI::Windows {

// The commands of one menu, as the user finds them to give them keys.
struct BindableCommands {
    struct Command {
        Support::ManagedUserAction* action;
        Core::Types::String text;  // with its submenu: "Camera > Swing to top"
        bool isFixed = false;      // its key is only shown
    };

    static std::vector<BindableCommands> GetAll(Support::UserActionTable& actions);

    Core::Types::String title;
    std::vector<Command> commands;
};

}  // namespace UI::Windows
