/*
 * Drives combo boxes, sliders, scroll windows and buttons with key and mouse input and checks what
 * they report. The fixture is itself the handler and the scrolled content, so callbacks write into
 * its fields, while command ids land in the frame. Input takes effect later, through the message
 * loop, so a test sends it with Do and then waits with PumpUntil for the field to change.
 */
#include <memory>
#include <string>

#include "Core/Windows/Controls/CheckBox.h"
#include "Core/Windows/Controls/ComboBox.h"
#include "Core/Windows/Controls/ImageButton.h"
#include "Core/Windows/Controls/ScrollWindow.h"
#include "Core/Windows/Controls/Slider.h"
#include "Support/Desktop.h"

namespace {

using namespace Core::Windows;
using namespace Core::Windows::Controls;

class ChoiceControlTests : public DesktopTest,
                           protected ComboBoxHandler,
                           protected SliderHandler,
                           protected ScrollWindow::Content {
protected:
    struct Frame : Window {
        void WindowCommand(Message&, WindowHandle, uint16_t, uint16_t command) override {
            lastCommand = command;
        }
        int lastCommand = 0;
    };

    void SetUp() override {
        ASSERT_TRUE(frame->Create({}, U"Settings", 0, 100, 100, 420, 300));
        frame->SetVisible(true);
        ASSERT_TRUE(PumpUntil([&] { return frame->HasFocus(); }));
    }
    void TearDown() override { frame->DestroyHandle(); }

    void SelectionChanged(ComboBox&) override { told += "selection "; }
    void DropDownClosed(ComboBox&, bool chosen) override { told += chosen ? "chosen " : "closed "; }
    void ValueChanged(Slider& slider) override { value = slider.GetValue(); }
    void SetViewRect(const Rect& visible) override { view = visible; }
    void SetScrollPosition(int32_t newPosition) override { position = newPosition; }

    Frame* frame = new Frame;
    std::string told;
    float value = -1;
    Rect view;
    int32_t position = -1;
};

// Numbers within the texts are sorted by value: "Universe 2" stands at index 1, where plain text
// order would have "Universe 10".
TEST_F(ChoiceControlTests, ComboBoxOrdersItemsAndTellsWhenItIsDone) {
    ComboBox* box = ComboBox::Create(*frame, this, true);
    box->Move(20, 20, 90, 25);
    for (const char32_t* text : {U"Universe 10", U"Universe 2", U"Universe 1 of the upper stage"})
        box->AddItem(std::make_unique<GenericComboBoxItem<int>>(
            Core::Types::String::FromUtf32(text), int(text[9])));
    box->SelectItem(1);
    EXPECT_EQ(box->GetSelectedItem()->Text, U"Universe 2");
    EXPECT_EQ(told, "");

    // Clears the record, sends the keys and waits until enough text has come, then compares the
    // whole, so a missing or different report fails.
    const auto after = [&](const char* keys, const std::string& expected) {
        told.clear();
        Do(std::string("key ") + keys);
        EXPECT_TRUE(PumpUntil([&] { return told.size() >= expected.size(); })) << keys << told;
        EXPECT_EQ(told, expected) << keys;
    };
    box->SetFocus();
    after("Down", "selection ");
    EXPECT_EQ(box->GetSelectedItem()->Index, 2);
    Do("key space");
    Settle();
    Photograph("combo-box");
    after("Escape", "selection closed ");
    after("space Return", "selection chosen ");
    // Up changes the item in the open list, yet just one selection is told, as when Return follows
    // at once.
    after("space Up Return", "selection chosen ");
    EXPECT_EQ(box->GetSelectedItem()->Index, 1);
}

TEST_F(ChoiceControlTests, SliderKeepsItsValueWhenResized) {
    Slider* slider = Slider::Create(*frame, *this);
    slider->SetValue(0.3f);
    // The value must survive widths where it falls between two pixels, so it cannot be derived
    // from the position of the thumb.
    for (int width : {200, 400, 57}) {
        slider->Move(20, 20, width, 30);
        EXPECT_EQ(slider->GetValue(), 0.3f) << width;
    }
    slider->Move(20, 20, 300, 30);
    slider->SetFocus();
    Do("key Right");
    ASSERT_TRUE(PumpUntil([&] { return value > 0.3f; }));
    EXPECT_LT(value, 0.31f);

    slider->Maximum = 4;
    // Four steps up to a Maximum of 4 put the stops 1 apart, so 2.8 snaps to 3 and the key goes on
    // to 4.
    slider->SetSteps(4);
    slider->SetValue(2.8f);
    EXPECT_EQ(slider->GetValue(), 3);
    Do("key Right");
    ASSERT_TRUE(PumpUntil([&] { return value == 4; }));
}

TEST_F(ChoiceControlTests, ScrollWindowStaysWithinItsContent) {
    ScrollWindow* scroll = ScrollWindow::Create(*frame, ScrollWindow::Vertical, true);
    scroll->Move(10, 10, 200, 150);
    scroll->SetContent(this);
    EXPECT_EQ(view.Bottom, 149);
    EXPECT_LT(view.Right, 199);  // beside the bar

    // The highest position is maximum - page + 1, as in 100 - 30 + 1 = 71, but not less than 0.
    // Without reset the old position is kept and limited: the 90 of the first case becomes 71 in
    // the second. In the last case maximum + 1 would overflow 32 bits, so the page has to be taken
    // off first.
    struct {
        int32_t maximum, page;
        bool reset;
        int32_t distance, expected;
    } const cases[] = {
        {1000, 10, true, 90, 90},
        {100, 30, false, 0, 71},
        {100, 30, false, -1000, 0},
        {100, 200, false, 50, 0},  // all of it is visible
        {INT32_MAX, 1, true, INT32_MAX, INT32_MAX},
    };
    for (const auto& test : cases) {
        scroll->SetRange(test.maximum, test.page, test.reset);
        scroll->ScrollBy(test.distance);
        EXPECT_EQ(position, test.expected) << test.maximum << " " << test.page;
    }
    scroll->SetRange(1000, 100, true);
    // x = 192 is on the bar of the 200 wide window and y = 100 below its thumb, so the click moves
    // by one page of 100.
    const Point below = scroll->ToScreen({192, 100});
    Do("mousemove " + std::to_string(below.x) + " " + std::to_string(below.y) + " click 1");
    EXPECT_TRUE(PumpUntil([&] { return position == 100; }));
}

TEST_F(ChoiceControlTests, ButtonsShowPicturesAndMarksAndTellTheirClicks) {
    Core::Types::Ref<Core::Imaging::Image> image = Core::Imaging::Image::Create({}, 16, 16);
    ImageButton* button = ImageButton::Create(*frame, {}, image, 101);
    const Size size = button->GetPreferredSize();
    EXPECT_GE(size.width, 16);
    EXPECT_LT(size.width, 40);
    button->Move(20, 20, 40, 40);
    button->SetFocus();
    Do("key space");
    EXPECT_TRUE(PumpUntil([&] { return frame->lastCommand == 101; }));

    CheckBox* box = CheckBox::Create(*frame, U"Snap & \"hold\"", 102);
    const Size wanted = box->GetPreferredSize();
    // Preferred sizes are in units of 96 dpi and have to be scaled for Move: at 144 dpi a width of
    // 100 becomes 150.
    const int32_t dpi = int32_t(frame->GetDpi());
    box->Move(20, 80, wanted.width * dpi / 96, wanted.height * dpi / 96);
    box->SetFocus();
    Do("key space");
    EXPECT_TRUE(PumpUntil([&] { return frame->lastCommand == 102; }));
    EXPECT_TRUE(box->IsChecked());
    Photograph("buttons");
}

}  // namespace
