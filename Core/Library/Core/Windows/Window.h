#pragma once

#include <cstdint>
#include <functional>
#include <utility>

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Core/Windows/DragAndDrop.h"
#include "Core/Windows/DrawingContext.h"
#include "Core/Windows/KeyBinding.h"
#include "Core/Windows/UserState.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Windowing/Message.h"
#include "Platform/Windowing/Window.h"

namespace Core::Windows {

class Menu;
class UserAction;

using Native::MouseEvent;

namespace WindowFlags {
enum : uint32_t {
    StatusBar = 0x1,  // a status bar below the client area that OnSize reports
    Child = 0x2,
    Borderless = 0x4,  // top-level windows become popups with a thin border, modal ones bare
    TopMost = 0x8,
    CentreOnCursor = 0x10,
    CentreOnParent = 0x20,
    NoMinMaxBoxes = 0x40,
    WhiteBackground = 0x80,  // a page; borderless children inherit it
    NoDpiScaling = 0x100,    // the creation size is in pixels
    TabStop = 0x200,         // Tab leads to it, as to a control
    NoTrackpadPanning = 0x1000000,
    WantAllKeys = 0x2000000,  // no dialog keys; key presses call OnChar as well
    VerticalScrollBar = 0x4000000,
    HorizontalScrollBar = 0x8000000,
    WorkspaceBackground = 0x10000000,
    NoEraseBackground = 0x20000000,
    NoClipChildren = 0x40000000,  // children are always painted over their parent
    DoubleBuffered = 0x80000000,  // as all windows are
};
}  // namespace WindowFlags

// Base of every window of the program. The native window owns the object and deletes it when it is
// destroyed; when creation fails the object is deleted as well. Every handler may destroy its own
// window. Main thread only, but for PostCall and DestroyHandle.
//
//     auto* notes = new NotesWindow(document);
//     if (notes->Create(parent, U"Notes", WindowFlags::CentreOnParent, -1, -1, 400, 300))
//         notes->SetVisible(true);
class Window : public WindowHandle,
               public DragAndDropWindow,
               public Destructable,
               public Native::MessageHandler {
public:
    // Handed to the handlers below. They handle their message unless they clear Handled or call the
    // base's version, which does.
    struct Message {
        WindowHandle Window;
        bool Handled = true;
    };

    virtual bool OnCreate(Message& message);  // false refuses the window
    virtual void OnModalShow(Message& message);
    virtual void OnFocusChanged(Message& message);
    virtual void OnChildFocusChanged(Message& message);  // of this window or one inside it
    virtual void OnTimer(Message& message, uint32_t timer);
    virtual void WindowCommand(Message& message, WindowHandle control, uint16_t notification,
                               uint16_t command);
    // Sets Available, Enabled and Checked of the actions that this window handles, after calling
    // the base's version, which asks the windows around this one and last the menu's.
    virtual void UpdateUserActionStates(Message& message, Window& menuWindow);
    virtual bool HandleUserAction(UserAction& action);  // true when it ran
    // The wheel moves by 2 a notch, in both parts. Handled or not, it then goes on to the window
    // around this one, and a right click asks for a context menu.
    virtual void OnMouse(Message& message, MouseEvent event, Point point,
                         std::pair<float, float> wheel, uint32_t modifiers);
    virtual void OnContextMenu(Message& message, Point cursor);  // the windows around are asked too
    // The special key is 0 for keys that type a character.
    virtual void OnKey(Message& message, uint32_t specialKey, bool down, uint32_t modifiers);
    virtual void OnChar(Message& message, uint16_t character, uint32_t modifiers);
    virtual void OnSize(Message& message, uint16_t width, uint16_t height);
    // The background has been drawn. A window that presents pictures of a graphics device is asked
    // to do so again; what it draws here does not show.
    virtual void OnPaint(Message& message, DrawingContext& context);
    virtual void OnClose(Message& message);  // unhandled: a modal run ends, others are destroyed
    virtual void WindowDestroy(Message& message);
    // Everything that has no handler above, and what they left unhandled.
    virtual int64_t DefaultProc(const Native::Message& message);

    // Sizes of top-level windows are pixels at 96 dpi; -1 is the system's choice. Child windows are
    // shown at once.
    bool Create(WindowHandle parent, const Types::String& title, uint32_t flags, int32_t x = -1,
                int32_t y = -1, int32_t width = -1, int32_t height = -1);
    // The same with options of the caller's own: nothing is placed, scaled or shown.
    bool CreateHandle(WindowHandle parent, const Native::WindowOptions& options);
    // Creates the window, waits for its end and destroys it. Meanwhile the other windows take no
    // input, but frames go on. False when it could not be created.
    bool ShowModal(WindowHandle parent, const Types::String& title, uint32_t flags,
                   int32_t width = -1, int32_t height = -1);
    void EndModal();

    static Window* FromHandle(WindowHandle window);  // null for controls
    WindowHandle GetHandle() const override { return *this; }
    bool HasFocus() const;  // this window or one inside it
    void SetTitle(const Types::String& title) { SetText(title); }

    // Shows a menu bar, which stays the caller's; null takes it away.
    void SetMenuBar(Menu* menu);
    // Has the windows on the focus chain set the states of the menu bar's actions, soon and once.
    void RequestUserActionUpdate();
    // Runs the enabled action that the menu bar binds to the key. False when there is none.
    static bool HandleKeyBinding(WindowHandle window, uint32_t key, uint32_t modifiers);
    static uint32_t GetModifierKeys() { return Native::GetModifierKeys(); }
    static uint32_t MapSpecialKey(uint32_t key);                        // 0 for other keys
    static uint32_t MapCharacterKey(uint32_t key, uint32_t modifiers);  // 0 for other keys

    // Relative pointer mode: hides the cursor and keeps it near its place, while the points that
    // OnMouse is given move on.
    void BeginPointerWarp();
    void EndPointerWarp();

    // The smallest client area that shows everything, in pixels. The window grows to it and cannot
    // be made smaller.
    void SetContentSizeCallback(std::function<Size()> callback);
    void ApplyContentSize();

    // The system's message font for a screen density.
    struct DpiFont {
        static Native::Font Get(uint32_t dpi, bool bold);
    };

    using Placement = Windows::Placement;
    Placement GetPlacement() const;
    void SetPlacement(const Placement& placement);
    void SetFullScreen(bool on);
    // Moves a new window where its flags want it, and into the work area of the monitor.
    void PlaceWindow(WindowHandle parent);

    uint32_t Flags = 0;
    bool Created = false;
    bool FullScreen = false;
    WindowHandle StatusBar;
    Menu* MenuBar = nullptr;

    bool PointerWarp = false;
    Point WarpCentre;  // on the screen
    Point WarpOffset;

    ~Window() override;

private:
    int64_t HandleMessage(const Native::Message& message) final;
    int64_t HandleCreate(const Native::Message& message);
    int64_t HandleDestroy(const Native::Message& message);
    int64_t HandleSize(const Native::Message& message);
    int64_t HandleKeyDown(const Native::Message& message);
    int64_t HandleMouse(const Native::Message& message);
    void UpdateUserActions();
    Point WarpPointer();

    std::function<Size()> contentSizeCallback;
    Rect savedRect;              // before full screen
    bool* modalEnded = nullptr;  // while ShowModal runs
    bool userActionUpdatePending = false;
    Point lastWarped;
};

// Offers an action to a window, those around it and the owner of the top-level one, until one runs
// it.
bool DispatchUserAction(WindowHandle start, UserAction& action);

// Tells a window and all around it, soon, that the focus came to it or left it.
void NotifyFocusChanged(WindowHandle window, bool gained);

// Moves a rectangle of the screen into the work area of the nearest monitor.
void ClampRectToMonitor(Native::Rect& rect);

Size CalculateWrappedTextSize(const Types::String& text, Native::Font font, int32_t width);
}  // namespace Core::Windows
