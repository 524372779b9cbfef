/*
 * Drags from one child window to others with a simulated mouse and checks who is told what, and in
 * which order. The windows and the drop handler append to one shared string, so a single
 * comparison covers the order between them. Each test presses the button over a, which begins the
 * drag, and then moves on and compares what was told after each action.
 */
#include "Core/Windows/DragAndDrop.h"

#include <string>

#include "Core/Windows/Window.h"
#include "Support/Desktop.h"

namespace {

using namespace Core::Windows;

std::string told;

struct Place : Window {
    explicit Place(char name) : name(name) {}
    // Only a place that has something to drag begins a drag, which in these tests is a alone.
    void OnMouse(Message&, MouseEvent event, Point, std::pair<float, float>, uint32_t) override {
        if (event == MouseEvent::LeftDown && dragged)
            begun = DragAndDrop::Begin(*this, dragged);
    }
    // Notes the question and gives the answer the test has set. The kind must be the one the drag
    // was made with in SetUp.
    int32_t QueryDrop(DragAndDrop& drag, Point, uint32_t modifiers) override {
        EXPECT_EQ(drag.Kind, 0x53656C73);
        Tell("query");
        if (modifiers & CtrlKey)
            told += "+ctrl";
        return answer;
    }
    void Drop(DragAndDrop&, Point point, uint32_t) override {
        Tell("drop");
        told += "@" + std::to_string(point.x) + "," + std::to_string(point.y);
    }
    void DragLeave() override { Tell("leave"); }
    void Tell(const char* what) { told += std::string(" ") + name + "-" + what; }

    char name;
    int32_t answer = NoTarget;
    std::shared_ptr<DragAndDrop> dragged;
    bool begun = false;
};

struct Handler : DragAndDrop::DropHandler {
    void OnDropped(DragAndDrop&) override { told += " dropped"; }
    void OnDragFinished(DragAndDrop&) override { told += " finished"; }
};

class DragAndDropTests : public DesktopTest {
protected:
    // Three places side by side in one window: a is dragged from, b and c are dropped on.
    void SetUp() override {
        // The string is global and outlives a test, so it starts empty here.
        told.clear();
        ASSERT_TRUE(main->Create({}, U"Stage", WindowFlags::NoDpiScaling, 200, 200, 320, 200));
        int x = 0;
        for (Place* place : {a, b, c}) {
            // Each place is 100 wide, so x = 50, 150 and 250 in the main window are the middles of
            // a, b and c.
            ASSERT_TRUE(place->Create(*main, U"", WindowFlags::Child | WindowFlags::Borderless, x,
                                      0, 100, 100));
            x += 100;
        }
        main->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return main->HasFocus(); }));
        a->dragged = std::make_shared<DragAndDrop>(0x53656C73);
        a->dragged->Handler = &handler;
    }
    void TearDown() override { main->DestroyHandle(); }

    // What the windows are told until a word has come.
    std::string After(const std::string& actions, const std::string& word) {
        told.clear();
        Do(actions);
        EXPECT_TRUE(PumpUntil([&] { return told.find(word) != std::string::npos; })) << told;
        return told;
    }
    // Ends with a space so that further actions can be appended.
    std::string To(int x) {
        Point at = main->ToScreen({x, 50});
        return "mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " ";
    }
    void Press() {
        Do(To(50) + "mousedown 1");
        ASSERT_TRUE(PumpUntil([&] { return a->begun; }));
        // The cursor is still over a, which answers NoTarget.
        EXPECT_EQ(GetCursor(), Cursor::NoDrop);
    }

    Window* main = new Window;
    Place* a = new Place('a');
    Place* b = new Place('b');
    Place* c = new Place('c');
    Handler handler;
};

TEST_F(DragAndDropTests, DropsOnTheWindowThatAgrees) {
    b->answer = CanDropA;
    c->answer = CanDropHereB;
    Press();
    EXPECT_FALSE(DragAndDrop::Begin(*a, a->dragged));  // one at a time
    EXPECT_EQ(After(To(150), "b-query"), " a-leave b-query");
    EXPECT_EQ(GetCursor(), Cursor::DropA);
    // b has answered for its whole area, c wants to be asked at each place and for each key.
    EXPECT_EQ(After(To(160) + To(250), "c-query"), " b-leave c-query");
    EXPECT_EQ(After(To(255), "c-query"), " c-query");
    EXPECT_EQ(After("keydown ctrl", "ctrl"), " c-query+ctrl");
    EXPECT_EQ(After("keyup ctrl", "query"), " c-query");
    EXPECT_EQ(GetCursor(), Cursor::DropB);
    // The drop point is in the client coordinates of c, which begins at 200: 255 - 200 = 55. The
    // handler hears of the drop before c is told that the drag has left.
    EXPECT_EQ(After("mouseup 1", "c-leave"), " c-drop@55,50 dropped finished c-leave");
    EXPECT_EQ(GetCursor(), Cursor::Arrow);
    EXPECT_FALSE(a->ActiveDrag);
}

TEST_F(DragAndDropTests, EndsWithoutADropElsewhere) {
    b->answer = CanDropA;
    Press();
    After(To(150), "b-query");
    // These are screen coordinates, far outside the main window, so b is left and no other place
    // is asked.
    EXPECT_EQ(After("mousemove 1500 1000", "leave"), " b-leave");  // the desktop
    EXPECT_EQ(GetCursor(), Cursor::NoDrop);
    EXPECT_EQ(After("mouseup 1", "finished"), " finished");
}

TEST_F(DragAndDropTests, EndsWithItsSource) {
    b->answer = CanDropA;
    Press();
    After(To(150), "b-query");
    told.clear();
    a->DestroyHandle();
    // Compared without pumping messages, so the drag must have ended before DestroyHandle
    // returned.
    EXPECT_EQ(told, " finished b-leave");
    EXPECT_EQ(GetCursor(), Cursor::Arrow);
    // Releases the button, which would otherwise stay pressed for the next test.
    Do("mouseup 1");
}

}  // namespace
