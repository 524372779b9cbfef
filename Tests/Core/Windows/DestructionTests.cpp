/*
 * Destroys windows and controls in the middle of their own message handling, where code that goes
 * on using the object would touch freed memory. The first test does it from a window's handlers,
 * the second from a control or its parent, the third while a menu is open. Objects go with their
 * native window, so the tests keep a WindowHandle and ask Native whether it still exists, instead
 * of following the pointer.
 */
#include <string>

#include "Core/Windows/Controls/ListEditButtons.h"
#include "Core/Windows/Menu.h"
#include "Core/Windows/SubClassWindow.h"
#include "Core/Windows/Window.h"
#include "Support/Desktop.h"

// Worth most under the address sanitizer.
namespace {

using namespace Core::Windows;
using Native::ControlKind;

struct SelfDestroyingWindow : Window {
    explicit SelfDestroyingWindow(std::string handler) : handler(std::move(handler)) {}
    ~SelfDestroyingWindow() override { ++destroyed; }

    // Destroys the window if the running handler is the chosen one. The object may be gone on
    // return, so what follows a call may use the handler's arguments but no members.
    void At(const char* name) {
        if (handler == name)
            DestroyHandle();
    }
    void OnFocusChanged(Message& message) override {
        At(HasFocus() ? "focus" : "blur");
        message.Handled = false;
    }
    void OnChildFocusChanged(Message&) override { At("child focus"); }
    void OnTimer(Message&, uint32_t) override { At("timer"); }
    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t) override { At("command"); }
    void UpdateUserActionStates(Message&, Window&) override {
        // Has to come before At, as refresh is a member and the window may be gone after it.
        refresh->SetEnabled(true);
        At("update actions");
    }
    bool HandleUserAction(UserAction&) override {
        At("action");
        return false;
    }
    void OnMouse(Message&, MouseEvent event, Point, std::pair<float, float>, uint32_t) override {
        At(("mouse" + std::to_string(int(event))).c_str());
    }
    void OnContextMenu(Message&, Point) override { At("context menu"); }
    void OnKey(Message& message, uint32_t, bool down, uint32_t) override {
        At(down ? "key down" : "key up");
        message.Handled = false;
    }
    void OnChar(Message&, uint16_t, uint32_t) override { At("char"); }
    void OnSize(Message&, uint16_t, uint16_t) override { At("size"); }
    void OnPaint(Message&, DrawingContext& context) override {
        At("paint");
        context.FillFramedRect({0, 0, 9, 9, true}, 0, 0);
    }
    void OnClose(Message& message) override {
        At("close");
        // Leaves the message to the default handling, which closes the window, so alt+F4 leads on
        // to the loss of focus that the "blur" case waits for.
        message.Handled = false;
    }
    std::string handler;
    UserAction* refresh = nullptr;
    static inline int destroyed = 0;
};

class DestructionTests : public DesktopTest {};

TEST_F(DestructionTests, WindowsMayDestroyThemselvesInEveryHandler) {
    struct {
        const char* handler;
        // Input that brings the handler about; empty where showing the window, its timer or the
        // mouse move below is enough.
        const char* actions;
    } cases[] = {
        {"focus", ""},
        {"child focus", ""},
        {"timer", ""},
        {"update actions", ""},
        {"size", ""},
        {"paint", ""},
        {"mouse7", ""},
        {"mouse0", "click 1"},
        {"mouse2", "click 1"},
        {"mouse9", "click 4"},
        {"mouse6", "click 3"},
        {"context menu", "click 3"},
        {"key down", "key a"},
        {"key up", "key a"},
        {"char", "key a"},
        {"action", "key F5"},
        {"close", "key alt+F4"},
        {"blur", "key alt+F4"},
    };
    for (auto& [handler, actions] : cases) {
        SCOPED_TRACE(handler);
        int destroyed = SelfDestroyingWindow::destroyed;
        UserAction action(U"Refresh", true, {KeyBinding::SpecialKey, SpecialKeys::F1 + 4});
        Menu menu(false);
        // Puts the pointer outside first, so that the later move to 200, 200 enters the window,
        // which spans 100 to 400 across and 100 to 300 down.
        Do("mousemove 0 0");
        auto* window = new SelfDestroyingWindow(handler);
        window->refresh = &action;
        if (!window->Create({}, U"", 0, 100, 100, 300, 200))
            continue;
        WindowHandle handle = *window;
        menu.AppendAction(action);
        window->SetMenuBar(&menu);
        handle.StartTimer(1, 30);
        handle.SetVisible(true);
        // The handle is asked first: once the window is gone its pointer must not be followed, and
        // the || stops before it.
        PumpUntil([&] { return !handle.IsVisible() || window->HasFocus(); });
        if (Native::Exists(handle.Handle)) {
            Do("mousemove 200 200");
            if (*actions)
                Do(actions);
        }
        EXPECT_TRUE(PumpUntil([&] { return !Native::Exists(handle.Handle); }));
        // Exactly one more: a handler that destroys the window while it is already closing must
        // not have it deleted twice.
        EXPECT_EQ(SelfDestroyingWindow::destroyed, destroyed + 1);
    }
}

