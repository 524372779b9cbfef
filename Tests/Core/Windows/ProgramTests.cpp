/*
 * Drives a main window with a menu bar, a modal dialog that asks a question, and a drag between
 * two child windows, and checks that frames go on behind them. One thread plays the user and sends
 * keys and mouse actions, while the thread of the test pumps messages and so runs the windows'
 * methods. The two meet in an atomic frame counter, which the idle handler raises and the user
 * waits on. The actions build on each other: the menu opens the dialog, the dialog opens the
 * question, and the drag needs both closed again.
 */
#include <string>
#include <thread>

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/Controls/Static.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "Core/Windows/Menu.h"
#include "Core/Windows/ModalLoop.h"
#include "Core/Windows/TableLayout.h"
#include "Support/Desktop.h"

// A small program that uses the windows as the real one does. To look at it:
//     LUMIVEX_PHOTOS=/tmp Tools/with-display --dpi 144 .../CoreWindowsTests --gtest_filter=Program*
namespace {

using namespace Core;
using namespace Core::Windows;
using Types::String;

struct RenameDialog : Window {
    bool OnCreate(Message&) override {
        using namespace Controls;
        TableLayout* table = layout.AddTableLayout(2, 3);
        const char32_t* texts[][2] = {{U"Name:", U"Stage left"}, {U"Note:", U""}, {U"Owner:", U""}};
        for (uint32_t row = 0; row < 3; ++row) {
            Static* label = Static::Create(*this, String::FromUtf32(texts[row][0]));
            EditBox* field = EditBox::Create(*this, nullptr, EditBox::SunkenEdge);
            field->SetText(String::FromUtf32(texts[row][1]));
            table->SetWindow(*label, label->GetPreferredSize(), {}, 0, row,
                             LayoutWindowItem::NotTaller);
            table->SetWindow(*field, {240, 23}, {1, 0}, 1, row);
            if (row == 0)
                name = field;
        }
        // Takes the spare height, so that the buttons stay at the bottom. The space in the row of
        // buttons does the same with the width and pushes them to the right.
        layout.AddSpace({0, 0}, {0, 1});
        BoxLayout* buttons = layout.AddBoxLayout(BoxLayout::Horizontal);
        buttons->Stretch = {1, 0};
        buttons->AddSpace({0, 0}, {1, 0});
        buttons->AddButtonPair(*PushButton::Create(*this, U"OK", 1),
                               *PushButton::Create(*this, U"Cancel", 2));
        SetContentSizeCallback([this] { return layout.GetMinimumSize(*this); });
        return true;
    }
    void OnModalShow(Message&) override { name->SetFocus(); }
    void OnSize(Message&, uint16_t width, uint16_t height) override {
        layout.Arrange(*this, 0, 0, width, height);
    }
    // Cancel is command 2 and never reaches the question, since the comparison with 1 fails first.
    // After OK, an answer other than Yes returns early and leaves the dialog open.
    void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t command) override {
        if (command == 1 && ShowMessageBox(U"Another universe is called \"Stage left\". Use the "
                                           U"name twice?",
                                           U"Question", MessageBox::Yes | MessageBox::No,
                                           MessageBox::Question, MessageBox::No) != MessageBox::Yes)
            return;
        EndModal();
    }

    BoxLayout layout{BoxLayout::Vertical};
    Controls::EditBox* name = nullptr;
};

// Each half of the main window can be dragged to the other.
struct Half : Window {
    explicit Half(uint32_t colour) : colour(colour) {}
    void OnPaint(Message&, DrawingContext& context) override {
        Size size = GetClientSize();
        context.FillFramedRect({10, 10, size.width - 11, size.height - 11, true}, colour, 0x606060);
        context.DrawText(U"Drag me to the other side", {20, 20, size.width - 21, size.height - 21},
                         DrawingContext::Centre, DrawingContext::Block);
    }
    void OnMouse(Message&, MouseEvent event, Point, std::pair<float, float>, uint32_t) override {
        if (event == MouseEvent::LeftDown)
            DragAndDrop::Begin(*this, std::make_shared<DragAndDrop>(1));
    }
    // The half in which the drag began refuses it, so a release there leaves dropped as it was.
    int32_t QueryDrop(DragAndDrop& drag, Point, uint32_t) override {
        return drag.Source == *this ? NotHere : CanDropA;
    }
    void Drop(DragAndDrop&, Point, uint32_t) override {
        dropped = true;
        Invalidate();
    }
    uint32_t colour;
    bool dropped = false;
};

