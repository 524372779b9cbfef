/*
 * Declares a page that holds a property table and two buttons, and works on a table of user
 * actions that belongs to someone else. A new selection in the property table arrives through the
 * privately inherited handler and leads straight to UpdateButtons. The actions are held by
 * reference, so they must outlive the page.
 */
#pragma once

#include <vector>

#include "Core/Imaging/Image.h"
#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/PropertyTable.h"

namespace UI::Support {
class UserActionTable;
}  // namespace UI::Support

namespace UI::Windows {

// The page of the options on which commands get their keys. A key that several have is marked.
class KeyBindingsTab final : public Core::Windows::Window,
                             private Core::Windows::Controls::PropertyTableHandler {
public:
    // Null when it cannot be created.
    static KeyBindingsTab* Create(WindowHandle parent, Support::UserActionTable& actions);

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowCommand(Message& message, WindowHandle control, uint16_t notification,
                       uint16_t command) override;

private:
    class KeyBindingProperty;
    class KeyBindingRow;
    using KeyBinding = Core::Windows::KeyBinding;

    // Private, so that outside code has to go through Create, which can report failure with null.
    explicit KeyBindingsTab(Support::UserActionTable& actions);

    void AddRows();
    std::vector<KeyBindingProperty*> GetSelection() const;
    void SelectionChanged(Core::Windows::Controls::PropertyTable&) override { UpdateButtons(); }
    void UpdateButtons();
    void HandleBindingsChanged();

    Support::UserActionTable& actions;
    const Core::Types::Ref<Core::Imaging::Image> errorImage;
    std::vector<KeyBinding> duplicates;
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
    // Null until the table has been made. As a plain pointer it deletes nothing when the page
    // goes.
    Core::Windows::Controls::PropertyTable* table = nullptr;
    WindowHandle clearButton, resetButton;
};

}  // namespace UI::Windows
