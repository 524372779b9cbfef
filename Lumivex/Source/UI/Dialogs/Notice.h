#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

namespace UI::Dialogs {

// A warning that stays over its owner until it is closed, while the user goes on in all windows.
class Notice : public Core::Windows::Window {
public:
    static void Show(Core::Windows::WindowHandle owner, const Core::Types::String& text,
                     const Core::Types::String& title);

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void OnKey(Message& message, uint32_t specialKey, bool down, uint32_t modifiers) override;
    void OnChar(Message& message, uint16_t character, uint32_t modifiers) override;
    void WindowCommand(Message& message, Core::Windows::WindowHandle control, uint16_t notification,
                       uint16_t command) override;

private:
    explicit Notice(const Core::Types::String& text) : text(text) {}

    const Core::Types::String text;
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
};

}  // namespace UI::Dialogs
