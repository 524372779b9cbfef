#include "Core/Windows/Controls/ListEditButtons.h"

#include <algorithm>
#include <utility>

#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Menu.h"

namespace Core::Windows::Controls {

namespace {

constexpr int32_t firstCommand = 101;

bool IsEnabled(const UserAction* action) {
    return action && action->Enabled;
}

void Dispatch(WindowHandle window, UserAction& action) {
    const Native::WindowId focus = Native::GetFocus();
    DispatchUserAction(focus ? focus : window, action);
}

}  // namespace

ListEditButtons::ListEditButtons(Group leading, UserAction& main, Group trailing)
    : buttons{{std::move(leading)}, {{.Actions = {&main}}}, {std::move(trailing)}} {
    for (const GroupButton& button : buttons) {
        for (UserAction* action : button.group.Actions) {
            if (action)
                action->Hosts.Append(this);
        }
    }
}

ListEditButtons::~ListEditButtons() {
    for (const GroupButton& button : buttons) {
        for (UserAction* action : button.group.Actions) {
            if (action)
                action->Hosts.Remove(static_cast<UserActionHost*>(this));
        }
    }
}

ListEditButtons* ListEditButtons::Create(WindowHandle parent, Group leading, UserAction& main,
                                         Group trailing) {
    auto* row = new ListEditButtons(std::move(leading), main, std::move(trailing));
    return row->Window::Create(parent, {}, WindowFlags::Child | WindowFlags::Borderless) ? row
                                                                                         : nullptr;
}

bool ListEditButtons::OnCreate(Message&) {
    layout.Margin = 0;
    layout.Spacing = 6;
    for (int32_t command = firstCommand; GroupButton & button : buttons) {
        const Group& group = button.group;
        if (!group.Actions.empty()) {
            button.control = PushButton::Create(
                *this, group.Text.IsNull() ? group.Actions.front()->Text : group.Text, command);
            if (!button.control)
                return false;
            layout.AddWindow(*button.control, button.control->GetPreferredSize());
            UpdateButton(button);
        }
        ++command;
    }
    return true;
}

Size ListEditButtons::GetPreferredSize() const {
    return layout.GetMinimumSize({});
}

void ListEditButtons::OnSize(Message&, uint16_t width, uint16_t height) {
    layout.Arrange(*this, 0, 0, width, height);
}

void ListEditButtons::UpdateButton(GroupButton& button) {
    if (button.control)
        button.control->SetEnabled(std::ranges::any_of(button.group.Actions, IsEnabled));
}

void ListEditButtons::UpdateActionState(UserAction& action) {
    for (GroupButton& button : buttons) {
        if (std::ranges::find(button.group.Actions, &action) != button.group.Actions.end())
            UpdateButton(button);
    }
}

void ListEditButtons::RemoveAction(UserAction& action) {
    for (GroupButton& button : buttons) {
        if (std::erase(button.group.Actions, &action) > 0)
            UpdateButton(button);
    }
}

void ListEditButtons::WindowCommand(Message&, WindowHandle control, uint16_t, uint16_t command) {
    const size_t index = command - firstCommand;
    if (index >= std::size(buttons))
        return;
    const Group& group = buttons[index].group;
    // The trailing button has a menu even of a single action.
    if (group.Actions.size() == 1 && index != 2) {
        Dispatch(*this, *group.Actions.front());
    } else {
        ShowMenu(group, control.ToScreen({0, control.GetClientSize().height}));
    }
}

void ListEditButtons::ShowTrailingMenuAtCursor() {
    ShowMenu(buttons[2].group, GetCursorPosition().value_or(Point()));
}

void ListEditButtons::ShowMenu(const Group& group, Point screenPoint) {
    Menu menu(true);
    for (UserAction* action : group.Actions) {
        if (action)
            menu.AppendAction(*action);
        else
            menu.AppendSeparator();
    }
    const WindowHandle window = *this;  // which may be destroyed while the menu is open
    if (UserAction* chosen = menu.TrackPopup(window, screenPoint))
        Dispatch(window, *chosen);
}

}  // namespace Core::Windows::Controls