// By itself or by the window that it tells something.
TEST_F(DestructionTests, ControlsMayBeDestroyedInEveryHandler) {
    using Native::MessageType;
    struct Control : SubClassWindow {
        // Destroys the control before the base class has seen the message, then returns at once,
        // as the members may be gone.
        int64_t SubclassProc(const Native::Message& message) override {
            if (message.type == end)
                return Native::DestroyWindow(Handle);
            return SubClassWindow::SubclassProc(message);
        }
        MessageType end{};
    };
    struct Parent : Window {
        // The parent hears of its controls in two ways, here by messages with a source and below
        // by commands, and ends the control in either.
        int64_t DefaultProc(const Native::Message& message) override {
            if (message.source && endOnNews)
                return Native::DestroyWindow(message.source);
            return Window::DefaultProc(message);
        }
        void WindowCommand(Message&, WindowHandle control, uint16_t, uint16_t) override {
            if (endOnNews)
                Native::DestroyWindow(control.Handle);
        }
        bool endOnNews = false;
    };
    auto* parent = new Parent;
    ASSERT_TRUE(parent->Create({}, U"", 0, 100, 100, 400, 300));
    parent->SetVisible(true);
    ASSERT_TRUE(PumpUntil([&] { return parent->HasFocus(); }));
    Point at = parent->ToScreen({10, 10});
    // The point lies in the control, which will cover 200 by 100 at the parent's corner. The
    // script clicks, types, clicks again and right-clicks, with Escape to leave a list or menu
    // that has opened.
    std::string use = "mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) +
                      " mousedown 1 mouseup 1 key --delay 1 space Down Escape mousedown 1 mouseup 1"
                      " mousedown 3 mouseup 3 key --delay 1 Escape";
    for (ControlKind kind :
         {ControlKind::Button, ControlKind::CheckBox, ControlKind::Edit, ControlKind::TextEdit,
          ControlKind::ComboBox, ControlKind::Slider, ControlKind::TabBar, ControlKind::RowView}) {
        // The first stands for what the parent is told.
        for (MessageType end : {MessageType::Create, MessageType::FocusGained, MessageType::Mouse,
                                MessageType::KeyDown, MessageType::Char, MessageType::FocusLost}) {
            SCOPED_TRACE(std::to_string(int(kind)) + " " + std::to_string(int(end)));
            parent->endOnNews = end == MessageType::Create;
            auto* control = new Control;
            ASSERT_TRUE(control->Create(*parent, {.kind = kind, .text = U"Text"}));
            WindowHandle handle = *control;
            // Set only after Create has succeeded, so that the control is not ended while it is
            // being made.
            control->end = end;
            if (kind == ControlKind::ComboBox) {
                Native::InsertItem(handle.Handle, -1, U"One");
                Native::InsertItem(handle.Handle, -1, U"Two");
            } else if (kind == ControlKind::TabBar) {
                Native::AddTab(handle.Handle, U"One");
                Native::AddTab(handle.Handle, U"Two");
            } else if (kind == ControlKind::RowView) {
                Native::SetColumnCount(handle.Handle, 1);
                for (int row = 0; row < 3; ++row)
                    Native::AddRow(handle.Handle, parent);
            }
            handle.Move(0, 0, 200, 100);
            handle.SetFocus();
            Do(use);
            Settle();
            // Takes the focus from a control that has lived so far, which brings about the
            // FocusLost case.
            parent->SetFocus();
            Native::DestroyWindow(handle.Handle);
        }
    }
    parent->DestroyHandle();
}

TEST_F(DestructionTests, ListButtonsMayBeDestroyedWhileTheirMenuIsOpen) {
    UserAction add(U"Add"), remove(U"Remove");
    auto* window = new Window;
    ASSERT_TRUE(window->Create({}, U"", 0, 100, 100, 400, 300));
    WindowHandle handle = *window;
    window->SetVisible(true);
    ASSERT_TRUE(PumpUntil([&] { return window->HasFocus(); }));
    auto* buttons = Controls::ListEditButtons::Create(*window, {}, add, {.Actions = {&remove}});
    // Posted before the menu opens and run while it is open, as ShowTrailingMenuAtCursor does not
    // return until the menu is closed. It destroys the window with its buttons under the menu,
    // then sends the keys that pick an entry whose owner is gone.
    handle.PostCall([handle] {
        handle.DestroyHandle();
        Do("key Down Return");
    });
    buttons->ShowTrailingMenuAtCursor();
    EXPECT_FALSE(Native::Exists(handle.Handle));
}

}  // namespace
