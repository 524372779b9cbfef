/*
 * Feeds scripted mouse and key events to a navigator and compares the calls that reach its
 * handler, joined into one string, with the expected script. Drag sends a whole press, path and
 * release and returns that string; Send and Hold give single steps, after which handler.Take()
 * fetches what has gathered since the last time. Select sets what may be done with the selection,
 * so it has to come before the drag it is meant for. The middle of the view is at 400 300, and y
 * grows downwards.
 */
#include "Lumivex/UI/Support/Navigation/NavigatorTest.h"

namespace UI::Support {
namespace {

namespace Flags = NavigatorFlags;
using testing::HasSubstr;
using testing::StartsWith;

// Free flight swaps what no key and Shift alone stand for. Each case runs twice, with the middle
// button and with Alt on the default button, and both must give the same script; 5 -3 is 105 - 100
// and 97 - 100.
TEST_F(NavigatorTest, KeysAndSettingsChooseHowTheCameraMoves) {
    const struct {
        bool freeFlight;
        uint32_t keys;
        std::string type;
    } cases[] = {{false, 0, "orbit"},      {false, ShiftKey, "fly"},
                 {false, CtrlKey, "look"}, {false, ShiftKey | CtrlKey, "orbit"},
                 {true, 0, "fly"},         {true, ShiftKey, "orbit"}};
    for (const auto& [freeFlight, keys, type] : cases) {
        configuration.FreeFlightNavigation.SetValue(freeFlight);
        const std::string expected = "BeginCamera; " + type + " 5 -3; EndCamera";
        EXPECT_EQ(Drag({{100, 100}, {105, 97}}, keys, MiddleDown, MiddleUp), expected);
        EXPECT_EQ(Drag({{100, 100}, {105, 97}}, keys | AltKey), expected);
    }
}

// Shift counts although it arrives merely in the flags of the move, hence fly and not orbit.
// Losing the focus takes the place of the release, so it has to close the camera and bring the
// depth back to 0.
TEST_F(NavigatorTest, ThePointerComesBackHoweverADragEnds) {
    Send(MiddleDown, {100, 100});
    EXPECT_EQ(host.relativeDepth, 1);
    Send(Move, {101, 100}, AltKey | ShiftKey);  // no key was reported
    space->HandleHostFocusLost();
    EXPECT_EQ(handler.Take(), "BeginCamera; fly 1 0; EndCamera");
    EXPECT_EQ(host.relativeDepth, 0);
    EXPECT_FALSE(host.hasMouse);
}

TEST_F(NavigatorTest, ANotchOfTheWheelIsAZoomOfItsOwn) {
    const auto turn = [&](MouseEvent kind, uint32_t keys = 0) {
        space->DispatchMouse({kind, {10, 20}, {2, 2}, keys});
        return handler.Take();
    };
    EXPECT_EQ(turn(Wheel), "BeginZoom; Zoom orbit 80 at 10 20; EndZoom");
    configuration.InvertZoom.SetValue(1);
    EXPECT_EQ(turn(Wheel, CtrlKey), "BeginZoom; Zoom look -80 at 10 20; EndZoom");

    // The steps of a trackpad's gesture share its begin and its end.
    EXPECT_EQ(turn(MouseEvent(11)), "BeginCamera");
    EXPECT_EQ(turn(twoAxisScroll), "orbit 20 20");
    // Within the gesture a wheel event is swallowed, else a zoom would begin inside the open
    // camera move.
    EXPECT_EQ(turn(Wheel), "");
    EXPECT_EQ(turn(MouseEvent(13)), "EndCamera");
    EXPECT_EQ(host.relativeDepth, 0);
}

// A release 3 right and 2 up of the press is still a click, taken at the release point 53 48; one
// that is 4 lower makes a band from 50 50 to 49 54.
TEST_F(NavigatorTest, SelectsByClickAndByBand) {
    EXPECT_EQ(Drag({{50, 50}}), "Replace 50 50 50 50 down some");
    EXPECT_EQ(Drag({{50, 50}, {53, 48}}, ShiftKey), "Add 53 48 53 48 across some");
    EXPECT_EQ(Drag({{50, 50}, {49, 54}}, CtrlKey), "Toggle 50 50 49 54 down some");
    EXPECT_EQ(Drag({{50, 50}}, 0, LeftDoubleClick), "StepIn 50 50 50 50 down some");

    // Tab held down turns some into all. Its release does not arrive here, so the loss of focus
    // has to forget it, or later clicks would go on taking all.
    space->DispatchKey(Core::Windows::SpecialKeys::Tab, true, 0);
    EXPECT_EQ(Drag({{50, 50}}), "Replace 50 50 50 50 down all");
    space->HandleHostFocusLost();
    EXPECT_EQ(Drag({{50, 50}}), "Replace 50 50 50 50 down some");
}

// The frame stands 14 pixels outside a selection of 100 by 100: 400 + 50 + 14 = 464 still swallows
// a plain click, while 465 reaches the view.
TEST_F(NavigatorTest, OnlyKeysAndDoubleClicksReachThroughTheFrame) {
    Select(0);
    EXPECT_EQ(Drag({{464, 364}}), "");
    EXPECT_THAT(Drag({{465, 364}}), StartsWith("Replace"));
    EXPECT_THAT(Drag({{400, 300}}, ShiftKey), StartsWith("Add"));
    EXPECT_THAT(Drag({{400, 300}}, 0, LeftDoubleClick), StartsWith("StepIn"));

    Select(Flags::Move);
    // A handler that declines the begin gets neither moves nor an end.
    handler.agrees = false;
    EXPECT_EQ(Drag({{400, 300}, {410, 300}}), "BeginMove");
}

// Each report is the change from the total reported so far. Shift pulls the total of 30 10 back to
// 30 0, hence 0 -10. At 30 50 the y axis is the longer, so the total becomes 0 50, hence -30 50;
// without Shift it is 30 50 again, hence 30 0.
TEST_F(NavigatorTest, ShiftKeepsAMoveToOneAxisAtOnce) {
    Select(Flags::Move);
    Send(LeftDown, {400, 300});
    Send(Move, {430, 310});
    Hold(ShiftKey);
    Send(Move, {430, 350}, ShiftKey);
    Hold(0);
    Send(LeftUp, {430, 350});
    EXPECT_EQ(handler.Take(), "BeginMove; Move 30 10; Move 0 -10; Move -30 50; Move 30 0; EndMove");
}

TEST_F(NavigatorTest, SnapsOnceAFrameAndOnceMoreOnRelease) {
    Select(Flags::Move | Flags::Snap);
    Send(LeftDown, {400, 300});
    Send(Move, {401, 300});
    Send(Move, {402, 300});
    navigator->PrepareFrame();
    // Nothing has moved since the last frame, so this one must not snap again.
    navigator->PrepareFrame();
    EXPECT_EQ(handler.Take(), "BeginMove; Move 1 0; Move 1 0; Snap");
    EXPECT_TRUE(navigator->HasSnapPreview());

    Hold(CtrlKey);
    navigator->PrepareFrame();
    EXPECT_EQ(handler.Take(), "ClearSnap");
    // This move no longer carries Ctrl, so snapping is back. No frame follows it, and the release
    // has to snap for the last position before it applies the result.
    Send(Move, {403, 300});
    Send(LeftUp, {403, 300});
    EXPECT_EQ(handler.Take(), "Move 1 0; Snap; ApplySnap; EndMove");
    EXPECT_FALSE(navigator->HasSnapPreview());
}

TEST_F(NavigatorTest, TheViewSlidesWhileTheSelectionIsPushedAgainstAnEdge) {
    configuration.SlidingEdges.SetValue(1);
    Select(Flags::Move);
    // The host holds the pointer at x = 20, and tells of that place again once it has let go.
    EXPECT_EQ(Drag({{400, 300}, {20, 300}, {-280, 300}, {-275, 300}, {22, 300}}),
              "BeginMove; BeginCamera; Move -380 0; Move -300 0; fly 300 0; Move 5 0; Move 2 0; "
              "EndCamera; EndMove");

    // This drag ends out at the edge, where the pointer is held. The release must still free it,
    // and the next drag must count from its own press, 401 - 400 = 1.
    Drag({{400, 300}, {20, 300}, {-280, 300}});
    EXPECT_EQ(host.relativeDepth, 0);
    EXPECT_THAT(Drag({{400, 300}, {401, 300}}), HasSubstr("Move 1 0;"));
}

// The anchor is 136 pixels long, and reaches from 0 to 15 degrees.
TEST_F(NavigatorTest, TheAnchorMovesThePivotAndRotates) {
    Select(Flags::Move | Flags::Rotate | Flags::Snap);
    EXPECT_EQ(Drag({{500, 290}, {503, 294}}), "BeginPivot; Pivot 3 4; EndPivot");
    EXPECT_EQ(navigator->GetPivot(), (Vector3f{7, 8, 9}));

    Select(Flags::Move | Flags::Rotate);
    // At 130 pixels from the middle there is a handle just with RotateEach, and 515 302 lies about
    // a degree before the anchor's start.
    EXPECT_THAT(Drag({{530, 300}}), StartsWith("Replace"));
    EXPECT_THAT(Drag({{515, 302}}), StartsWith("Replace"));
    Select(Flags::Move | Flags::Rotate | Flags::RotateEach);
    EXPECT_EQ(Drag({{530, 300}, {400, 200}}), "BeginRotate; RotateEach 90; EndRotate");
    // The drag before left the anchor pointing up, so it is grabbed 115 pixels above the middle.
    // At that distance it gives Rotate, while 130 pixels out gave RotateEach.
    EXPECT_EQ(Drag({{400, 185}, {500, 300}}), "BeginRotate; Rotate 0; EndRotate");
}

// The angle is the pointer's about the middle, counted against the clock and rounded: 300 302 is
// 1.1 degrees past 180, thus 181. Shift pulls that to 180 and its release brings 181 back, both
// without a move of the mouse.
TEST_F(NavigatorTest, RotatesRoundTheFullCircle) {
    Select(Flags::Move | Flags::Rotate);
    Send(LeftDown, {515, 300});
    Send(Move, {400, 200});
    Send(Move, {300, 302});
    Hold(ShiftKey);
    Hold(0);
    Send(Move, {400, 400});
    Send(Move, {500, 309});
    Send(LeftUp, {500, 309});
    EXPECT_EQ(handler.Take(),
              "BeginRotate; Rotate 90; Rotate 181; Rotate 180; Rotate 181; Rotate 270; Rotate 355; "
              "EndRotate");
    // From 355 the anchor reaches across zero to 10 degrees, so the hit test has to cope with the
    // wrap.
    EXPECT_EQ(Drag({{515, 290}}), "BeginRotate; EndRotate");  // at 5 degrees
}

// The numbers are percentages: 101 pixels outwards give 200, 50 inwards give 50. A corner dragged
// onto or past the opposite one stops at 16.
TEST_F(NavigatorTest, CornersScaleButNeverCollapseOrFlipTheSelection) {
    const struct {
        Vector3f size;
        Point from, to;
        std::string expected;
    } cases[] = {
        {{100, 100}, {460, 360}, {561, 310}, "bottom right 200 50"},
        {{100, 100}, {340, 240}, {239, 290}, "top left 200 50"},
        {{100, 100}, {340, 360}, {441, 0}, "bottom left 16 16"},
        {{100, 6}, {460, 285}, {470, 290}, "top right 110 100"},  // a row is too low to shrink
    };
    for (const auto& [size, from, to, expected] : cases) {
        Select(Flags::Move | Flags::Scale, size);
        EXPECT_EQ(Drag({from, to}), "BeginScale; Scale " + expected + "; EndScale");
    }

    // The corner grows again only when the pointer is back at it.
    Select(Flags::Move | Flags::Scale);
    // Percentages count from the size last reported. 300 stops at 16; 370 would leave about 11 and
    // reports nothing; 391 is 69 pixels inwards and leaves 32, which is 200 percent of 16.
    EXPECT_EQ(Drag({{460, 360}, {300, 360}, {370, 360}, {391, 360}}),
              "BeginScale; Scale bottom right 16 100; "
              "Scale bottom right 200 100; EndScale");

    Select(Flags::Move | Flags::Scale, {12, 12});
    EXPECT_EQ(Drag({{419, 319}}), "BeginMove; EndMove");  // too small for handles
}

// The last four numbers are the plane of the face under the press: 0 1 0 -1 is the top at y = 1, 0
// 0 1 -1 the front at z = 1. No camera call appears, though 10 lies beyond the edge and sliding is
// on.
TEST_F(NavigatorTest, ABoxIsDraggedAlongTheFaceThatWasHit) {
    configuration.SlidingEdges.SetValue(1);
    Select(Flags::Move, {2, 2, 2});
    LookFrom({0, 3, 5}, {0, 3, 0});
    EXPECT_EQ(Drag({{400, 410}, {10, 411}}), "BeginMove; Slide -390 1 on 0 1 0 -1; EndMove");
    EXPECT_EQ(Drag({{400, 550}, {402, 550}}), "BeginMove; Slide 2 0 on 0 0 1 -1; EndMove");
}

// The eye is at z = 5 over a floor from z = -10 to 10. The horizon is at 300; 320 is below it but
// looks past the far edge, and 350 hits. Corners behind the eye have no proper place on the
// screen, so projecting them plainly would mislead the hit test.
TEST_F(NavigatorTest, AFloorThatReachesBehindTheEyeIsHitOnlyBelowTheHorizon) {
    Select(0, {20, 0, 20});
    LookFrom({0, 2, 5}, {0, 2, 0});
    EXPECT_THAT(Drag({{400, 100}}), StartsWith("Replace"));
    EXPECT_THAT(Drag({{400, 320}}), StartsWith("Replace"));
    EXPECT_EQ(Drag({{400, 350}}), "");
    EXPECT_EQ(Drag({{10, 590}}), "");
}

// The press aims at once; moves wait for the next frame, which takes the newest place, so 11 is
// dropped. The release sends 13 itself, as no frame came after that move.
TEST_F(NavigatorTest, AimsAtOnceThenOnceAFrameAndAtTheEnd) {
    EXPECT_EQ(Drag({{10, 10}}, 0, RightDown, RightUp), "");
    navigator->ClearSelection(Flags::RightButtonFocuses);
    Send(RightDown, {10, 10});
    Send(Move, {11, 10});
    Send(Move, {12, 10});
    navigator->PrepareFrame();
    Send(Move, {13, 10});
    Send(RightUp, {13, 10});
    EXPECT_EQ(handler.Take(), "Focus 10 10; Focus 12 10; Focus 13 10; EndFocus");

    Select(Flags::ClickFocuses);
    EXPECT_EQ(Drag({{10, 10}}), "Focus 10 10; EndFocus");
    handler.agrees = false;
    // Declined by the handler, the click falls back to selecting.
    EXPECT_THAT(Drag({{10, 10}}), StartsWith("Replace"));
}

// Clip space is 2 wide over 800 pixels, so a factor of 400 turns it into pixels. Eight vertices
// are four lines of two, the outline of one face.
TEST_F(NavigatorTest, TheCubeShowsOnlyWhatLooksAtTheEyeAndTakesNoClicks) {
    for (const float scale : {1, 2}) {
        host.scale = scale;
        navigator->SetSize(800, 600);
        PrimitiveBuffer buffer;
        space->Draw(buffer, 800, 600);
        const auto& lines = buffer.GetLines();
        ASSERT_EQ(lines.vertices.size(), 8u);
        const Matrix4f& toClipSpace = lines.batches.at(0).transform;
        const Vector3f lowerLeft = toClipSpace.ProjectPoint(lines.vertices[0].position);
        const Vector3f lowerRight = toClipSpace.ProjectPoint(lines.vertices[1].position);
        EXPECT_NEAR((lowerRight.x - lowerLeft.x) * 400, 53.6f * scale, 0.1f);
    }
    EXPECT_EQ(Drag({{690, 430}, {600, 300}}), "");
}

}  // namespace
}  // namespace UI::Support
