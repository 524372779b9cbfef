/*
 * Checks what combo boxes, sliders and row views report to their parent when a user works them.
 * The parent turns incoming notices into words in one string; a test sends input, waits for an
 * expected word and compares the whole string, so that surplus or misplaced notices show up too.
 * Changes made by the program itself are expected to add nothing to it.
 */
#include <algorithm>
#include <string>

#include "Core/Windows/Window.h"
#include "Platform/Windowing/Controls.h"
#include "Support/Desktop.h"

namespace {

using namespace Core::Windows;
using Native::ControlKind;
using Native::MessageType;

// Writes down what its control tells.
struct Parent : Window {
    // Row and column are written only if they are not negative: a double click on row 2, column 1
    // reads "double2/1", and a click on the first header "header/0". The message goes on to the
    // base class in any case.
    int64_t DefaultProc(const Native::Message& message) override {
        // Indexed by the number of the notice, so the order must match that enumeration.
        static constexpr const char* notices[] = {"selection", "opened", "closed",
                                                  "row+",      "row-",   "double",
                                                  "dragged",   "header", "divider"};
        if (message.type == MessageType::Notice) {
            told += std::string(notices[int(message.notice)]);
            if (message.row >= 0)
                told += std::to_string(message.row);
            if (message.column >= 0)
                told += "/" + std::to_string(message.column);
            told += " ";
        } else if (message.type == MessageType::Scroll) {
            told += "scroll" + std::to_string(message.value) + " ";
        } else if (message.type == MessageType::DrawRow) {
            message.painter->Fill(message.area, message.selected ? 0x3060C0 : 0xFFFFFF);
        }
        return Window::DefaultProc(message);
    }
    std::string told;
};

class NativeControlTests : public DesktopTest {
protected:
    void SetUp() override {
        ASSERT_TRUE(parent->Create({}, U"Stage", WindowFlags::NoDpiScaling, 200, 200, 420, 340));
        parent->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return parent->HasFocus(); }));
    }
    void TearDown() override { parent->DestroyHandle(); }

    // Gives the new control the focus, so that keys sent next go to it.
    WindowHandle Make(Native::ControlOptions options, int width, int height) {
        WindowHandle control = Native::CreateControl(options, parent->Handle, nullptr);
        control.Move(10, 10, width, height);
        control.SetFocus();
        return control;
    }
    // Forgets what was told before, sends the input and returns all that has come by the time the
    // word appears. An empty word is found at once, so the call then doesn't wait.
    std::string After(const std::string& actions, const std::string& word) {
        parent->told.clear();
        Do(actions);
        EXPECT_TRUE(PumpUntil([&] { return parent->told.find(word) != std::string::npos; }))
            << actions << ": " << parent->told;
        return parent->told;
    }
    // Ends in a space so that further commands can be appended to the same line.
    std::string To(WindowHandle control, int x, int y) {
        Point at = control.ToScreen({x, y});
        return "mousemove " + std::to_string(at.x) + " " + std::to_string(at.y) + " ";
    }

    Parent* parent = new Parent;
};

TEST_F(NativeControlTests, ComboBoxTellsAChoiceWhenTheListHasClosed) {
    WindowHandle box = Make({.kind = ControlKind::ComboBox}, 200, 25);
    for (const char32_t* item : {U"Art-Net", U"sACN", U"CITP"})
        Native::InsertItem(box.Handle, -1, item);
    EXPECT_EQ(Native::GetSelectedItem(box.Handle), -1);
    Native::SelectItem(box.Handle, 0);
    EXPECT_EQ(parent->told, "");

    EXPECT_EQ(After("key Down", "selection"), "selection ");
    EXPECT_EQ(After("key space", "opened"), "opened ");
    EXPECT_EQ(Native::GetFocus(), box.Handle);
    // No selection notice comes before the closing one, yet the new item can already be read at
    // that point.
    EXPECT_EQ(After("key Down Return", "closed"), "closed ");
    EXPECT_EQ(Native::GetSelectedItem(box.Handle), 2);
    EXPECT_EQ(After(To(box, 10, 10) + "click 1", "opened"), "opened ");
    EXPECT_EQ(After("key Escape", "closed"), "closed ");
    EXPECT_EQ(Native::GetSelectedItem(box.Handle), 2);

    // Scrolling past does not change it.
    parent->SetFocus();
    // Button 4 is the mouse wheel. The pointer still rests on the box from the click above, but
    // the focus is now with the parent.
    Do("click 4");
    Settle();
    EXPECT_EQ(Native::GetSelectedItem(box.Handle), 2);
}

