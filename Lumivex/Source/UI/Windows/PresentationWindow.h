#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/GxWindow.h"
#include "UI/Support/MainMenu.h"
#include "UI/Support/ModelViewRegistry.h"
#include "UI/Support/UserActionTable.h"

namespace UI::Windows {

// The main window. Its end is the end of the program.
//
//   +----------------------------+
//   | File Edit View Window Help |   while not in full screen
//   | +------------------------+ |
//   | | view                   | |   drawn once a pass of the main loop
//   | +------------------------+ |
//   +----------------------------+
class PresentationWindow : public Core::Windows::Window {
public:
    // Makes the graphics device and shows the window. False after the user has been told why there
    // is none.
    static bool Create();

    bool OnCreate(Message& message) override;
    void OnFocusChanged(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void OnTimer(Message& message, uint32_t timer) override;
    void UpdateUserActionStates(Message& message, Window& menuWindow) override;
    bool HandleUserAction(Core::Windows::UserAction& action) override;
    void WindowDestroy(Message& message) override;

private:
    PresentationWindow();

    void RefreshUserActionStates();
    void ToggleFullScreen();

    Support::ModelViewRegistry registry{*this};
    Support::UserActionTable actions;
    Support::MainMenu menu{actions};
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
    Core::Windows::GxWindow* view = nullptr;
    bool graphicsFailureReported = false;
};

}  // namespace UI::Windows
