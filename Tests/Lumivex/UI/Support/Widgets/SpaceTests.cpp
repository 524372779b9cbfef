/*
 * Checks how a space hands mouse, key and character events to its windows, and how a layout
 * divides its room. Events go in through Send or the dispatch calls of the space; Probe windows
 * note what reaches them, and their reactions decide the answer. The tests share root, space and
 * host with the fixture, so a reaction that clears them also changes what the rest of that test
 * sees.
 */
#include "WidgetTest.h"

namespace UI::Support {
namespace {

using testing::ElementsAre;

// Notes what it gets, and then does what the test wants.
struct Probe : GxUiWindow {
    Probe(GxUiWindow& parent, uint32_t flags = 0, Size preferred = {})
        : GxUiWindow(parent, flags), preferred(preferred) {}

    Size GetPreferredSize() const override { return preferred; }
    bool OnMouse(const GxUiMouseEvent& event) override {
        events.push_back(event.kind);
        point = event.point;
        return React();
    }
    bool OnKey(uint32_t, bool, uint32_t) override { return React(); }
    bool OnChar(char32_t character) override {
        typed += character;
        return React();
    }
    void OnFocusLost() override { React(); }
    // Without a reaction the answer is false, which lets the wheel go on to the parent.
    bool React() {
        const auto copy = reaction;  // may destroy this
        return copy && copy();
    }

