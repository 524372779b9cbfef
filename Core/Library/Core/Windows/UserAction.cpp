/*
 * Keeps the state of a command and passes changes on to the hosts that show it. The setters tell
 * the hosts only when the value really changes, and the destructor tells every host to let go of
 * the action. Also spells out key bindings for display.
 */
#include "Core/Windows/UserAction.h"

#include <unicode/uchar.h>

#include <utility>

#include "Core/Types/StringFormatter.h"

namespace Core::Windows {

using Types::String;

UserAction::UserAction(String text, bool enabled, KeyBinding binding)
    : Text(std::move(text)), Enabled(enabled), Binding(binding) {}

UserAction::~UserAction() {
    for (UserActionHost* host : Hosts)
        host->RemoveAction(*this);
}

void UserAction::SetEnabled(bool enabled) {
    // The new value is stored before the hosts are told, as UpdateActionState gets only the
    // action.
    if (std::exchange(Enabled, enabled) != enabled)
        TellHosts();
}

void UserAction::SetChecked(bool checked) {
    if (std::exchange(Checked, checked) != checked)
        TellHosts();
}

void UserAction::TellHosts() {
    for (UserActionHost* host : Hosts)
        host->UpdateActionState(*this);
}

String UserAction::FormatKeyBinding(const KeyBinding& binding) {
    if (binding.Kind == KeyBinding::None)
        return nullptr;
    String text = U"";
    if (binding.Modifiers & ShiftKey)
        text.Append(U"Shift+");
    if (binding.Modifiers & CtrlKey)
        text.Append(U"Ctrl+");
    if (binding.Modifiers & AltKey)
        text.Append(U"Alt+");
    if (binding.Kind == KeyBinding::CharacterKey) {
        // One code point stays one: 's' with Ctrl reads Ctrl+S, and a character without a capital
        // is kept.
        char32_t character = u_toupper(binding.Character);
        text.Append(String::FromUtf32({&character, 1}));
    } else if (binding.Kind == KeyBinding::SpecialKey) {
        // The F keys further down count from F1: four after it gives F5.
        if (binding.KeyCode == SpecialKeys::Enter)
            text.Append(U"Enter");
        else if (binding.KeyCode == SpecialKeys::Escape)
            text.Append(U"Esc");
        else if (binding.KeyCode == SpecialKeys::Delete)
            text.Append(U"Del");
        else if (binding.KeyCode >= SpecialKeys::F1 && binding.KeyCode <= SpecialKeys::F19)
            text.Append(String::FormatWithUnsigned(U"F{0}", binding.KeyCode - SpecialKeys::F1 + 1)
                            .ToString());
    }
    return text;
}

}  // namespace Core::Windows
