/*
 * Positions windows and sizes them to their content: it centres them on the cursor or a parent,
 * grows them to what a content callback asks for, and saves, restores and switches full screen.
 * Rectangles are outer ones in pixels; centred and restored ones pass through ClampRectToMonitor
 * before the move. GetPlacement and SetFullScreen share savedRect, which keeps the rectangle from
 * before full screen.
 */
#include <algorithm>

#include "Core/Windows/Window.h"

namespace Core::Windows {
namespace {

// GetWindowRect counts a child's corner from its parent, so it is converted; a window without a
// parent is on the screen already.
Native::Rect GetScreenRect(WindowHandle window) {
    Native::Rect rect = Native::GetWindowRect(window.Handle);
    if (Native::WindowId parent = Native::GetParent(window.Handle)) {
        Point corner = Native::ToScreen(parent, {rect.x, rect.y});
        rect.x = corner.x;
        rect.y = corner.y;
    }
    return rect;
}

}  // namespace

// The monitor is the one nearest the rectangle's middle, and only the position changes. With a
// work area from 0 to 1920, a width of 800 at x 1500 moves to 1120.
void ClampRectToMonitor(Native::Rect& rect) {
    Native::Rect work =
        Native::GetNearestMonitor({rect.x + rect.width / 2, rect.y + rect.height / 2}).workArea;
    // What is larger than the work area begins at its corner.
    rect.x = std::max(std::min(rect.x, work.x + work.width - rect.width), work.x);
    rect.y = std::max(std::min(rect.y, work.y + work.height - rect.height), work.y);
}

void Window::PlaceWindow(WindowHandle parent) {
    Native::Rect rect = Native::GetWindowRect(Handle);
    std::optional<Point> centre;
    if (Flags & WindowFlags::CentreOnCursor) {
        centre = GetCursorPosition();
    } else if (Flags & WindowFlags::CentreOnParent) {
        Native::Rect around = GetScreenRect(parent);
        centre = Point{around.x + around.width / 2, around.y + around.height / 2};
    }
    if (centre) {
        // On a dense screen the size that it has asked for may leave its buttons out of reach.
        const Native::Rect work = Native::GetNearestMonitor(*centre).workArea;
        rect.width = std::min(rect.width, work.width);
        rect.height = std::min(rect.height, work.height);
        rect.x = centre->x - rect.width / 2;
        rect.y = centre->y - rect.height / 2;
    }
    ClampRectToMonitor(rect);
    Native::Move(Handle, rect);
}

void Window::SetContentSizeCallback(std::function<Size()> callback) {
    contentSizeCallback = std::move(callback);
    Native::SetMinimumClientSize(Handle, contentSizeCallback());
    ApplyContentSize();
}

void Window::ApplyContentSize() {
    Size content = contentSizeCallback();
    Size client = GetClientSize();
    if (client.width >= content.width && client.height >= content.height)
        return;
    Native::Rect rect = Native::GetWindowRect(Handle);
    // Adds the shortfall of the client area to the outer size, so the frame keeps its share; a
    // side that is large enough stays. Needing 500 with 450 there widens the window by 50.
    rect.width += std::max(content.width - client.width, 0);
    rect.height += std::max(content.height - client.height, 0);
    Native::Move(Handle, rect);
}

Window::Placement Window::GetPlacement() const {
    if (!Native::Exists(Handle))
        return {};
    if (FullScreen)
        return {savedRect, Placement::FullScreen};
    Native::Rect rect = Native::GetWindowRect(Handle);
    bool maximised = Native::GetShowState(Handle) == Native::ShowState::Maximised;
    return {{rect.x, rect.y, rect.x + rect.width, rect.y + rect.height, true},
            maximised ? Placement::Maximised : Placement::Normal};
}

void Window::SetPlacement(const Placement& placement) {
    if (!Native::Exists(Handle))
        return;
    const Rect& stored = placement.Rectangle;
    if (stored.Valid) {
        Native::Rect rect{stored.Left, stored.Top, stored.Right - stored.Left,
                          stored.Bottom - stored.Top};
        // The monitor it was stored for may be gone or smaller now.
        ClampRectToMonitor(rect);
        Native::Move(Handle, rect);
    }
    if (placement.State == Placement::Maximised) {
        Native::SetShowState(Handle, Native::ShowState::Maximised);
        SetVisible(true);
    } else if (placement.State == Placement::FullScreen) {
        SetFullScreen(true);
    }
}

void Window::SetFullScreen(bool on) {
    if (FullScreen == on)
        return;
    // Taken before FullScreen changes, as GetPlacement returns savedRect itself once that is set.
    if (on)
        savedRect = GetPlacement().Rectangle;
    FullScreen = on;
    Native::SetShowState(Handle, on ? Native::ShowState::FullScreen : Native::ShowState::Normal);
    SetVisible(true);
}

}  // namespace Core::Windows
