#pragma once

#include <atomic>
#include <functional>
#include <memory>
#include <thread>

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

namespace UI::Dialogs {

// Says what the program is doing while the user has to wait for it. It cannot be closed.
class BusyDialog final : public Core::Windows::Window {
public:
    struct Jobs {
        std::function<void()> onMainThread;  // once the text can be seen
        // On a thread of their own, while frames go on. When the program is to end, nobody waits
        // for the long one: it must own all that it uses, and leave every trace to the last, which
        // is either done whole or not begun.
        std::function<void()> longJob, lastJob;
    };

    // Returns when all are done, or when the program is to end.
    static void Show(WindowHandle owner, const Core::Types::String& title,
                     const Core::Types::String& text, Jobs jobs);

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void OnPaint(Message& message, Core::Windows::DrawingContext& context) override;
    void OnTimer(Message& message, uint32_t timer) override;
    void OnClose(Message&) override {}
    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t) override {}

private:
    BusyDialog(Core::Types::String text, Jobs jobs)
        : text(std::move(text)), jobs(std::move(jobs)) {}
    ~BusyDialog() override;

    const Core::Types::String text;
    Jobs jobs;  // until they begin
    Core::Windows::BoxLayout layout{Core::Windows::BoxLayout::Vertical};
    std::thread worker;
    // Set by whoever is first: the worker at its last job, or the window that ends before that.
    const std::shared_ptr<std::atomic_flag> isSettled = std::make_shared<std::atomic_flag>();
};

}  // namespace UI::Dialogs
