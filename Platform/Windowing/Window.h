#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "Platform/Windowing/Message.h"

namespace Platform::Windowing {

// Connects to the display and makes the calling thread the one that owns every window. False
// without a display. Later calls answer the same. Shutdown destroys the windows that are left.
bool Initialize();
void Shutdown();

enum class Frame {
    None,    // a child or a bare popup
    Border,  // a thin line around a child or a popup
    Dialog,  // title bar with a close button, sizable
    Full,    // title bar with all buttons, sizable
};

enum class Background { Face, Page, Workspace, None };

struct WindowOptions {
    bool child = false;  // inside the parent; otherwise the parent is the owner, and may be none
    Frame frame = Frame::None;
    Background background = Background::Face;
    bool minimiseAndMaximise = true;
    bool topMost = false;
    bool modal = false;    // blocks all other windows of the program while it is shown
    bool tabStop = false;  // Tab stops here in dialogs
    bool horizontalScrollBar = false;
    bool verticalScrollBar = false;
    std::u32string_view title;
    std::optional<Point> position;  // nothing: left to the system
    std::optional<Size> size;
};

// Creates a hidden window and tells the handler so. None when the handler refused; it has been
// told of the destruction then.
//
//   frame    +--------------------------+   GetWindowRect, Move (top-level windows)
//            | title                    |
//            | menu bar                 |
//            | +--------------------+-+ |
//            | | client area        |s| |   children, painting, mouse points, GetClientSize
//            | +--------------------+-+ |
//            +--------------------------+
WindowId CreateWindow(const WindowOptions& options, WindowId parent, MessageHandler& handler);

// Destroys a window, its children and the windows it owns; their handlers are told at once. May be
// called from every handler. False when the window does not exist.
bool DestroyWindow(WindowId window);
// For handlers of Destroy that want the windows inside gone first.
void DestroyChildren(WindowId window);

bool Exists(WindowId window);
MessageHandler* GetHandler(WindowId window);  // null for controls without one
WindowId GetParent(WindowId window);          // none for top-level windows
WindowId GetOwner(WindowId window);           // of a top-level window
WindowId GetRoot(WindowId window);            // the top-level window around it

// Of the window with its frame: on the screen for top-level windows, else in the client area of
// the parent. A minimised window answers its normal place.
Rect GetWindowRect(WindowId window);
Size GetClientSize(WindowId window);
// Tells the window its new client size before it returns, also while it is hidden.
void Move(WindowId window, Rect place);
void SetMinimumClientSize(WindowId window, Size size);
Point ToScreen(WindowId window, Point clientPoint);
Point ToClient(WindowId window, Point screenPoint);

void Show(WindowId window, bool visible);
// Of a top-level window, shown or not.
enum class ShowState { Normal, Maximised, FullScreen };
void SetShowState(WindowId window, ShowState state);
ShowState GetShowState(WindowId window);
bool IsVisible(WindowId window);  // shown, and so is everything around it
void Enable(WindowId window, bool enabled);
bool IsEnabled(WindowId window);  // false as well behind a modal window
void Raise(WindowId window);      // above its siblings
void Invalidate(WindowId window);

std::u32string GetText(WindowId window);
void SetText(WindowId window, std::u32string_view text);
// Of all windows and message boxes. Rows of blue, green, red, alpha, from top to bottom.
void SetIcon(const uint8_t* pixels, Size size);

// Of the window's own scroll bars. The thumb covers page of the units 0 to maximum, and a bar hides
// while that is all.
struct ScrollBar {
    int32_t maximum = 0;
    int32_t page = 0;
    int32_t position = 0;
};
void SetScrollBar(WindowId window, bool horizontal, ScrollBar bar);

// Pixels per inch of the window's monitor; without a window those of new windows.
uint32_t GetDpi(WindowId window);

struct Monitor {
    Rect area;
    Rect workArea;  // without panels
};
Monitor GetNearestMonitor(Point point);

// The X window in which a graphics device may present, 0 for none. Asking for it hands the client
// area over: the program's windows no longer paint there, and Paint only tells that the picture
// must be presented again.
uint64_t GetNativeSurface(WindowId window);
// What the display shows in such a client area where there is no picture yet.
void SetSurfaceBackground(WindowId window, Colour colour);

}  // namespace Platform::Windowing
