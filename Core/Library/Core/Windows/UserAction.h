#pragma once

#include <cstdint>

#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"
#include "Core/Windows/KeyBinding.h"

namespace Core::Windows {

class UserAction;

// Shows actions: a menu, a row of buttons. Neither owns the other; whichever goes first leaves.
class UserActionHost {
public:
    virtual void UpdateActionState(UserAction& action) = 0;  // enabled or checked has changed
    virtual void RemoveAction(UserAction& action) = 0;       // the action is being destroyed

protected:
    ~UserActionHost() = default;
};

// A command that the user gives through a menu, a key or a button. After each change of the focus
// the actions of the menu bar start unavailable and disabled, and the windows from the focused one
// upwards claim those that they handle; see Window::UpdateUserActionStates.
class UserAction : public Destructable {
public:
    explicit UserAction(Types::String text, bool enabled = true, KeyBinding binding = {});
    UserAction(const UserAction&) = delete;
    UserAction& operator=(const UserAction&) = delete;
    ~UserAction() override;

    void SetEnabled(bool enabled);
    void SetChecked(bool checked);
    void TellHosts();  // done by both when the state changes

    // "Shift+Ctrl+Alt+F5"; null without a key.
    static Types::String FormatKeyBinding(const KeyBinding& binding);

    int32_t Parameter = 0;  // tells apart the actions of a family
    Types::String Text;
    bool Available = false;  // applies to what has the focus; context menus list only these
    bool Enabled;            // through SetEnabled, as hosts follow it
    bool Checked = false;    // through SetChecked
    KeyBinding Binding;
    Types::Collections::PtrList<UserActionHost> Hosts;
};

}  // namespace Core::Windows