struct MainWindow : Window {
    bool OnCreate(Message&) override {
        left->Create(*this, U"", WindowFlags::Child | WindowFlags::Borderless);
        right->Create(*this, U"", WindowFlags::Child | WindowFlags::Borderless);
        return true;
    }
    // The right half takes the odd pixel: a width of 701 gives 350 and 351, with no gap at the
    // edge.
    void OnSize(Message&, uint16_t width, uint16_t height) override {
        left->Move(0, 0, width / 2, height);
        right->Move(width / 2, 0, width - width / 2, height);
    }
    // The action is created disabled and becomes usable here. The pointer is not checked, so it
    // must be set before the window is created.
    void UpdateUserActionStates(Message& message, Window& menuWindow) override {
        Window::UpdateUserActionStates(message, menuWindow);
        rename->SetEnabled(true);
    }
    bool HandleUserAction(UserAction& action) override {
        if (&action != rename)
            return false;
        // Counted before ShowModal, which returns only when the dialog has closed.
        ++renames;
        (new RenameDialog)
            ->ShowModal(*this, U"Rename universe", WindowFlags::CentreOnParent, 300, 100);
        return true;
    }
    Half* left = new Half(0xD8E6F8);
    Half* right = new Half(0xF8E6D8);
    UserAction* rename = nullptr;
    int renames = 0;
};

class ProgramTests : public DesktopTest {};

TEST_F(ProgramTests, RunsFramesBehindMenusDialogsAndDrags) {
    UserAction rename(U"Rename...", false, {KeyBinding::SpecialKey, SpecialKeys::F1 + 1});
    UserAction remove(U"Remove", false);
    Menu bar(false);
    Menu* edit = bar.AppendSubMenu(U"Edit");
    edit->AppendAction(rename);
    edit->AppendSeparator();
    edit->AppendAction(remove);
    auto* main = new MainWindow;
    main->rename = &rename;
    ASSERT_TRUE(main->Create({}, U"Lumivex", WindowFlags::StatusBar, -1, -1, 700, 450));
    main->SetMenuBar(&bar);
    main->StatusBar.SetText(U"2 universes");
    main->SetVisible(true);

    // Read before the first action, so that the check at the end holds whatever the counter stood
    // at.
    int loops = FinishedModalLoops;
    std::atomic<int> frames = 0;
    process.SetIdleHandler([&] { ++frames; });
    ASSERT_TRUE(PumpUntil([&] { return main->HasFocus() && rename.Enabled; }));

    // The user works while this thread runs the program, and waits for frames between the actions.
    auto wait = [&] {
        // Called at frame 57, this waits for frame 77. A loop that did not run the idle handler
        // would hold the user here for good, so getting past each wait is itself part of the test.
        int until = frames + 20;
        while (frames < until)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    // Called before the user thread starts, so that thread handles finished text and asks no
    // window for its position.
    auto at = [](Window* window, int x, int y) {
        Point point = window->ToScreen({x, y});
        return "mousemove " + std::to_string(point.x) + " " + std::to_string(point.y) + " ";
    };
    // A y of -10 lies above the client area, on the menu bar.
    std::string menu = at(main, 20, -10);
    std::string from = at(main->left, 100, 100);
    std::string to = at(main->right, 100, 100);
    std::thread user([&] {
        Do(menu + "click 1");
        wait();
        Photograph("menu");
        Do("key Down Return");
        wait();
        Photograph("dialog");
        // Return presses OK. The search then waits until the question is visible, because a Return
        // sent sooner would go to the dialog again.
        Do("key Return search --sync --onlyvisible --name Question >/dev/null");
        Photograph("question");
        // Return takes the default answer, which is No, so the dialog is still there for Escape to
        // close.
        Do("key Return");
        wait();
        Do("key Escape");
        wait();
        // Press, move and release are sent apart, so that frames must also go on while the drag is
        // under way.
        Do(from + "mousedown 1");
        wait();
        Do(to);
        wait();
        Photograph("drag");
        Do("mouseup 1");
    });
    // A failure here must not leave the test, since destroying a thread that has not been joined
    // ends the whole program.
    EXPECT_TRUE(PumpUntil([&] { return main->right->dropped; }));
    user.join();
    EXPECT_EQ(main->renames, 1);
    EXPECT_EQ(FinishedModalLoops, loops + 2);
    // The actions and the menu bar are locals of the test, so the window has to go before they do.
    main->DestroyHandle();
}

}  // namespace
