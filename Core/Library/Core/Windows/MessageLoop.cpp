#include "Core/Concurrency/RunAtFixedRate.h"
#include "Core/Process.h"
#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Window.h"

namespace Core {

bool Process::PumpMessages() {
    if (!Platform::Windowing::Pump())
        return false;
    CallIdleHandler();
    return true;
}

namespace Windows {

bool Window::ShowModal(WindowHandle parent, const Types::String& title, uint32_t flags,
                       int32_t width, int32_t height) {
    Flags = flags;
    Native::WindowOptions options{
        .frame = flags & WindowFlags::Borderless ? Native::Frame::None : Native::Frame::Dialog,
        .background = flags & WindowFlags::WhiteBackground ? Native::Background::Page
                                                           : Native::Background::Face,
        .topMost = (flags & WindowFlags::TopMost) != 0,
        .modal = true,
        .title = title.View(),
    };
    if (width != -1 || height != -1) {
        float scale = flags & WindowFlags::NoDpiScaling ? 1 : Native::GetDpi({}) * (1 / 96.0f);
        options.size = Size{int32_t(width * scale), int32_t(height * scale)};
    }
    // The window may be destroyed while it runs, and its object with it.
    bool ended = false;
    modalEnded = &ended;
    WindowHandle focus = Native::GetFocus();
    if (!CreateHandle(parent, options))
        return false;
    WindowHandle window = *this;

    ModalLoop loop;
    if (flags & (WindowFlags::CentreOnCursor | WindowFlags::CentreOnParent))
        PlaceWindow(parent);
    SetVisible(true);
    Message handled{window};
    OnModalShow(handled);
    Concurrency::RunAtFixedRate(Process::frameRate, [&] {
        if (!Native::PumpModal(window.Handle, ended))
            return false;  // the main loop meets the end again
        if (Process* process = Process::GetInstance())
            process->CallIdleHandler();
        return !ended;
    });
    Native::DestroyWindow(window.Handle);
    focus.SetFocus();
    return true;
}

void Window::EndModal() {
    if (modalEnded)
        *modalEnded = true;
}

}  // namespace Windows
}  // namespace Core
