#pragma once

#include "Core/Windows/Menu.h"

namespace UI::Support {

class UserActionTable;

// The menu bar of the main window. The keys of the actions are those at the time it is made.
class MainMenu : public Core::Windows::Menu {
public:
    explicit MainMenu(UserActionTable& actions);
};

}  // namespace UI::Support
