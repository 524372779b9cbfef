#pragma once

#include <functional>
#include <optional>

#include "Core/Windows/Window.h"

namespace UI::Windows {

// Lies over a cell and waits for a key that a command can have: a function key, or Ctrl with a
// letter, a digit or one of + , - and the full stop. Esc or the loss of the focus close it too.
class KeyBindingEditor final : public Core::Windows::Window {
public:
    using Result = std::optional<Core::Windows::KeyBinding>;

    // `finish` is called once, when the editor has gone. Null when it cannot be created.
    static KeyBindingEditor* Open(WindowHandle table, const Core::Windows::Rect& cell,
                                  std::function<void(const Result&)> finish);
    void Close(Result result);

    void OnKey(Message& message, uint32_t specialKey, bool down, uint32_t modifiers) override;
    void OnChar(Message& message, uint16_t character, uint32_t modifiers) override;
    void OnFocusChanged(Message& message) override;
    void OnTimer(Message& message, uint32_t timer) override;
    void OnPaint(Message& message, Core::Windows::DrawingContext& context) override;

private:
    explicit KeyBindingEditor(WindowHandle table) : table(table) {}

    const WindowHandle table;
    std::function<void(const Result&)> finish;  // while it waits
    bool isPromptShown = false;
};

}  // namespace UI::Windows
