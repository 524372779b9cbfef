/*
 * Drives the widgets with mouse, key and focus events and checks their values, their calls to the
 * handler, and the pictures they draw. Owner plays the handler for the buttons, sliders and edit
 * boxes: it logs what it is told and can run a reaction, which the tests use to release a widget
 * in the middle of its own callback. Type() and CountInk() turn strings into key strokes and
 * pictures into pixel counts. Coordinates are pixels within the root window, so the expected
 * numbers follow from where a test places its widgets.
 */
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Support/Widgets/GxUiButton.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiLinkButton.h"
#include "UI/Support/Widgets/GxUiScrollView.h"
#include "UI/Support/Widgets/GxUiSlider.h"
#include "WidgetTest.h"

namespace UI::Support {
namespace {

using testing::ElementsAre;
namespace Keys = Core::Windows::SpecialKeys;

struct Owner final : GxUiButtonHandler,
                     GxUiLinkButtonHandler,
                     GxUiSliderHandler,
                     GxUiEditBoxHandler {
    // The entry is logged before the reaction runs, as the reaction may release the widget that is
    // making this call.
    void Note(const char* what) {
        log.push_back(what);
        if (reaction)
            reaction();
    }
    void HandleButtonClicked(GxUiButton&) override { Note("click"); }
    void HandleLinkButtonClicked(GxUiLinkButton&) override { Note("link"); }
    void HandleSliderValueChanged(GxUiSlider&, float, bool isStart) override {
        Note(isStart ? "start" : "value");
    }
    bool HandleSliderSplit(GxUiSlider&, SliderRange, bool, bool) override {
        Note("split");
        return acceptsSplit;
    }
    bool IsEditBoxTextValid(GxUiEditBox& box) override {
        // The answer is taken first, because the box may be gone once the reaction has run.
        const bool isValid = !box.GetText().IsEmpty();
        if (reaction)
            reaction();
        return isValid;
    }
    void HandleEditBoxCommit(GxUiEditBox&) override { Note("commit"); }
    void HandleEditBoxCancel(GxUiEditBox&) override { Note("cancel"); }
    void HandleEditBoxFocusLost(GxUiEditBox&) override { Note("lost"); }

    std::vector<std::string> log;
    std::function<void()> reaction;
    bool acceptsSplit = false;
};

class ControlTest : public WidgetTest {
protected:
    // Its track is 100 pixels wide.
    Ref<GxUiSlider> PlaceSlider() { return Place<GxUiSlider>({}, {104, 17}, owner); }

    // '<' and '>' are the arrows, '[' and ']' Home and End, '-' and '+' Backspace and Delete, '!'
    // Enter and '~' Escape; '^' holds Shift from there on and '_' releases it.
    void Type(std::u16string_view keys) {
        // The two lists run in parallel: a sign's position in the first picks its key code in the
        // second, so they have to be extended together.
        constexpr std::u16string_view signs = u"<>[]-+!~";
        constexpr uint32_t codes[] = {Keys::Left,      Keys::Right,  Keys::Home,  Keys::End,
                                      Keys::Backspace, Keys::Delete, Keys::Enter, Keys::Escape};
        uint32_t modifiers = 0;
        for (const char16_t key : keys) {
            if (const size_t index = signs.find(key); index != signs.npos) {
                space->DispatchKey(codes[index], true, modifiers);
                space->DispatchKey(codes[index], false, modifiers);
            } else if (key == u'^' || key == u'_') {
                modifiers = key == u'^' ? uint32_t(ShiftKey) : 0;
            } else {
                space->DispatchChar(key);
            }
        }
    }

    static int CountInk(const Gx::Picture& picture, const Rect& area) {
        int count = 0;
        // Right and Bottom are counted in. Only the first channel is looked at, so the count means
        // something only over a background darker than 0.05.
        for (int y = area.Top; y <= area.Bottom; ++y) {
            for (int x = area.Left; x <= area.Right; ++x)
                count += picture.At(x, y)[0] > 0.05f;
        }
        return count;
    }

