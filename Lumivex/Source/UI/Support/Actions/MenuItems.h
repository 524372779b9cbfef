#pragma once

#include <vector>

#include "Core/Types/String.h"

namespace Core::Windows {
class Menu;
class UserAction;
}  // namespace Core::Windows

namespace UI::Support {

class UserActionTable;

// An action, a sub-menu, or with neither a separator.
struct MenuItem {
    MenuItem() = default;
    MenuItem(Core::Windows::UserAction& action) : action(&action) {}
    MenuItem(Core::Types::String title, std::vector<MenuItem> items)
        : title(std::move(title)), items(std::move(items)) {}

    bool IsSeparator() const { return !action && items.empty(); }

    Core::Windows::UserAction* action = nullptr;
    Core::Types::String title;
    std::vector<MenuItem> items;
};

// What the menu bar and the buttons over the stage list.
namespace MenuItems {

using List = std::vector<MenuItem>;

List GetSelecting(UserActionTable& actions);
List GetEditing(UserActionTable& actions);
List GetMapping(UserActionTable& actions, List regions);
List GetViewing(UserActionTable& actions, bool withDimBackground);

// Without the actions that do not apply, and the sub-menus and separators that this leaves idle.
List KeepAvailable(const List& items);

void Append(Core::Windows::Menu& menu, const List& items);

}  // namespace MenuItems
}  // namespace UI::Support
