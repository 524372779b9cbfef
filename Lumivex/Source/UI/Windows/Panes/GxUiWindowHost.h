/*
 * Gives widgets what they need from a native window: scale, cursor, mouse capture and redraws.
 * Most calls go straight to the window, which must outlive the host.
 */
#pragma once

#include <atomic>

#include "Core/Windows/Window.h"
#include "UI/Support/Widgets/GxUiHost.h"

namespace UI::Windows {

// Lets a native window show a space of widgets.
class GxUiWindowHost final : public Support::GxUiHost {
public:
    explicit GxUiWindowHost(Core::Windows::Window& window) : window(window) {}

    // Reads and clears in one step, so a request made while the frame is being drawn stays for the
    // next one.
    bool TakeRedrawRequest() { return needsRedraw.exchange(false); }

    // 96 dpi gives 1, and 144 dpi gives 1.5.
    float GetDpiScale() const override { return window.GetDpi() / 96.0f; }
    void RequestRedraw() override { needsRedraw = true; }
    void CaptureMouse() override { window.CaptureMouse(); }
    void ReleaseMouse() override { Core::Windows::ReleaseMouse(); }
    // Reads the position back, so false tells that the cursor did not end up on the target.
    bool SetCursorPosition(Core::Windows::Point clientPoint) override {
        const Core::Windows::Point target = window.ToScreen(clientPoint);
        Core::Windows::SetCursorPosition(target);
        return Core::Windows::GetCursorPosition() == target;
    }
    int32_t GetDragDistance() const override { return Core::Windows::GetDragDistance(); }

private:
    // Calls may nest: the first begins the warp and the last matching end stops it.
    void BeginRelativePointer() override {
        if (relativeDepth++ == 0)
            window.BeginPointerWarp();
    }
    void EndRelativePointer() override {
        if (--relativeDepth == 0)
            window.EndPointerWarp();
    }

    Core::Windows::Window& window;
    // Starts as true so that the first frame is drawn without any input.
    std::atomic<bool> needsRedraw = true;
    int relativeDepth = 0;
};

}  // namespace UI::Windows
