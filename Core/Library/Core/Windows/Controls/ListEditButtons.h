#pragma once

#include <vector>

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/UserAction.h"
#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

class PushButton;

// The buttons below a list or table: one that adds, or opens a menu of what can be added, one for
// the most usual action, and one with a menu of all others. What the user chooses is offered to the
// windows from the focused one upwards, as from the menu bar.
class ListEditButtons : public Window, public UserActionHost {
public:
    // Actions behind one button; a null one is a separator. The button is missing without any.
    struct Group {
        Types::String Text = nullptr;  // null: that of the first action
        std::vector<UserAction*> Actions;
    };

    // Null when it cannot be created.
    static ListEditButtons* Create(WindowHandle parent, Group leading, UserAction& main,
                                   Group trailing);

    Size GetPreferredSize() const;  // in pixels at 96 dpi
    void ShowTrailingMenuAtCursor();

    void UpdateActionState(UserAction& action) override;
    void RemoveAction(UserAction& action) override;

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowCommand(Message& message, WindowHandle control, uint16_t notification,
                       uint16_t command) override;

private:
    ListEditButtons(Group leading, UserAction& main, Group trailing);
    ~ListEditButtons() override;

    struct GroupButton {
        Group group;
        PushButton* control = nullptr;
    };
    static void UpdateButton(GroupButton& button);
    void ShowMenu(const Group& group, Point screenPoint);

    GroupButton buttons[3];  // leading, main, trailing
    BoxLayout layout{BoxLayout::Horizontal};
};

}  // namespace Core::Windows::Controls
