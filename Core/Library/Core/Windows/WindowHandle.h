#pragma once

#include <cstdint>
#include <functional>

#include "Core/Types/String.h"
#include "Core/Windows/Rect.h"
#include "Platform/Windowing/Input.h"
#include "Platform/Windowing/Queue.h"
#include "Platform/Windowing/Window.h"

namespace Core::Windows {

using Native::Point;
using Native::Size;

// The mouse cursor, for all windows.
using Native::Cursor;
using Native::GetCursor;
using Native::GetCursorPosition;
using Native::GetDragDistance;
using Native::ReleaseMouse;
using Native::SetCursor;
using Native::SetCursorPosition;
using Native::ShowCursor;

// Codes of WindowHandle::ShowMessageBox.
namespace MessageBox {
enum Buttons : uint32_t { Ok = 1, Cancel = 2, Yes = 4, No = 8 };
enum Icon : uint32_t { NoIcon, Information, Question, Warning, Error };
enum Flags : uint32_t { TopMost = 1, TaskModal = 2 };
}  // namespace MessageBox

// Names a native window without owning it. Passed by value; may be empty or outlive the window:
// every operation then does nothing.
class WindowHandle {
public:
    WindowHandle() = default;
    WindowHandle(Native::WindowId handle) : Handle(handle) {}

    explicit operator bool() const { return bool(Handle); }
    friend bool operator==(const WindowHandle& a, const WindowHandle& b) {
        return a.Handle == b.Handle;
    }

    Types::String GetText() const;  // empty without a window
    void SetText(const Types::String& text) const;

    uint32_t GetDpi() const { return Handle ? Native::GetDpi(Handle) : 96; }
    Size GetClientSize() const { return Native::GetClientSize(Handle); }
    Point ToScreen(Point clientPoint) const { return Native::ToScreen(Handle, clientPoint); }
    Point ToClient(Point screenPoint) const { return Native::ToClient(Handle, screenPoint); }
    // In the parent's client area or on the screen. The window is told its new size at once.
    void Move(int32_t x, int32_t y, int32_t width, int32_t height) const {
        Native::Move(Handle, {x, y, width, height});
    }
    void SetVisible(bool visible) const { Native::Show(Handle, visible); }
    bool IsVisible() const { return Native::IsVisible(Handle); }
    void SetEnabled(bool enabled) const { Native::Enable(Handle, enabled); }
    void Raise() const { Native::Raise(Handle); }
    void Invalidate() const { Native::Invalidate(Handle); }

    void SetFocus() const { Native::SetFocus(Handle); }
    // All mouse messages come here until ReleaseMouse, wherever the cursor is.
    void CaptureMouse() const { Native::CaptureMouse(Handle); }
    void StartTimer(int32_t number, int32_t milliseconds) const {
        Native::StartTimer(Handle, number, milliseconds);
    }
    void StopTimer(int32_t number) const { Native::StopTimer(Handle, number); }

    // From any thread. False when the window is gone.
    bool DestroyHandle() const;
    // Runs the call on the main thread after the messages that are being handled, unless the window
    // is destroyed before. The way for other threads to reach a window.
    void PostCall(std::function<void()> call) const { Native::Post(Handle, std::move(call)); }

    Size MeasureWrappedText(const Types::String& text) const;  // to 300 pixels

    // Buttons is a sum; the result is the button pressed, 0 for none. This window is the owner.
    uint32_t ShowMessageBox(const Types::String& text, const Types::String& caption,
                            uint32_t buttons, uint32_t icon, uint32_t defaultButton = 0,
                            uint32_t flags = 0) const;

    Native::WindowId Handle;
};

}  // namespace Core::Windows
