#pragma once

namespace Core::Windows {
class Menu;
class UserAction;
}  // namespace Core::Windows

namespace UI::Support {

// The window that shows an editor.
class EditorHandler {
public:
    virtual Core::Windows::UserAction* ShowEditorMenu(Core::Windows::Menu& menu) = 0;  // or null
    virtual void EditorClosed() = 0;  // destroys the editor

protected:
    ~EditorHandler() = default;
};

}  // namespace UI::Support
