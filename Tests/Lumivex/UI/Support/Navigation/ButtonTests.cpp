/*
 * Checks the strips of buttons that the navigator lays over the view, by pressing at pixel
 * positions and reading the requests noted by the handler. One strip sits in the lower right
 * corner of the view, one below the selection's frame and one with options above it. The tests
 * also cover where the strips go when there is no room, and that a drag gives back the mouse
 * however it ends.
 */
#include "Lumivex/UI/Support/Navigation/NavigatorTest.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Support/Navigation/NavigatorButtonStrip.h"

namespace UI::Support {
namespace {

namespace Flags = NavigatorFlags;

class ButtonTests : public NavigatorTest {
protected:
    // The middle of a button, counted from the right
    static Point InViewStrip(int index) { return {779 - 32 * index, 579}; }
    // Buttons repeat every 32 pixels, so index 1 is at {418, 386}. The position holds for a
    // selection of the default size.
    static Point InSelectionStrip(int index) { return {450 - 32 * index, 386}; }

    Rect GetStripAt(Point point) const { return space->HitTest(point)->GetParent()->GetRect(); }
};

TEST_F(ButtonTests, TheViewStripMovesTheCameraAndOpensMenus) {
    const Point navigate = InViewStrip(2), zoom = InViewStrip(1);
    // The drag goes on far outside the button, and Shift turns it into flying.
    EXPECT_EQ(Drag({navigate, {navigate.x - 500, navigate.y}}, ShiftKey),
              "BeginCamera; fly -500 0; EndCamera");
    EXPECT_EQ(Drag({zoom, {zoom.x, zoom.y - 7}}, 0, LeftDoubleClick),
              "BeginZoom; Zoom orbit 7; EndZoom");
    // The middle button starts nothing here, and the mouse must not be left in relative mode.
    EXPECT_EQ(Drag({navigate, {0, 0}}, 0, MiddleDown, MiddleUp), "");
    EXPECT_EQ(host.relativeDepth, 0);

    // A menu opens on release, provided the pointer is back over the button; releasing elsewhere
    // cancels it.
    EXPECT_EQ(Drag({InViewStrip(0), {0, 0}, InViewStrip(0)}), "ViewMenu");
    EXPECT_EQ(Drag({InViewStrip(0), {0, 0}}), "");
    navigator->ShowRecordButton(true);
    EXPECT_EQ(Drag({InViewStrip(1)}), "RecordMenu");
    navigator->ShowViewNavigator(false);
    // With the view strip hidden, the click falls through to the view and selects.
    EXPECT_THAT(Drag({InViewStrip(0)}), testing::StartsWith("Replace"));
}

TEST_F(ButtonTests, FlagsChooseTheButtonsOfTheSelection) {
    const std::pair<uint32_t, std::string> buttons[] = {
        {Flags::InsertionPointButton, "InsertionPoint"},
        {Flags::ExitButton, "Exit"},
        {Flags::InformationButton, "Information"},
        {Flags::ControlPaneButton, "ControlPane"},
        {Flags::EditMenuButton, "EditMenu"},
        {Flags::SelectionMenuButton, "SelectionMenu"}};
    uint32_t flags = 0;
    int index = 0;
    for (const auto& [flag, request] : buttons) {
        // The flags add up, so earlier buttons keep their places and the new one appears to their
        // left, at the next index.
        Select(flags |= flag);
        EXPECT_EQ(Drag({InSelectionStrip(index++)}), request);
    }

    // This strip travels with the selection, which must not count as a move of the pointer.
    Select(Flags::NavigationButtons);
    const Point navigate = InSelectionStrip(1);
    Send(LeftDown, navigate, CtrlKey);
    Select(Flags::NavigationButtons, {200, 200, 200});
    Send(Move, {navigate.x + 1, navigate.y});
    EXPECT_EQ(handler.Take(), "BeginCamera; orbit 1 0");
}

TEST_F(ButtonTests, APulledButtonLetsGoOfTheMouse) {
    Select(Flags::DragButton);
    const Point button = InSelectionStrip(0);
    Send(LeftDown, button);
    // The way is measured along each axis: 4 and 4 is not yet a pull, although the pointer is 5.7
    // pixels away, while 5 along one axis is.
    Send(Move, {button.x + 4, button.y - 4});
    EXPECT_EQ(handler.Take(), "");
    Send(Move, {button.x + 5, button.y});
    Send(Move, {button.x + 6, button.y});
    EXPECT_EQ(handler.Take(), "DragSelection");
    // The mouse is given up while the button is still down, so that whatever carries the selection
    // on can have it.
    EXPECT_FALSE(host.hasMouse);
}

TEST_F(ButtonTests, OptionsSitAboveTheFrame) {
    Select(Flags::PlotAdjustmentsOption | Flags::FocusPlaneOption);
    EXPECT_EQ(GetStripAt({460, 220}), MakeRect({317, 205}, {148, 24}));
    EXPECT_EQ(Drag({{317 + 30, 220}}), "PlotAdjustments");
    EXPECT_TRUE(navigator->HasPlotAdjustments());
    EXPECT_EQ(navigator->GetFocusPlaneDisplay(), Gx::FocusPlaneDisplay::Grid);

    host.scale = 97.0f / 96;  // the last column lies beyond the last cell
    Select(Flags::FocusPlaneOption);
    // Column 464 is the last one of the strip. It must still count as a cell and switch from Grid
    // to Heatmap.
    Click({464, 220});
    EXPECT_EQ(navigator->GetFocusPlaneDisplay(), Gx::FocusPlaneDisplay::Heatmap);
}

TEST_F(ButtonTests, TheSelectionStripStaysWithinReach) {
    constexpr uint32_t flags = Flags::SelectionMenuButton | Flags::InformationButton;
    Select(flags, {1e30f, 1e30f, 1});
    // The huge selection would push the strip out of view, so it is held at the bottom edge, where
    // 572 + 28 = 600. Two buttons of 28 pixels at a distance of 32 make its width of 60.
    EXPECT_EQ(GetStripAt({690, 590}), MakeRect({634, 572}, {60, 28}));  // left of the view's strip

    navigator->controlPaneRect = MakeRect({0, 400}, {500, 200});
    Select(flags, {10, 1000, 1});
    EXPECT_EQ(GetStripAt({510, 590}).Left, 500);

    Select(flags, {1, 1, 1});
    // The camera looks away from the origin, so the selection lies behind it and has no proper
    // place in the picture. The strip still goes to the bottom edge.
    LookFrom({0, 0, 5}, {0, 0, 10});
    EXPECT_EQ(GetStripAt({510, 590}).Top, 572);
}

TEST_F(ButtonTests, AStripMayGoInTheMidstOfADrag) {
    navigator->SetVisible(false);
    Ref<NavigatorButtonStrip> strip = new NavigatorButtonStrip(*root, 0, 0xFFFFFF);
    // The callback drops the test's reference while the strip is still handling the move. The
    // strip must live until that call is over and then end the relative mode by itself.
    strip->AddDragButton(Gx::UiImage::NavigationZoom, {.move = [&](Point) { strip = nullptr; }});
    strip->PlaceTopRight({27, 0});
    Send(LeftDown, {5, 5});
    EXPECT_EQ(host.relativeDepth, 1);
    Send(Move, {6, 5});
    EXPECT_EQ(host.relativeDepth, 0);
    Send(LeftUp, {6, 5});
}

}  // namespace
}  // namespace UI::Support