    Owner owner;
};

TEST_F(ControlTest, ButtonsClickWhenPressedAndReleasedInside) {
    const auto button = Place<GxUiButton>({}, {20, 20}, Size{20, 20}, nullptr, owner);
    auto link = Place<GxUiLinkButton>({0, 30}, {80, 16}, U"Link", owner);
    // None of these three is a click: released outside, pressed outside, and interrupted by the
    // loss of focus.
    Drag({5, 5}, {25, 5});
    Drag({25, 5}, {5, 5});
    Send(LeftDown, {5, 5});
    space->HandleHostFocusLost();
    EXPECT_THAT(owner.log, ElementsAre());

    Click({5, 5});
    // The second press of a double click arrives as an event of its own and has to count as a
    // press, hence the second "click" in the log.
    Send(LeftDoubleClick, {5, 5});
    Send(LeftUp, {5, 5});
    button->enabled = false;
    Click({5, 5});
    owner.reaction = [&] { link = nullptr; };
    Click({75, 35});
    EXPECT_THAT(owner.log, ElementsAre("click", "click", "link"));
}

TEST_F(ControlTest, SlidersFollowAtHalfSpeedAndGiveTheCursorBackOnTheKnob) {
    const auto slider = PlaceSlider();
    // The track starts at x = 2, so 52 is the knob of a slider at 0.5. At half speed 10 of 100
    // pixels add 0.05.
    Drag({52, 8}, {62, 8});
    EXPECT_FLOAT_EQ(*slider->value, 0.55f);
    EXPECT_THAT(owner.log, ElementsAre("start", "value"));

    // From 0, 100 pixels make 0.5, and a tenth of that with Shift. Ctrl asks for a split, which
    // the owner refuses here, so it drags as usual. A press at 50 misses the knob at 2 and changes
    // nothing. The last two run past the ends and are held at 0 and 1.
    const struct {
        int32_t from, to;
        uint32_t modifiers;
        float value;
    } cases[] = {{2, 102, 0, 0.5f},       {2, 102, ShiftKey, 0.05f},
                 {2, 102, CtrlKey, 0.5f}, {50, 100, 0, 0},
                 {2, -50, 0, 0},          {2, 900, 0, 1}};
    for (const auto& [from, to, modifiers, value] : cases) {
        slider->value = 0;
        Drag({from, 8}, {to, 8}, modifiers);
        EXPECT_FLOAT_EQ(*slider->value, value);
        EXPECT_EQ(host.relativeDepth, 0);
    }
    // The last drag ended at 900, yet the cursor is put back by the knob at the right end of the
    // track.
    EXPECT_EQ(host.cursor, (Point{100, 8}));
}

TEST_F(ControlTest, RangesSplitMoveAndCollapse) {
    const auto slider = PlaceSlider();
    slider->value = 0.5f;
    owner.acceptsSplit = true;
    // With Ctrl both ends move apart evenly: 50 pixels make 0.25, so 0.5 becomes 0.25 to 0.75.
    Drag({52, 8}, {102, 8}, CtrlKey);
    EXPECT_EQ(slider->range, (SliderRange{0.25f, 0.75f}));
    // With Alt the whole range moves. 27 is the lower end at 0.25, and 50 pixels to the left take
    // 0.25 off both ends.
    Drag({27, 8}, {-23, 8}, AltKey);
    EXPECT_EQ(slider->range, (SliderRange{0, 0.5f}));
    // Taken by its upper end at 52, the range narrows evenly by 0.125 on either side.
    Drag({52, 8}, {27, 8}, CtrlKey);
    EXPECT_EQ(slider->range, (SliderRange{0.125f, 0.375f}));
    // A plain drag moves one end. The lower one, near 14, is stopped by the upper one at 0.375,
    // and the range turns back into a single value.
    Drag({14, 8}, {300, 8});
    EXPECT_FALSE(slider->range);
    EXPECT_EQ(slider->value, 0.375f);
}

TEST_F(ControlTest, NoDragLeavesThePointerHidden) {
    for (const uint32_t modifiers : {0u, uint32_t(CtrlKey)}) {
        auto slider = PlaceSlider();
        slider->value = 0;
        Send(LeftDown, {2, 8});
        EXPECT_EQ(host.relativeDepth, 1);
        space->HandleHostFocusLost();
        EXPECT_EQ(host.relativeDepth, 0);

        // This time the slider is released from within its own callback during the move. The
        // pointer must still be given back, and the button's release still count as handled.
        owner.reaction = [&] { slider = nullptr; };
        Send(LeftDown, {2, 8});
        Send(Move, {50, 8}, modifiers);
        EXPECT_EQ(host.relativeDepth, 0);
        EXPECT_TRUE(Send(LeftUp, {50, 8}));
    }
}

TEST_F(ControlTest, ScrollViewsShowTheBarsThatTheyNeed) {
    const auto view = Place<GxUiScrollView>({}, {100, 100});
    // A bar takes 14 of the 100 pixels. Content 86 wide still fits beside a vertical bar, but at
    // 87 the bar that the height calls for makes the horizontal one necessary too.
    const struct {
        Size content;
        bool vertical, horizontal;
    } cases[] = {{{100, 100}, false, false},
                 {{86, 101}, true, false},
                 {{87, 101}, true, true},
                 {{101, 86}, false, true},
                 {{101, 87}, true, true}};
    for (const auto& [content, vertical, horizontal] : cases) {
        view->content->SetRect(MakeRect({}, content));
        EXPECT_EQ(view->verticalScrollbar->IsVisible(), vertical);
        EXPECT_EQ(view->horizontalScrollbar->IsVisible(), horizontal);
    }
}

TEST_F(ControlTest, AllOfTheContentStaysWithinReach) {
    const auto view = Place<GxUiScrollView>({}, {100, 100});
    const auto turnWheel = [&](float delta) {
        space->DispatchMouse({Wheel, {5, 5}, {delta, delta}});
        return view->content->GetRect().Top;
    };
    view->content->SetRect(MakeRect({}, {50, 100}));
    EXPECT_EQ(turnWheel(-2), 0);
    view->content->SetRect(MakeRect({}, {50, 300}));
    // A wheel step is 10 pixels. The next turn would lead to -520 but stops at 100 - 300 = -200,
    // where the end of the content meets the lower edge.
    EXPECT_EQ(turnWheel(-2), -20);
    EXPECT_EQ(turnWheel(-50), -200);
    // The view is now as high as its content, which has to come back to the top without any
    // scrolling.
    view->SetRect(MakeRect({}, {100, 300}));
    EXPECT_EQ(view->content->GetRect().Top, 0);

    view->content->SetRect(MakeRect({}, {50, 50300}));
    // The range is 50300 - 300 = 50000. The drag of 143 pixels covers half of it, which fits a
    // thumb 14 high with 286 pixels to travel; one drawn to proportion would be under 2 pixels
    // high.
    Drag({93, 7}, {93, 150});
    EXPECT_EQ(view->content->GetRect().Top, -25000);
}

TEST_F(ControlTest, KeysEditTheText) {
    // The click that gives focus selects the whole text, so "x" replaces it, while an arrow key
    // first drops the selection at its left or right end. The accent goes together with its letter
    // in one Backspace. Escape returns to the last committed text: "abc" after "x~", but "x" after
    // "x!y~". In "-!~" the owner rejects the empty text, so Enter commits nothing and Escape still
    // finds "abc".
    const struct {
        std::u16string_view keys;
        std::u32string_view text;
    } cases[] = {
        {u"x", U"x"},          {u">x", U"abcx"},  {u"<x", U"xabc"},   {u"]<-", U"ac"},
        {u"[-+", U"bc"},       {u"]+-", U"ab"},   {u"]^<<_x", U"ax"}, {u"]^<<_<x", U"axbc"},
        {u"[^>>_>x", U"abxc"}, {u"[>^]_-", U"a"}, {u"]<^[_+", U"c"},  {u"]e\u0301-", U"abc"},
        {u"--+x", U"x"},       {u"x~", U"abc"},   {u"x!y~", U"x"},    {u"-!~", U"abc"},
    };
    for (const auto& [keys, text] : cases) {
        const auto box = Place<GxUiEditBox>({}, {100, 16}, owner);
        box->SetText(U"abc");
        Click({5, 5});
        Type(keys);
        EXPECT_EQ(box->GetText().View(), text);
    }
}

TEST_F(ControlTest, EditsCountOnlyWithEnter) {
    auto box = Place<GxUiEditBox>({}, {100, 16}, owner);
    box->allowedCharacters = U"0123456789";
    Click({5, 5});
    // The letter is dropped, Enter commits "12", and the 3 typed after it is lost with the focus.
    // Escape also gives up the focus, which is why "lost" comes before "cancel" in the log.
    Type(u"1a2!3");
    Click({200, 200});
    EXPECT_EQ(box->GetText().View(), U"12");
    Click({5, 5});
    Type(u"~");
    EXPECT_THAT(owner.log, ElementsAre("commit", "lost", "lost", "cancel"));

    owner.reaction = [&] { box = nullptr; };
    // Plain typing and Backspace reach the owner through IsEditBoxTextValid(), so the box can
    // vanish there as well as on Enter and Escape.
    for (const std::u16string_view keys : {u"1", u"-", u"!", u"~"}) {
        box = Place<GxUiEditBox>({}, {100, 16}, owner);
        box->SetText(U"1");
        Click({5, 5});
        Type(keys);
        EXPECT_FALSE(box);
    }
}

TEST_F(ControlTest, ALongTextFillsItsBox) {
    const auto box = Place<GxUiEditBox>({10, 10}, {50, 16}, owner);
    box->SetText(U"888888888888888");
    Click({15, 15});
    // In turn: scrolled to the end, back at the start, and with four digits deleted from the
    // front. Both ends of the box have to show ink in each state, so scrolling may leave no gap.
    for (const std::u16string_view keys : {u"]", u"[", u"++++"}) {
        Type(keys);
        const Gx::Picture picture = Draw({80, 32});
        EXPECT_GT(CountInk(picture, MakeRect({12, 11}, {12, 14})), 5);
        EXPECT_GT(CountInk(picture, MakeRect({46, 11}, {12, 14})), 5);
        // The frame, and nothing beyond it
        EXPECT_EQ(CountInk(picture, MakeRect({0, 18}, {10, 1})), 1);
        EXPECT_EQ(CountInk(picture, MakeRect({60, 18}, {20, 1})), 1);
    }
}

// The numbers are those of hb-shape.
TEST_F(ControlTest, TextIsShapedAndElided) {
    TextLayout layout(*space);
    layout.SetText(U"-12.5");
    EXPECT_EQ(layout.GetWidth(), 28);
    const auto countGlyphs = [&](int32_t width) {
        PrimitiveBuffer buffer;
        layout.DrawElided(buffer, {}, MakeRect({}, {width, 16}));
        // A glyph is drawn as two triangles, hence six vertices.
        return buffer.GetTriangles().vertices.size() / 6;
    };
    EXPECT_EQ(countGlyphs(28), 5u);
    EXPECT_EQ(countGlyphs(18), 2 + 2u);
    layout.SetText(U"office 12.5");
    EXPECT_EQ(layout.GetWidth(), 58);
    // Position 2 lies between the two f's, where a font may draw one joined glyph, so the caret
    // needs a place inside it.
    EXPECT_EQ(layout.GetCaretPosition(2).leftToRight, 11);
}

// The numbers are those of Python's colorsys.
TEST_F(ControlTest, TheHueRampRunsRoundTheCircle) {
    struct Reader : GxUiWindow {
        explicit Reader(GxUiWindow& parent) : GxUiWindow(parent, 0) {}
        void Draw(const GxUiDrawContext& context, DrawState&) override {
            // The ramp spreads 360 degrees over 0 to 255, so both ends are red. Pixel 43 is at
            // 60.7 degrees, just past yellow, where red has dropped to 0.988 * 255 = 252, the FC
            // of the first value.
            for (const int x : {43, 128, 200, 255})
                pixels.push_back(context.hueRamp.GetBgraPixels()[x]);
        }
        std::vector<uint32_t> pixels;
    };
    const auto reader = Place<Reader>({}, {1, 1});
    Draw({8, 8});
    EXPECT_THAT(reader->pixels, ElementsAre(0xFFFCFF00, 0xFF00FCFF, 0xFFB400FF, 0xFFFF0000));
}

TEST_F(ControlTest, EveryWidgetShowsInBothStylesAndDensities) {
    const Ref<GxUiLayout> column = new GxUiLayout(*space, Orientation::Vertical);
    column->margin = 8;
    column->spacing = 4;
    root->SetLayout(column);
    std::vector<Ref<GxUiWindow>> widgets;
    // The list holds a reference to each new widget, which keeps the returned raw pointer usable
    // to the end of the test.
    const auto add = [&](auto* widget, int32_t weight = 0) {
        widgets.push_back(widget);
        column->AddItem(*widget, weight);
        return widget;
    };
    add(new GxUiLabel(*root, U"A label that is too long for its room"));
    add(new GxUiLabel(*root, U"Intensity 75 %"))->alignment = TextAlignment::Right;
    add(new GxUiLinkButton(*root, U"Select all", owner))->alignment = TextAlignment::Centred;
    const Ref<GxUiButton> button =
        new GxUiButton(*root, {24, 24}, ownResources->GetImage(Gx::UiImage::ViewOptions), owner);
    const Ref<GxUiLayout> row = new GxUiLayout(*space, Orientation::Horizontal);
    row->AddItem(*button);
    column->AddItem(row);
    // The button sits in a row of its own and so bypasses add(); it has to be listed by hand to be
    // checked below.
    widgets.push_back(button);
    add(new GxUiSlider(*root, owner))->range = {0.2f, 0.6f};
    for (const auto style : {GxUiSlider::Styles::Gradient, GxUiSlider::Styles::Hue}) {
        GxUiSlider* slider = add(new GxUiSlider(*root, owner));
        slider->style = style;
        slider->gradientColor = {255, 160, 0};
        slider->value = 0.7f;
    }
    GxUiEditBox* box = add(new GxUiEditBox(*root, owner));
    box->SetText(U"office -12.5°");
    space->SetFocus(box);
    GxUiScrollView* view = add(new GxUiScrollView(*root), 1);
    const Ref<GxUiLabel> inside =
        new GxUiLabel(*view->content, U"Content that runs on beyond the viewport");

    for (const int scale : {1, 2}) {
        for (const bool light : {false, true}) {
            host.scale = scale;
            GxUiSpace::SetStyle(space->style, light);
            const Size size{180 * scale, 250 * scale};
            root->SetRect(MakeRect({}, size));
            view->content->SetRect(MakeRect({}, {300 * scale, 200 * scale}));
            inside->SetRect(MakeRect({}, {300 * scale, 16 * scale}));
            // Sent after the new sizes are set, since the layout decides where the button is. Its
            // corner must then differ from the bare background at {0, 0}.
            Send(Move, {button->GetRect().Left, button->GetRect().Top});
            const Gx::Picture picture = Draw(size, light ? 0.8f : 0.01f);
            picture.Photograph(std::string(light ? "light" : "dark") + std::to_string(scale), 1,
                               2 / scale);
            const Rect& corner = button->GetRect();
            EXPECT_NE(picture.At(corner.Left, corner.Top), picture.At(0, 0)) << "the hover";
            for (const Ref<GxUiWindow>& widget : widgets) {
                const int area = widget->GetSize().width * widget->GetSize().height;
                // The dark background of 0.01 is below the threshold in CountInk(), so ink on more
                // than a fiftieth of the area shows that the widget drew something. The light one,
                // at 0.8, would count as ink itself and is left out.
                EXPECT_TRUE(light || CountInk(picture, widget->GetRect()) > area / 50);
            }
        }
    }
}

}  // namespace
}  // namespace UI::Support
