#include "Core/Windows/Menu.h"

#include <utility>

#include "Core/Windows/ModalLoop.h"

namespace Core::Windows {

using Types::String;

Menu::Menu(bool isPopup)
    : owned(std::make_unique<Native::Menu>(isPopup ? Native::Menu::Kind::Popup
                                                   : Native::Menu::Kind::Bar)),
      native(owned.get()) {}

Menu::~Menu() {
    for (UserAction* action : Actions)
        action->Hosts.Remove(static_cast<UserActionHost*>(this));
}

void Menu::AppendAction(UserAction& action) {
    String text = action.Text;
    if (String key = UserAction::FormatKeyBinding(action.Binding); !key.IsNull()) {
        text.Append(U"\t");
        text.Append(key);
    }
    native->AppendItem(text.View(), action.Enabled, action.Checked, &action);
    Actions.Append(&action);
    action.Hosts.Append(this);
}

void Menu::AppendSeparator() {
    native->AppendSeparator();
}

Menu* Menu::AppendSubMenu(const String& title) {
    return SubMenus.Add(std::unique_ptr<Menu>(new Menu(native->AppendSubMenu(title.View()))));
}

UserAction* Menu::TrackPopup(WindowHandle owner, Point screenPoint) {
    ModalLoop loop;
    return static_cast<UserAction*>(native->Track(owner.Handle, screenPoint));
}

UserAction* Menu::FindActionByKey(const KeyBinding& key) const {
    for (UserAction* action : Actions) {
        if (action->Enabled && action->Binding == key)
            return action;
    }
    for (Menu* menu : SubMenus) {
        if (UserAction* action = menu->FindActionByKey(key))
            return action;
    }
    return nullptr;
}

void Menu::BeginStateUpdate() {
    updating = true;
    for (UserAction* action : Actions) {
        action->Available = false;
        if (std::exchange(action->Enabled, false))
            wereEnabled.push_back(action);
    }
    for (Menu* menu : SubMenus)
        menu->BeginStateUpdate();
}

void Menu::EndStateUpdate() {
    // Only now: a button that was disabled for a moment would lose the click that began the update.
    for (UserAction* action : std::exchange(wereEnabled, {})) {
        if (!action->Enabled)
            action->TellHosts();
    }
    updating = false;
    for (int32_t position = 0; position < native->GetCount(); ++position) {
        if (auto* action = static_cast<UserAction*>(native->GetItem(position)))
            native->SetState(position, action->Enabled, action->Checked);
    }
    for (Menu* menu : SubMenus)
        menu->EndStateUpdate();
}

void Menu::UpdateActionState(UserAction& action) {
    for (int32_t position = 0; !updating && position < native->GetCount(); ++position) {
        if (native->GetItem(position) == &action)
            native->SetState(position, action.Enabled, action.Checked);
    }
}

void Menu::RemoveAction(UserAction& action) {
    while (Actions.Remove(&action)) {
    }
    std::erase(wereEnabled, &action);
    for (int32_t position = native->GetCount(); position-- > 0;) {
        if (native->GetItem(position) == &action)
            native->RemoveItem(position);
    }
}

}  // namespace Core::Windows