    Size preferred;
    std::function<bool()> reaction;
    std::vector<MouseEvent> events;
    Point point;
    std::u32string typed;
};

using SpaceTest = WidgetTest;

TEST_F(SpaceTest, APressedWindowOwnsTheMouseUntilThatButtonIsReleased) {
    // The two overlap from x 20 to 30, and the press at x 25 goes to the one placed first.
    const auto first = Place<Probe>({10, 10}, {20, 20}), second = Place<Probe>({20, 10}, {20, 20});
    EXPECT_FALSE(Send(LeftDown, {500, 0}));
    EXPECT_TRUE(Send(LeftDown, {25, 15}));
    EXPECT_TRUE(host.hasMouse);
    // At x 35 only the second lies under the pointer, but the left button is still held on the
    // first, so the right button is refused and reaches neither.
    EXPECT_FALSE(Send(RightDown, {35, 15}));
    EXPECT_FALSE(Send(RightUp, {35, 15}));
    EXPECT_TRUE(Send(Move, {35, 15}));
    // Points arrive relative to the window's own corner: 35 - 10 and 15 - 10. The space itself
    // still reports the place of the press.
    EXPECT_EQ(first->point, (Point{25, 5}));
    EXPECT_EQ(space->GetMousePosition(), (Point{25, 15}));
    EXPECT_TRUE(Send(LeftUp, {35, 15}));
    EXPECT_FALSE(host.hasMouse);
    EXPECT_THAT(first->events, ElementsAre(LeftDown, Move, LeftUp));
    EXPECT_THAT(second->events, ElementsAre());
}

TEST_F(SpaceTest, TheWheelAndFreeMovesGoUpThroughTheParents) {
    const auto parent = Place<Probe>({10, 10}, {50, 50}, GxUiWindow::Hover);
    // In the root the child covers 15 to 25. It lacks Hover, so the free move passes it by.
    const Ref<Probe> child = new Probe(*parent, 0);
    child->SetRect(MakeRect({5, 5}, {10, 10}));
    parent->reaction = [] { return true; };
    EXPECT_TRUE(Send(Move, {20, 20}));
    EXPECT_TRUE(Send(Wheel, {20, 20}));
    EXPECT_THAT(child->events, ElementsAre(Wheel));
    EXPECT_THAT(parent->events, ElementsAre(Move, Wheel));
}

TEST_F(SpaceTest, CharactersArriveWholeAndOnlyWhileTheFocusCanBeSeen) {
    const auto probe = Place<Probe>({}, {10, 10});
    space->SetFocus(probe.Get());
    // Control characters are dropped. D83D and DCA1 join to 0x10000 + (0x3D << 10) + 0xA1 =
    // 0x1F4A1; the second DCA1 has no partner and is dropped too.
    for (const char16_t unit : {u'a', u'\x13', u'\r', u'\x7F', u'\xD83D', u'\xDCA1', u'\xDCA1'})
        space->DispatchChar(unit);
    root->SetVisible(false);
    space->DispatchChar(u'b');
    EXPECT_EQ(probe->typed, U"a\U0001F4A1");
}

TEST_F(SpaceTest, AnyHandlerMayDestroyEverything) {
    const std::function<void(Probe&)> triggers[] = {
        [&](Probe&) {
            EXPECT_FALSE(Send(LeftDown, {5, 5}));
        },
        [&](Probe&) {
            Send(LeftDoubleClick, {5, 5});
        },
        [&](Probe&) {
            Send(Wheel, {5, 5});
        },
        [&](Probe&) {
            // This point misses the probe but lies in the root, so the reaction runs from
            // OnFocusLost and not from OnMouse.
            Send(LeftDown, {50, 50});
        },
        [&](Probe&) { space->DispatchKey(1, true, 0); },
        [&](Probe&) { space->DispatchChar(u'a'); },
        [&](Probe& probe) {
            // The press has to pass without the reaction, so that the mouse is captured when the
            // host loses its focus.
            const auto reaction = std::exchange(probe.reaction, nullptr);
            Send(LeftDown, {5, 5});
            probe.reaction = reaction;
            space->HandleHostFocusLost();
        },
    };
    for (const auto& trigger : triggers) {
        root = nullptr;
        space = GxUiSpace::Create(host, *ownResources);
        root = new GxUiWindow(*space, nullptr);
        root->SetRect(MakeRect({}, {100, 100}));
        auto probe = Place<Probe>({}, {10, 10});
        space->SetFocus(probe.Get());
        // The space goes while its own dispatch is still running. After the trigger neither probe
        // nor space may be used.
        probe->reaction = [&] {
            root = nullptr;
            probe = nullptr;
            space = nullptr;
            return false;
        };
        trigger(*probe);
        EXPECT_FALSE(space);
        EXPECT_FALSE(host.hasMouse);
    }
}

TEST_F(SpaceTest, LayoutsShareOutAndShrink) {
    // The lengths 10, 20 and 30, two gaps of 3 and two margins of 2 make 70. A room of 110 has 40
    // to spare, shared 1 : 0 : 3 as 10, 0 and 30. At 35 everything halves, rounded down, so a gap
    // is 1. A minimum of 100 leaves a room of 100 nothing to share. Scale 2 doubles margins and
    // gaps, but not the lengths that the probes ask for.
    const struct {
        int32_t room, margin, minimum;
        float scale;
        std::array<int32_t, 6> startsAndLengths;
    } cases[] = {
        {70, 2, 0, 1, {2, 10, 15, 20, 38, 30}},  {35, 2, 0, 1, {1, 5, 7, 10, 18, 15}},
        {110, 2, 0, 1, {2, 20, 25, 20, 48, 60}}, {100, 2, 100, 1, {2, 10, 15, 20, 38, 30}},
        {80, 2, 0, 2, {4, 10, 20, 20, 46, 30}},  {-5, 10, 0, 1, {0, 0, 0, 0, 0, 0}},
    };
    for (const Orientation orientation : {Orientation::Horizontal, Orientation::Vertical}) {
        const Axis axis(orientation);
        const Ref<GxUiLayout> layout = new GxUiLayout(*space, orientation);
        layout->spacing = 3;
        std::vector<Ref<Probe>> items;
        for (const auto& [length, weight] : {std::pair(10, 1), {7, 5}, {20, 0}, {7, 5}, {30, 3}}) {
            items.push_back(new Probe(*root, 0, axis.MakeSize(length, 5)));
            layout->AddItem(*items.back(), weight);
        }
        // Neither the hidden item nor the dropped one may take room or a gap.
        items[1]->SetVisible(false);
        items[3] = nullptr;
        for (const auto& [room, margin, minimum, scale, expected] : cases) {
            host.scale = scale;
            layout->margin = margin;
            layout->minimumWidth = layout->minimumHeight = minimum;
            layout->Arrange(MakeRect({}, axis.MakeSize(room, 15)));
            std::vector<int32_t> found;
            for (const size_t i : {0, 2, 4}) {
                const Rect& rect = items[i]->GetRect();
                found.push_back(axis.Along(Point{rect.Left, rect.Top}));
                found.push_back(axis.Along(items[i]->GetSize()));
                // In the last case two margins of 10 exceed the 15 across, and the size must still
                // not turn negative.
                EXPECT_GE(axis.Across(items[i]->GetSize()), 0);
            }
            EXPECT_THAT(found, testing::ElementsAreArray(expected)) << room;
        }
    }
}

}  // namespace
}  // namespace UI::Support
