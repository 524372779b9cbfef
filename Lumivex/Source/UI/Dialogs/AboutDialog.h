#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

namespace UI::Dialogs {

// What the program is, what it runs on, and whose work it is built on.
class AboutDialog : public Core::Windows::Window {
public:
    static void Show(Core::Windows::WindowHandle owner);

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void WindowCommand(Message& message, Core::Windows::WindowHandle control, uint16_t notification,
                       uint16_t command) override;

private:
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
};

}  // namespace UI::Dialogs
