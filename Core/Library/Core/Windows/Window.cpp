/*
 * Creates program windows, turns their native messages into virtual handlers and carries commands
 * from keys and menus to the window that takes them. HandleMessage is the entry: it offers keys
 * and mouse messages to drags first, then to a handler, and gives what stays unhandled to
 * DefaultProc. The object lives as long as its native window, and HandleDestroy deletes it. Focus
 * changes are posted up the parents and lead to one update of the menu bar's actions. In relative
 * mode, between BeginPointerWarp and EndPointerWarp, the cursor is kept near one place while
 * handlers see it move on.
 */
#include "Core/Windows/Window.h"

#include <algorithm>

#include "Core/Windows/Menu.h"
#include "Core/Windows/ModalLoop.h"
#include "Platform/Windowing/Controls.h"
#include "Platform/Windowing/MouseButtons.h"

namespace Core::Windows {

using Native::MessageType;

namespace {

// On the screen, of the last mouse message. After a slow frame the cursor is far ahead of it.
std::optional<Point> lastMousePoint;
// Relative mode has ended, but moves may still come from where it held the cursor.
bool areMovesStale = false;
// Where a drag in relative mode has ended, when that was just as the cursor was brought back: its
// last messages may be from before or after that.
std::optional<Point> warpEnd;

// The nearest program window, from this one upwards.
Window* FindWindow(WindowHandle start) {
    for (Native::WindowId window = start.Handle; window; window = Native::GetParent(window)) {
        if (Window* found = Window::FromHandle(window))
            return found;
    }
    return nullptr;
}

// The window whose menu bar serves another window: itself, its top-level window or that one's
// owner.
Window* FindMenuWindow(WindowHandle window) {
    Native::WindowId root = Native::GetRoot(window.Handle);
    for (Native::WindowId candidate : {window.Handle, root, Native::GetOwner(root)}) {
        Window* found = Window::FromHandle(candidate);
        if (found && found->MenuBar)
            return found;
    }
    return nullptr;
}

// The wheel turned over a window while another one has the focus: it moves here.
void RedirectMouseWheel(Window& window) {
    Native::WindowId focus = Native::GetFocus();
    std::optional<Point> cursor = GetCursorPosition();
    if (!focus || !cursor)
        return;
    Point inside = Native::ToClient(focus, *cursor);
    Size size = Native::GetClientSize(focus);
    if (!Native::Rect{0, 0, size.width, size.height}.Contains(inside))
        window.SetFocus();
}

}  // namespace

Window::~Window() {
    // Whoever waits on the flag learns that the window is gone, even when EndModal was not called.
    if (modalEnded)
        *modalEnded = true;
}

Window* Window::FromHandle(WindowHandle window) {
    return dynamic_cast<Window*>(Native::GetHandler(window.Handle));
}

bool Window::Create(WindowHandle parent, const Types::String& title, uint32_t flags, int32_t x,
                    int32_t y, int32_t width, int32_t height) {
    using namespace WindowFlags;
    bool child = flags & Child;
    Window* around = FromHandle(parent);
    if (child && (flags & Borderless) && around)
        flags |= around->Flags & WhiteBackground;
    Flags = flags;

    Native::WindowOptions options{
        .child = child,
        .frame = child ? flags & Borderless ? Native::Frame::None : Native::Frame::Border
                 : flags & Borderless ? Native::Frame::Border
                                      : Native::Frame::Full,
        .background = flags & WhiteBackground       ? Native::Background::Page
                      : flags & WorkspaceBackground ? Native::Background::Workspace
                      : flags & NoEraseBackground   ? Native::Background::None
                                                    : Native::Background::Face,
        .minimiseAndMaximise = !(flags & NoMinMaxBoxes),
        .topMost = !child && (flags & TopMost),
        .tabStop = (flags & TabStop) != 0,
        .horizontalScrollBar = (flags & HorizontalScrollBar) != 0,
        .verticalScrollBar = (flags & VerticalScrollBar) != 0,
        .title = title.View(),
    };
    // Only -1 for both leaves the place open; 100, -1 is a real position.
    if (x != -1 || y != -1)
        options.position = Point{x, y};
    if (width != -1 || height != -1) {
        // Sizes of top-level windows are meant for 96 dpi, those of children are pixels already. A
        // borderless popup 200 wide at 144 dpi gets (200 + 2) * 1.5 = 303.
        float scale = child || (flags & NoDpiScaling) ? 1 : Native::GetDpi({}) * (1 / 96.0f);
        int32_t border = options.frame == Native::Frame::Border && !child ? 2 : 0;
        options.size = Size{int32_t((width + border) * scale), int32_t((height + border) * scale)};
    }
    // The object may be deleted by now, so it must not be touched after a failure.
    if (!CreateHandle(parent, options))
        return false;
    if (child)
        SetVisible(true);
    // Without a wish the window manager finds a better place than we do.
    else if (options.position || flags & (CentreOnCursor | CentreOnParent))
        PlaceWindow(parent);
    return true;
}

bool Window::CreateHandle(WindowHandle parent, const Native::WindowOptions& options) {
    if (Native::Initialize())
        return bool(Native::CreateWindow(options, parent.Handle, *this));
    delete this;
    return false;
}

// Every handler may destroy the window and with it this object: after each one, only `message` and
// what Native says of its window count.
int64_t Window::HandleMessage(const Native::Message& message) {
    Message handled{message.window};
    switch (message.type) {
        case MessageType::Create:
            return HandleCreate(message);
        case MessageType::Destroy:
            return HandleDestroy(message);
        case MessageType::Size:
            return HandleSize(message);
        case MessageType::KeyDown:
            return HandleKeyDown(message);
        case MessageType::Mouse:
            return HandleMouse(message);
        case MessageType::FocusGained:
        case MessageType::FocusLost:
            handled.Handled = false;
            if (!ActiveDrag) {
                NotifyFocusChanged(*this, message.type == MessageType::FocusGained);
                handled.Handled = true;
                OnFocusChanged(handled);
            }
            break;
        case MessageType::Paint: {
            DrawingContext context(GetDpi(), DrawingContext::Normal, *message.painter);
            OnPaint(handled, context);
            break;
        }
        case MessageType::Close:
            OnClose(handled);
            // A modal window only ends its loop here; default processing is skipped.
            if (!handled.Handled && Native::Exists(message.window) && modalEnded) {
                EndModal();
                return 0;
            }
            break;
        case MessageType::ContextMenu:
            OnContextMenu(handled, message.point);
            handled.Handled = false;
            break;
        case MessageType::ClaimKey:
            if (Flags & WindowFlags::WantAllKeys)
                return 1;
            handled.Handled = false;
            break;
        case MessageType::KeyUp:
            if (DragAndDrop::HandleMessage(*this, message))
                return 0;
            OnKey(handled, MapSpecialKey(uint32_t(message.key)), false, message.modifiers);
            break;
        case MessageType::Char:
            if (message.character > 0xFFFF) {  // two halves, as in UTF-16
                // 0x1F600 becomes 0xD83D and 0xDE00. The first half may destroy the window, so the
                // second goes out only while it exists.
                uint32_t rest = message.character - 0x10000;
                Native::Message half = message;
                half.character = 0xD800 + (rest >> 10);
                HandleMessage(half);
                half.character = 0xDC00 + (rest & 0x3FF);
                return Native::Exists(message.window) ? HandleMessage(half) : 0;
            }
            OnChar(handled, uint16_t(message.character), message.modifiers);
            break;
        case MessageType::Timer:
            OnTimer(handled, message.value);
            break;
        case MessageType::Command:
            WindowCommand(handled, message.source, 0, uint16_t(message.value));
            break;
        case MessageType::MenuChoice: {
            // The focused window is asked first, as the command applies to what the user works in;
            // without a focus this window is.
            Native::WindowId focus = Native::GetFocus();
            DispatchUserAction(focus ? focus : Handle, *static_cast<UserAction*>(message.item));
            return 0;
        }
        case MessageType::DpiChanged:
            // The old density's minimum could hold the window larger than the new area, so it goes
            // first and is set anew from the callback after the move.
            Native::SetMinimumClientSize(Handle, {});
            Native::Move(Handle, message.area);
            if (Native::Exists(message.window) && contentSizeCallback)
                SetContentSizeCallback(contentSizeCallback);
            handled.Handled = false;
            break;
        default:
            handled.Handled = false;
    }
    // The check uses message.window, as Handle lies in an object that may be gone; DefaultProc is
    // a member too.
    return handled.Handled || !Native::Exists(message.window) ? 0 : DefaultProc(message);
}

// A result of -1 refuses the window: when OnCreate says no, when it has destroyed the window, or
// when default processing fails. Handle is set first so that OnCreate can already work with it.
int64_t Window::HandleCreate(const Native::Message& message) {
    Handle = message.window;
    Message handled{message.window};
    if (!OnCreate(handled) || !Native::Exists(message.window))
        return -1;
    if (!handled.Handled && DefaultProc(message) == -1)
        return -1;
    Created = true;
    if (Flags & WindowFlags::StatusBar) {
        StatusBar = Native::CreateControl(
            {.kind = Native::ControlKind::StatusBar, .font = DpiFont::Get(GetDpi(), false)}, Handle,
            nullptr);
    }
    return 0;
}

// The order matters: handlers run while the children still exist, the children go while this
// object can still be found, and only then is it deleted. Nothing may touch a member after that.
int64_t Window::HandleDestroy(const Native::Message& message) {
    DragAndDrop::HandleMessage(*this, message);
    Message handled{message.window};
    WindowDestroy(handled);
    if (!handled.Handled)
        DefaultProc(message);
    Native::DestroyChildren(message.window);
    Handle = {};
    delete this;
    return 0;
}

int64_t Window::HandleSize(const Native::Message& message) {
    Size size = message.size;
    if (StatusBar) {
        // A client area 600 high with a bar of 22 leaves 578 for OnSize. Without the lower limit
        // of 0 a height below zero would wrap in uint16_t, -5 to 65531.
        int32_t height = Native::GetIdealSize(StatusBar.Handle).height;
        StatusBar.Move(0, size.height - height, size.width, height);
        size.height = std::max(size.height - height, 0);
    }
    Message handled{message.window};
    OnSize(handled, uint16_t(size.width), uint16_t(size.height));
    return handled.Handled || !Native::Exists(message.window) ? 0 : DefaultProc(message);
}

// Stages in order: drag, OnKey, OnChar for windows that want all keys, key bindings, default
// processing. The first that takes the key ends it, and so does a destroyed window.
int64_t Window::HandleKeyDown(const Native::Message& message) {
    if (DragAndDrop::HandleMessage(*this, message))
        return 0;
    uint32_t key = uint32_t(message.key);
    Message handled{message.window};
    OnKey(handled, MapSpecialKey(key), true, message.modifiers);
    if (handled.Handled || !Native::Exists(message.window))
        return 0;
    // A held key reaches OnKey again and again, but runs its action once.
    if (!message.repeated) {
        uint32_t character = MapCharacterKey(key, message.modifiers);
        if ((Flags & WindowFlags::WantAllKeys) && character) {
            // OnKey has left it false; true again lets an OnChar that does not touch it count as
            // handled.
            handled.Handled = true;
            OnChar(handled, uint16_t(character), message.modifiers);
            if (handled.Handled || !Native::Exists(message.window))
                return 0;
        }
        if (HandleKeyBinding(message.window, key, message.modifiers) ||
            !Native::Exists(message.window))
            return 0;
    }
    return DefaultProc(message);
}

int64_t Window::HandleMouse(const Native::Message& message) {
    if (DragAndDrop::HandleMessage(*this, message))
        return 0;
    // A cursor that was brought back and has gone the same way again seems not to have moved.
    if (PointerWarp &&
        (message.mouse == MouseEvent::LeftUp || message.mouse == MouseEvent::MiddleUp)) {
        // The handler gets the last stretch as a move of its own before the release. This
        // recursion goes one level deep, as a move does not enter this branch.
        Native::Message lastMove = message;
        lastMove.mouse = MouseEvent::Move;
        HandleMouse(lastMove);
        if (!Native::Exists(message.window))
            return 0;
    }
    Point point = message.point;
    // Anything but a move, or a new relative mode, ends the doubt. Until then the real cursor
    // stands in for the message's point, and the first move that agrees with it ends it as well.
    areMovesStale &= message.mouse == MouseEvent::Move && !PointerWarp;
    if (areMovesStale) {
        point = ToClient(GetCursorPosition().value_or(Point()));
        areMovesStale = point != message.point;
    }
    lastMousePoint = ToScreen(point);
    std::pair<float, float> wheel{};
    if (message.mouse == MouseEvent::Wheel) {
        Size size = GetClientSize();
        if (!Native::Rect{0, 0, size.width, size.height}.Contains(point))
            return DefaultProc(message);  // turned elsewhere while the mouse is captured
        // While a menu or message box waits, the focus must stay where it is.
        if (ModalLoopDepth == 0)
            RedirectMouseWheel(*this);
        wheel.first = wheel.second = message.wheel * (1 / 60.0f);
    } else if (message.mouse == MouseEvent::Move && PointerWarp) {
        // While a button is held and the drag has no end yet, WarpPointer answers from the cursor
        // itself. Otherwise the offset is taken off the message's point: with an offset of 300,
        // 500 means 200.
        if (!warpEnd && Native::IsMouseButtonDown())
            point = WarpPointer();
        else  // where the cursor has gone since a release that still waits is no part of the drag
            point = warpEnd.value_or(Point{point.x - WarpOffset.x, point.y - WarpOffset.y});
        if (std::exchange(lastWarped, point) == point)
            return 0;  // made by moving the cursor back
    }
    if (!Native::Exists(message.window))
        return 0;
    Message handled{message.window};
    OnMouse(handled, message.mouse, point, wheel, message.modifiers);
    return Native::Exists(message.window) ? DefaultProc(message) : 0;
}

// The base handlers clear Handled, and with it the message goes on to DefaultProc where the caller
// looks at the flag. An override that calls its base must set the flag after that call.
bool Window::OnCreate(Message& message) {
    message.Handled = false;
    return true;
}
void Window::OnModalShow(Message& message) {
    message.Handled = false;
}
void Window::OnFocusChanged(Message& message) {
    message.Handled = false;
}
void Window::OnChildFocusChanged(Message& message) {
    message.Handled = false;
}
void Window::OnTimer(Message& message, uint32_t) {
    message.Handled = false;
}
void Window::WindowCommand(Message& message, WindowHandle, uint16_t, uint16_t) {
    message.Handled = false;
}
// The base takes nothing, so DispatchUserAction goes on to the parent.
bool Window::HandleUserAction(UserAction&) {
    return false;
}
void Window::OnMouse(Message& message, MouseEvent, Point, std::pair<float, float>, uint32_t) {
    message.Handled = false;
}
void Window::OnContextMenu(Message& message, Point) {
    message.Handled = false;
}
void Window::OnKey(Message& message, uint32_t, bool, uint32_t) {
    message.Handled = false;
}
void Window::OnChar(Message& message, uint16_t, uint32_t) {
    message.Handled = false;
}
void Window::OnSize(Message& message, uint16_t, uint16_t) {
    message.Handled = false;
}
void Window::OnPaint(Message& message, DrawingContext&) {
    message.Handled = false;
}
void Window::OnClose(Message& message) {
    message.Handled = false;
}
void Window::WindowDestroy(Message& message) {
    message.Handled = false;
}
int64_t Window::DefaultProc(const Native::Message& message) {
    return Native::HandleByDefault(message);
}

bool Window::HasFocus() const {
    for (Native::WindowId focus = Native::GetFocus(); focus; focus = Native::GetParent(focus)) {
        if (focus == Handle)
            return true;
    }
    return false;
}

// The calls run later, when a window may be gone, so each keeps the native id and looks its object
// up again. Only the top-level window asks for the update, and only when the focus is gained.
void NotifyFocusChanged(WindowHandle window, bool gained) {
    for (Native::WindowId around = window.Handle; around; around = Native::GetParent(around)) {
        if (!Window::FromHandle(around))
            continue;
        WindowHandle(around).PostCall([around, gained] {
            Window* told = Window::FromHandle(around);
            if (!told)
                return;
            Window::Message handled{around};
            told->OnChildFocusChanged(handled);
            if (gained && Native::Exists(around) && Native::GetRoot(around) == around)
                told->RequestUserActionUpdate();
        });
    }
}

void Window::SetMenuBar(Menu* menu) {
    MenuBar = menu;
    Native::SetMenuBar(Handle, menu ? menu->native : nullptr);
    RequestUserActionUpdate();
}

void Window::RequestUserActionUpdate() {
    Window* window = FindMenuWindow(*this);
    // Several requests before the posted call runs become one update; the flag lives in the window
    // with the menu bar, not in the one that asks.
    if (!window || std::exchange(window->userActionUpdatePending, true))
        return;
    window->PostCall([window] { window->UpdateUserActions(); });
}

void Window::UpdateUserActions() {
    // Cleared first, so that a request made during the update is posted anew.
    userActionUpdatePending = false;
    if (!MenuBar)
        return;
    // Kept aside, as the windows asked may destroy this one; then MenuBar must not be read either.
    Native::WindowId window = Handle;
    MenuBar->BeginStateUpdate();
    Window* first = FindWindow(Native::GetFocus());
    if (!first)
        first = this;
    Message handled{first->Handle};
    first->UpdateUserActionStates(handled, *this);
    if (Native::Exists(window) && MenuBar)
        MenuBar->EndStateUpdate();
}

void Window::UpdateUserActionStates(Message& message, Window& menuWindow) {
    // Goes on to the next program window upwards. A dialog has none above it, so the menu window
    // comes next: from a child window to the dialog to the main window.
    Window* around = FindWindow(Native::GetParent(Handle));
    if (!around && this != &menuWindow)
        around = &menuWindow;
    if (around) {
        Message handled{around->Handle};
        around->UpdateUserActionStates(handled, menuWindow);
    }
    message.Handled = false;
}

bool DispatchUserAction(WindowHandle start, UserAction& action) {
    // The owner and each parent are read before the offer, as a handler that declines may still
    // have destroyed its window.
    Native::WindowId owner = Native::GetOwner(Native::GetRoot(start.Handle));
    for (Native::WindowId window = start.Handle; window;) {
        Native::WindowId around = Native::GetParent(window);
        Window* offered = Window::FromHandle(window);
        if (offered && offered->HandleUserAction(action))
            return true;
        window = around;
    }
    Window* last = Window::FromHandle(owner);
    return last && last->MenuBar && last->HandleUserAction(action);
}

bool Window::HandleKeyBinding(WindowHandle window, uint32_t key, uint32_t modifiers) {
    Window* menuWindow = FindMenuWindow(Native::GetRoot(window.Handle));
    // Behind a dialog the menu bar rests, and so do its keys.
    if (!menuWindow || !Native::IsEnabled(menuWindow->Handle))
        return false;
    KeyBinding pressed{.Modifiers = modifiers};
    if (uint32_t character = MapCharacterKey(key, modifiers)) {
        pressed.Kind = KeyBinding::CharacterKey;
        pressed.Character = character;
    } else if (uint32_t code = MapSpecialKey(key)) {
        pressed.Kind = KeyBinding::SpecialKey;
        pressed.KeyCode = code;
    } else {
        return false;
    }
    UserAction* action = menuWindow->MenuBar->FindActionByKey(pressed);
    return action && DispatchUserAction(window, *action);
}

uint32_t Window::MapSpecialKey(uint32_t key) {
    using Native::Key;
    // Both ranges run without gaps: F5 lies 4 after F1 in each. 18 after F1 is F19.
    if (key >= uint32_t(Key::F1) && key <= uint32_t(Key::F1) + 18)
        return SpecialKeys::F1 + key - uint32_t(Key::F1);
    switch (Key(key)) {
        case Key::Backspace:
        case Key::Tab:
        case Key::Enter:
        case Key::Escape:
        case Key::Up:
        case Key::Down:
            return key;
        case Key::Shift:
        case Key::Ctrl:
            return SpecialKeys::ShiftOrCtrl;
        case Key::End:
            return SpecialKeys::End;
        case Key::Home:
            return SpecialKeys::Home;
        case Key::Left:
            return SpecialKeys::Left;
        case Key::Right:
            return SpecialKeys::Right;
        case Key::Delete:
            return SpecialKeys::Delete;
        default:
            return 0;
    }
}

uint32_t Window::MapCharacterKey(uint32_t key, uint32_t modifiers) {
    using Native::Key;
    // Letter keys carry the code of the capital: 'A' is 65 and without Shift becomes 97. Digits
    // ignore Shift.
    if (key >= 'A' && key <= 'Z')
        return modifiers & ShiftKey ? key : key + ('a' - 'A');
    if (key >= '0' && key <= '9')
        return key;
    switch (Key(key)) {
        case Key::Plus:
            return '+';
        case Key::Comma:
            return ',';
        case Key::Minus:
            return '-';
        case Key::Period:
            return '.';
        default:
            return 0;
    }
}

void Window::BeginPointerWarp() {
    PointerWarp = true;
    // An end left from the last drag would freeze the first moves at its place.
    warpEnd.reset();
    // The last message's point, not the cursor's, as the cursor may have run ahead of what the
    // handlers have seen.
    WarpCentre = lastMousePoint.value_or(GetCursorPosition().value_or(Point()));
    lastWarped = ToClient(WarpCentre);
    ShowCursor(false);
    if (Native::IsMouseButtonDown())  // at the very edge of the screen no move would come
        WarpPointer();
}

// The mode ends before the cursor moves, so that messages from SetCursorPosition are not taken for
// part of the drag. The cursor reappears where the drag began.
void Window::EndPointerWarp() {
    PointerWarp = false;
    areMovesStale = true;
    WarpOffset = {};
    SetCursorPosition(WarpCentre);
    ShowCursor(true);
}

// Brings the cursor back to its place; the result is where it would be without that. The place
// keeps clear of the screen's edges, at which a quick hand would stop before the next message.
Point Window::WarpPointer() {
    constexpr int32_t slack = 10, room = 400;
    // With the work area starting at 0 and the centre at 50, the square from -350 is pushed to 0
    // and the cursor's place becomes 400.
    Native::Rect around{WarpCentre.x - room, WarpCentre.y - room, 2 * room, 2 * room};
    ClampRectToMonitor(around);
    const Point cursor = GetCursorPosition().value_or(Point());
    const Point unwarped = ToClient({cursor.x - WarpOffset.x, cursor.y - WarpOffset.y});
    const Point back{around.x + around.width / 2 - cursor.x,
                     around.y + around.height / 2 - cursor.y};
    if (std::abs(back.x) > slack || std::abs(back.y) > slack) {
        Native::MoveCursor(back);
        // The offset sums up all jumps: from 450 back to 400 makes it -50, and a cursor then at
        // 420 counts as 470.
        WarpOffset = {WarpOffset.x + back.x, WarpOffset.y + back.y};
        // Asked after the jump, as a release around it leaves messages for which the right offset
        // is unknown; HandleMouse then uses this point.
        if (!Native::IsMouseButtonDown())
            warpEnd = unwarped;
    }
    return unwarped;
}

}  // namespace Core::Windows
