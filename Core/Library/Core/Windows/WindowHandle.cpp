/*
 * Passes calls on a handle to the native windowing layer, converting strings on the way. Text
 * measuring goes through the wrapped-text helper with the regular message font at the window's own
 * density.
 */
#include "Core/Windows/WindowHandle.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/Window.h"
#include "Platform/Windowing/Dialogs.h"

namespace Core::Windows {

using Types::String;

String WindowHandle::GetText() const {
    return String::FromUtf32(Native::GetText(Handle));
}

void WindowHandle::SetText(const String& text) const {
    Native::SetText(Handle, text.View());
}

bool WindowHandle::DestroyHandle() const {
    // Work on a copy: the handle may be the base of a Window object, which is deleted along with
    // its native window. The result stays false if the call never runs.
    Native::WindowId window = Handle;
    bool destroyed = false;
    Native::Send(window, [&] { destroyed = Native::DestroyWindow(window); });
    return destroyed;
}

Size WindowHandle::MeasureWrappedText(const String& text) const {
    return CalculateWrappedTextSize(text, Window::DpiFont::Get(GetDpi(), false), 300);
}

uint32_t WindowHandle::ShowMessageBox(const String& text, const String& caption, uint32_t buttons,
                                      uint32_t icon, uint32_t defaultButton, uint32_t flags) const {
    // Lives until the box has been answered.
    ModalLoop loop;
    // Icon codes above Error show no icon.
    return Native::ShowMessageBox(Handle,
                                  {.text = text.View(),
                                   .caption = caption.View(),
                                   .buttons = buttons,
                                   .defaultButton = defaultButton,
                                   .icon = icon <= MessageBox::Error ? Native::MessageBoxIcon(icon)
                                                                     : Native::MessageBoxIcon::None,
                                   .topMost = (flags & MessageBox::TopMost) != 0});
}

}  // namespace Core::Windows
