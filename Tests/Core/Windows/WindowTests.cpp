/*
 * Checks the life of window objects, modal loops, the way the focus moves, and the native surface
 * of a window. Windows are made with new and never deleted by the tests: the object goes when its
 * creation is refused or its window is destroyed, so a pointer must not be used after that.
 * Changes that arrive as messages are awaited with PumpUntil, while ShowModal runs its own loop
 * and returns when the dialog has closed.
 */
#include "Core/Windows/Window.h"

#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/SubClassWindow.h"
#include "Support/Desktop.h"

namespace {

using namespace Core::Windows;

class WindowTests : public DesktopTest {};

// Counts its objects, so that a test sees when one is deleted.
struct CountedWindow : Window {
    // Adds one to the caller's counter and binds the member to that same counter, which therefore
    // has to outlive the window.
    explicit CountedWindow(int& alive) : alive(++alive) {}
    ~CountedWindow() override { --alive; }
    int& alive;
};

struct RefusingWindow : CountedWindow {
    using CountedWindow::CountedWindow;
    bool OnCreate(Message&) override { return false; }
};

TEST_F(WindowTests, DeletesTheObjectOfARefusedWindow) {
    int alive = 0;
    EXPECT_FALSE((new RefusingWindow(alive))->Create({}, U"", 0));
    EXPECT_EQ(alive, 0);
}

struct AskingDialog : CountedWindow {
    using CountedWindow::CountedWindow;
    // Escape arrives as command 2, the same as a Cancel button.
    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t command) override {
        pressed = command;
        EndModal();
    }
    // Static, because the object is already deleted when the test reads it.
    static inline uint16_t pressed = 0;
};

TEST_F(WindowTests, RunsAModalWindowUntilEscape) {
    int alive = 0;
    int frames = 0;
    // The key comes from the idle handler, as the test itself is held in ShowModal. Comparing with
    // exactly 10 sends it once, and shows that the modal loop runs frames.
    process.SetIdleHandler([&] {
        if (++frames == 10)
            Do("key Escape");
    });
    int finished = FinishedModalLoops;
    EXPECT_TRUE((new AskingDialog(alive))->ShowModal({}, U"Question", 0, 300, 200));
    EXPECT_EQ(AskingDialog::pressed, 2);
    EXPECT_EQ(alive, 0);
    EXPECT_EQ(ModalLoopDepth, 0);
    EXPECT_EQ(FinishedModalLoops, finished + 1);
}

TEST_F(WindowTests, TellsAPopupThatTheUserHasGoneElsewhere) {
    struct Popup : Window {
        void OnFocusChanged(Message&) override {
            if (!HasFocus())
                DestroyHandle();
        }
    };
    auto* main = new Window;
    ASSERT_TRUE(main->Create({}, U"Stage", 0, 100, 100, 400, 300));
    main->SetVisible(true);
    ASSERT_TRUE(PumpUntil([&] { return main->HasFocus(); }));
    auto* popup = new Popup;
    ASSERT_TRUE(popup->Create(*main, U"", WindowFlags::Borderless | WindowFlags::TopMost, 300, 200,
                              100, 50));
    // Copied while the popup lives: once it has lost the focus, its object is gone and only the
    // handle can still be asked about.
    WindowHandle handle = *popup;
    popup->SetVisible(true);
    popup->SetFocus();
    ASSERT_TRUE(PumpUntil([&] { return popup->HasFocus(); }));
    // The point lies in the main window, which covers 100 to 500 by 100 to 400, and outside the
    // popup.
    Do("mousemove 150 350 click 1");
    EXPECT_TRUE(PumpUntil([&] { return !Native::Exists(handle.Handle) && main->HasFocus(); }));
    main->DestroyHandle();
}

TEST_F(WindowTests, PassesTheFocusOnFromWhatCannotUseIt) {
    auto* main = new Window;
    ASSERT_TRUE(main->Create({}, U"Stage", 0, 100, 100, 400, 300));
    auto* pane = new Window;
    ASSERT_TRUE(pane->Create(*main, U"", WindowFlags::Child, 10, 10, 200, 100));
    main->SetVisible(true);
    // Here the field goes while another window has the focus. When that window closes too, the
    // focus must return to the pane and not to the field that is gone.
    const auto behindAnotherWindow = [&](WindowHandle field) {
        auto* tool = new Window;
        ASSERT_TRUE(tool->Create(*main, U"Tool", 0, 600, 100, 200, 200));
        tool->SetVisible(true);
        EXPECT_TRUE(PumpUntil([&] { return tool->HasFocus(); }));
        field.DestroyHandle();
        tool->DestroyHandle();
    };
    for (const std::function<void(WindowHandle)>& change :
         std::initializer_list<std::function<void(WindowHandle)>>{
             [](WindowHandle field) { field.SetVisible(false); },
             [](WindowHandle field) { field.SetEnabled(false); },
             [](WindowHandle field) { field.DestroyHandle(); }, behindAnotherWindow}) {
        // Each change hides, disables or destroys the field, so each round needs a new one.
        auto* field = new SubClassWindow;
        ASSERT_TRUE(field->Create(*pane, {.kind = Native::ControlKind::Edit}));
        field->SetFocus();
        ASSERT_TRUE(PumpUntil([&] { return field->Handle == Native::GetFocus(); }));
        change(*field);
        ASSERT_TRUE(PumpUntil([&] { return main->HasFocus(); }));
        // The focus must reach the direct parent of the field and not just some place in the main
        // window.
        EXPECT_EQ(Native::GetFocus(), pane->Handle);
    }
    main->DestroyHandle();
}

TEST_F(WindowTests, HandsItsSurfaceToAGraphicsDevice) {
    struct Picture : Window {
        void OnPaint(Message&, DrawingContext&) override { ++asked; }
        int asked = 0;
    };
    auto* main = new Window;
    ASSERT_TRUE(main->Create({}, U"Stage", 0, 100, 100, 400, 300));
    auto* picture = new Picture;
    ASSERT_TRUE(picture->Create(*main, U"", WindowFlags::Child | WindowFlags::Borderless, 10, 10,
                                200, 100));
    uint64_t surface = Native::GetNativeSurface(picture->Handle);
    EXPECT_NE(surface, 0);
    main->SetVisible(true);
    EXPECT_TRUE(PumpUntil([&] { return picture->asked > 0; }));
    main->SetFullScreen(true);
    EXPECT_TRUE(PumpUntil([&] { return main->GetClientSize() == Size{1920, 1200}; }));
    // A graphics device goes on drawing to the surface it was given, so full screen must not
    // replace it.
    EXPECT_EQ(Native::GetNativeSurface(picture->Handle), surface);
    main->DestroyHandle();
}
}  // namespace
