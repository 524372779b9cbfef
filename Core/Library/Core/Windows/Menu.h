#pragma once

#include <memory>
#include <vector>

#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Windows/UserAction.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Windowing/Menu.h"

namespace Core::Windows {

// A menu bar or popup menu of user actions, which it does not own, and of sub-menus, which it does.
// The text of an item is fixed when it is appended.
class Menu : public Destructable, public UserActionHost {
public:
    explicit Menu(bool isPopup);
    ~Menu() override;

    void AppendAction(UserAction& action);
    void AppendSeparator();
    Menu* AppendSubMenu(const Types::String& title);

    // Shows a popup menu and waits for the choice; null when there was none.
    UserAction* TrackPopup(WindowHandle owner, Point screenPoint);

    // The first enabled action with this key: own ones, then those of each sub-menu.
    UserAction* FindActionByKey(const KeyBinding& key) const;

    // Around an update of all actions: they start unavailable and disabled, and the items follow at
    // the end.
    void BeginStateUpdate();
    void EndStateUpdate();

    void UpdateActionState(UserAction& action) override;
    void RemoveAction(UserAction& action) override;

    Types::Collections::PtrList<UserAction> Actions;
    Types::Collections::PtrList<Menu> SubMenus;

private:
    friend class Window;
    explicit Menu(Native::Menu& subMenu) : native(&subMenu) {}

    std::unique_ptr<Native::Menu> owned;  // none for sub-menus, which live in their parent's
    Native::Menu* native;
    bool updating = false;
    std::vector<UserAction*> wereEnabled;  // before the update that is running
};

}  // namespace Core::Windows
