#pragma once

#include "Platform/Windowing/Types.h"

namespace UI::Support {

// What a space needs of the window that shows it. It outlives the space.
class GxUiHost {
public:
    virtual float GetDpiScale() const = 0;  // 1 at 96 dpi
    virtual void RequestRedraw() = 0;       // from any thread
    virtual void CaptureMouse() = 0;
    virtual void ReleaseMouse() = 0;
    virtual bool SetCursorPosition(Platform::Windowing::Point clientPoint) = 0;
    virtual int32_t GetDragDistance() const { return 4; }  // what a click may move, in pixels

protected:
    friend class RelativePointerMode;

    ~GxUiHost() = default;

    // Calls come in pairs, which may nest.
    virtual void BeginRelativePointer() = 0;
    virtual void EndRelativePointer() = 0;
};

// While it lives the cursor is hidden and held in place, and the points of mouse events move on
// without it. Whatever ends a drag, the cursor comes back.
class RelativePointerMode {
public:
    explicit RelativePointerMode(GxUiHost& host) : host(host) { host.BeginRelativePointer(); }
    ~RelativePointerMode() { host.EndRelativePointer(); }
    RelativePointerMode(const RelativePointerMode&) = delete;
    RelativePointerMode& operator=(const RelativePointerMode&) = delete;

private:
    GxUiHost& host;
};

}  // namespace UI::Support
