#include <algorithm>

#include "Platform/Windowing/Widgets.h"

namespace Platform::Windowing {
namespace {

// All that is visible inside, in the order of its creation, parents first.
void Collect(WindowId window, std::vector<WindowId>& found) {
    Entry* entry = Find(window);
    if (!entry || !entry->outer->isVisible())
        return;
    found.push_back(window);
    for (WindowId below : entry->below) {
        if (GetParent(below))
            Collect(below, found);
    }
}

void MoveFocus(WindowId root, WindowId from, bool backwards) {
    std::vector<WindowId> order;
    Collect(root, order);
    if (backwards)
        std::reverse(order.begin(), order.end());
    auto start = std::find(order.begin(), order.end(), from);
    if (start != order.end())
        std::rotate(order.begin(), start + 1, order.end());
    for (WindowId next : order) {
        Entry* entry = Find(next);
        // A window around the control would hand the focus straight back.
        if (!entry->tabStop || !entry->outer->isEnabled() || IsInside(from, next))
            continue;
        entry->GetFocusWidget()->setFocus(backwards ? Qt::BacktabFocusReason : Qt::TabFocusReason);
        return;
    }
}

Entry* FindButton(WindowId root, int32_t command) {
    std::vector<WindowId> order;
    Collect(root, order);
    for (WindowId window : order) {
        Entry* entry = Find(window);
        if (entry->control == ControlKind::Button && entry->command == command)
            return entry;
    }
    return nullptr;
}

}  // namespace

bool HandleDialogKey(WindowId focused, Key key, uint32_t modifiers, bool repeated) {
    if ((key != Key::Tab && key != Key::Enter && key != Key::Escape) || modifiers & (Ctrl | Alt))
        return false;
    WindowId root = GetRoot(focused);
    Entry* dialog = Find(root);
    Entry* entry = Find(focused);
    // Tab also leads through the controls of a pane that floats over another window.
    if (!dialog || !(dialog->modal || (key == Key::Tab && GetOwner(root))))
        return false;
    if (Send(*entry, {.type = MessageType::ClaimKey, .key = key}))
        return false;
    if (!(entry = Find(focused)) || !(dialog = Find(root)))
        return true;
    if (key == Key::Tab) {
        MoveFocus(root, focused, modifiers & Shift);
        return true;
    }
    // A key still held from before must not answer the dialog that it opened.
    if (repeated)
        return true;
    if (key == Key::Enter && entry->control == ControlKind::Button) {
        static_cast<QAbstractButton*>(entry->outer)->click();
        return true;
    }
    int32_t command = key == Key::Enter ? 1 : 2;
    Entry* button = FindButton(root, command);
    if (!button || button->outer->isEnabled()) {
        Send(*dialog, {.type = MessageType::Command,
                       .source = button ? button->id : WindowId(),
                       .value = command});
    }
    return true;
}

}  // namespace Platform::Windowing