TEST_F(NativeControlTests, SliderTellsOnlyWhatTheUserDoes) {
    WindowHandle slider = Make({.kind = ControlKind::Slider}, 200, 25);
    int32_t travel = Native::GetSliderTravel(slider.Handle);
    EXPECT_GT(travel, 150);
    // With as many positions as the thumb has pixels to travel, one pixel is one step. At a travel
    // of 180 the key goes from 90 to 91, and dragging by 30 pixels ends at 121, which is travel /
    // 2 + 31.
    Native::SetSliderRange(slider.Handle, travel);
    Native::SetSliderPosition(slider.Handle, travel / 2);
    EXPECT_EQ(parent->told, "");
    EXPECT_EQ(After("key Right", "scroll"), "scroll" + std::to_string(travel / 2 + 1) + " ");
    // The thumb follows the mouse pixel by pixel.
    std::string told =
        After(To(slider, 100, 12) + "mousedown 1 " + To(slider, 130, 12) + "mouseup 1",
              "scroll" + std::to_string(travel / 2 + 31));
}

TEST_F(NativeControlTests, RowViewHoldsAnEditorOverACell) {
    WindowHandle view = Make({.kind = ControlKind::RowView}, 300, 200);
    Native::SetColumnCount(view.Handle, 2);
    Native::SetRowHeight(view.Handle, 20);
    for (int row = 0; row < 30; ++row)
        Native::AddRow(view.Handle, parent);
    Native::Rect cell = Native::GetCellArea(view.Handle, {1, 1});
    // The editor is a child of the view, not of the parent, and sits exactly over the cell.
    WindowHandle editor =
        Native::CreateControl({.kind = ControlKind::Edit, .text = U"1"}, view.Handle, nullptr);
    editor.Move(cell.x, cell.y, cell.width, cell.height);
    editor.SetFocus();
    After(To(editor, 5, 5) + "click 1 key End 2 shift+Home", "");
    EXPECT_TRUE(PumpUntil([&] { return editor.GetText() == U"12"; }));
    EXPECT_EQ(Native::GetSelectedRowCount(view.Handle), 0);  // keys and clicks stay in the editor

    Native::DestroyWindow(editor.Handle);
    // The view gets the focus back when its editor is destroyed, so the next key works on rows
    // again.
    EXPECT_EQ(Native::GetFocus(), view.Handle);
    EXPECT_EQ(After("key Down", "row+"), "row+1 ");
}

TEST_F(NativeControlTests, RowViewSelectsSortsAndDrags) {
    WindowHandle view = Make({.kind = ControlKind::RowView, .sunken = true}, 300, 200);
    Native::SetColumnCount(view.Handle, 2);
    Native::SetColumnWidth(view.Handle, 0, 100);
    Native::SetColumnWidth(view.Handle, 1, 150);
    Native::SetRowHeight(view.Handle, 20);
    // The rows hold pointers to these numbers, which the comparison for sorting reads back.
    static int items[] = {3, 1, 2, 5, 4};
    for (int& item : items)
        Native::AddRow(view.Handle, &item);

    // Rows are 20 high and y counts from the first row, below the header: 30 is in row 1, 50 in
    // row 2 and 70 in row 3.
    std::string told = After(To(view, 50, 30) + "click 1", "row");
    EXPECT_EQ(told, "row+1 ");
    EXPECT_EQ(After(To(view, 50, 70) + "keydown shift click 1 keyup shift", "row+3"),
              "row+2 row+3 ");
    EXPECT_EQ(Native::GetSelectedRowCount(view.Handle), 3);
    // The first of the two clicks reduces the selection 1 to 3 to row 2, hence the two rows
    // dropped before the double click.
    EXPECT_EQ(After(To(view, 150, 50) + "click --repeat 2 --delay 20 1", "double"),
              "row-1 row-3 double2/1 ");

    Native::SortRows(view.Handle, [](void* a, void* b) { return *(int*)a < *(int*)b; });
    // The focus follows the item and not the position: the number 2 moves from row 2 to row 1.
    EXPECT_EQ(Native::GetFocusedRow(view.Handle), 1);
    // The first movement tells a drag from a click.
    After(To(view, 50, 50) + "mousedown 1 " + To(view, 52, 52), "row-");
    // The notice names row 2, where the button went down, although the pointer is at y = 80 by
    // now.
    EXPECT_EQ(After(To(view, 80, 80), "dragged"), "dragged2/0 ");
    Do("mouseup 1");
    EXPECT_EQ(After(To(view, 50, -5) + "click 1", "header"), "header/0 ");
    // The first column is 100 wide, so x = 99 hits its border and not the header's face.
    EXPECT_EQ(After(To(view, 99, -5) + "click --repeat 2 --delay 20 1", "divider"), "divider/0 ");
}

}  // namespace
