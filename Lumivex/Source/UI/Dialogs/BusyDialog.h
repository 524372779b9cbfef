#pragma once

#include <functional>
#include <thread>

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

namespace UI::Dialogs {

// Says what the program is doing while the user has to wait for it. It cannot be closed.
class BusyDialog final : public Core::Windows::Window {
public:
    // Does the first job on the main thread, once the text can be seen, and then the second on a
    // thread of its own while frames go on. Returns when both are done.
    static void Show(WindowHandle owner, const Core::Types::String& title,
                     const Core::Types::String& text, const std::function<void()>& mainJob,
                     const std::function<void()>& backgroundJob);

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void OnPaint(Message& message, Core::Windows::DrawingContext& context) override;
    void OnTimer(Message& message, uint32_t timer) override;
    void OnClose(Message&) override {}
    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t) override {}

private:
    BusyDialog(Core::Types::String text, std::function<void()> mainJob,
               std::function<void()> backgroundJob)
        : text(std::move(text)),
          mainJob(std::move(mainJob)),
          backgroundJob(std::move(backgroundJob)) {}

    const Core::Types::String text;
    std::function<void()> mainJob;  // until it begins
    const std::function<void()> backgroundJob;
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
    std::jthread worker;  // last, so that the window's end waits for it
};

}  // namespace UI::Dialogs
