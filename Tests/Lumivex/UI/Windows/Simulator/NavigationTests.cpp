// From the mouse to the camera and the project.

#include "Lumivex/Model/Base/Fixtures/SampleFixtures.h"
#include "Lumivex/UI/Windows/Simulator/ViewTest.h"
#include "Model/Base/Dmx/DmxUniverse.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Windows/Simulator/SimulatorViewNavigatorHandler.h"

namespace UI::Windows {
namespace {

using Core::Windows::CtrlKey;
using Core::Windows::ShiftKey;
using Model::Base::Object;
using Model::Base::SimulatorView;
using enum Core::Windows::MouseEvent;

// Compares by distance in space, so 1 cm is the limit for the three axes together. The place found
// is written to the listener to make a failure readable.
MATCHER_P3(IsAt, x, y, z, "") {
    *result_listener << "at " << arg.x << ' ' << arg.y << ' ' << arg.z;
    return std::hypot(arg.x - x, arg.y - y, arg.z - z) < 0.01f;
}

class NavigationTests : public ViewTest {
protected:
    // From the front, 20 m from the origin, through 45 degrees and 1000 pixels.
    void OpenFromFront(SimulatorView::Types type) {
        // Type and camera are set without undo, so that tests can count the steps left by the
        // navigation itself. At 20 m, 45 degrees show 16.57 m, so a pixel is about 0.0166 m.
        view.Type.SetWithoutUndo(type);
        camera.VerticalFieldOfView.SetWithoutUndo(45);
        camera.SetPose({Matrix4f::FromTranslation({0, 0, 20}), 20});
        Open();
        // Comes after Open, which sets the size to 800 x 600.
        window->OnSize(message, 1000, 1000);
    }

    // The path needs at least one point. With just one the button goes down and up at the same
    // place, which is a click.
    void Drag(std::initializer_list<Point> path, uint32_t modifiers = 0,
              MouseEvent press = LeftDown, MouseEvent release = LeftUp) {
        Send(press, *path.begin(), modifiers);
        for (const Point point : std::span(path).subspan(1))
            Send(Move, point, modifiers);
        Send(release, std::rbegin(path)[0], modifiers);
        Settle();
    }
    // As the middle button does, which would hold the pointer of a display.
    void MoveCamera(Support::NavigationType type, std::initializer_list<Point> steps) {
        // One begin and one end enclose all the steps, so they count as a single gesture. What a
        // gesture gathers, such as the pull of a plan, does not start again at every step.
        window->navigatorHandler->BeginCameraChange();
        for (const Point step : steps)
            window->navigatorHandler->MoveCamera(type, step);
        window->navigatorHandler->EndCameraChange();
    }
    void TurnWheel(Point point, int notches, uint32_t modifiers = 0) {
        // Every notch goes out as an event of its own, with the sign of the count. A count of zero
        // sends nothing.
        const float notch = notches > 0 ? 2 : -2;
        for (int i = 0; i < std::abs(notches); ++i)
            window->OnMouse(message, Wheel, point, {notch, notch}, modifiers);
    }

    // Serves the camera as well, which is placed by a scene transformation like other objects.
    static Vector3f Place(const Object& object) {
        return object.GetSceneTransformation().GetTranslation();
    }

    Model::Base::Camera& camera = *view.Camera.Get();
};

TEST_F(NavigationTests, DragsOrbitFlyAndLookAround) {
    using enum Support::NavigationType;
    // An orbit turns half a degree a pixel, so 60 pixels lift the eye by 30 degrees to 20 * sin 30
    // = 10 m. Looking around takes a quarter of a degree, so 360 pixels make a right angle. Flying
    // shifts eye and focus alike, with 500 pixels giving half the visible 16.57 m.
    const struct {
        Support::NavigationType type;
        Point drag;
        Vector3f eye, focus;
    } cases[] = {
        {Orbit, {180, 0}, {-20, 0, 0}, {}},
        {Orbit, {0, 60}, {0, 10, 17.32f}, {}},
        {FreeFlight, {500, 250}, {-8.284f, 4.142f, 20}, {-8.284f, 4.142f, 0}},
        {LookAround, {-360, 0}, {0, 0, 20}, {20, 0, 20}},
        {LookAround, {0, 120}, {0, 0, 20}, {0, 10, 2.68f}},
    };
    for (const auto& [type, drag, eye, focus] : cases) {
        OpenFromFront(SimulatorView::Types::Live);
        MoveCamera(type, {drag});
        EXPECT_THAT(Place(camera), IsAt(eye.x, eye.y, eye.z));
        EXPECT_THAT(camera.GetPose().GetFocusPoint(), IsAt(focus.x, focus.y, focus.z));
    }
    // Moving the camera must not fill the history of the project.
    EXPECT_EQ(project.GetUndo().GetUndoCount(), 0);
}

TEST_F(NavigationTests, APlanCatchesAnOrbitButLetsItGoOn) {
    OpenFromFront(SimulatorView::Types::Wireframe);
    // Six pixels are 3 degrees, which is near enough to the front to be held there. The nine of
    // the next gesture are 4.5 degrees and break free, although a step by itself is just 1.5.
    // Holding each step separately would trap the camera for good.
    MoveCamera(Support::NavigationType::Orbit, {{3, 0}, {3, 0}});
    EXPECT_TRUE(camera.IsFrontView());
    MoveCamera(Support::NavigationType::Orbit, {{3, 0}, {3, 0}, {3, 0}});
    EXPECT_FALSE(camera.IsFrontView());
}

TEST_F(NavigationTests, TheWheelZoomsTowardsThePointerOrNarrowsTheView) {
    OpenFromFront(SimulatorView::Types::Wireframe);
    TurnWheel({500, 500}, 10);
    // Ten notches bring the camera from 20 m to about half of that. With the pointer in the middle
    // it does not move sideways.
    EXPECT_THAT(Place(camera), IsAt(0, 0, 10.07f));

    // Taken before the wheel turns, as the point of the plane under the pointer has to be the same
    // one afterwards.
    const Vector3f pointed = window->camera.PixelToPlanePoint(900, 200, {});
    TurnWheel({900, 200}, 5);
    EXPECT_THAT(window->camera.PixelToPlanePoint(900, 200, {}), IsAt(pointed.x, pointed.y, 0));

    TurnWheel({500, 500}, 1, CtrlKey);
    EXPECT_NEAR(camera.VerticalFieldOfView, 41.69f, 0.01f);
    // Far more notches than needed, to reach the upper limit of 120 degrees and stay at it.
    TurnWheel({500, 500}, -50, CtrlKey);
    EXPECT_EQ(camera.VerticalFieldOfView, 120);
}

TEST_F(NavigationTests, ClicksAndBandsSelect) {
    // At 30 pixels to the metre the left box covers columns 220 to 280 and the right one 520 to
    // 580. The clicks at 220 and 520 therefore meet their left edges.
    Object &left = AddBox({2, 2, 2}, {-5, 0, 0}), &right = AddBox({2, 2, 2}, {5, 0, 0});
    Open(InteractionState::Viewing);
    const auto selected = [&] { return std::pair<bool, bool>(left.Selected, right.Selected); };
    Render();
    Drag({{220, 300}});  // on an edge
    EXPECT_EQ(selected(), std::pair(true, false));
    // Shift adds to the selection, while Ctrl on a selected object takes it out.
    Drag({{520, 300}}, ShiftKey);
    EXPECT_EQ(selected(), std::pair(true, true));
    Drag({{220, 300}}, CtrlKey);
    EXPECT_EQ(selected(), std::pair(false, true));

    Drag({{100, 100}, {550, 400}});  // to the right it takes what it encloses
    EXPECT_EQ(selected(), std::pair(true, false));
    // Drawn to the left, a band also takes what it merely touches, here the right box, which ends
    // at 580 beyond the band.
    Drag({{550, 100}, {100, 400}});
    EXPECT_EQ(selected(), std::pair(true, true));
    Drag({{400, 300}, {420, 300}});  // this view moves nothing
    EXPECT_THAT(Place(left), IsAt(-5, 0, 0));
    Drag({{10, 10}});
    EXPECT_EQ(selected(), std::pair(false, false));
}

TEST_F(NavigationTests, AMoveSnapsAndIsUndoneAsAWhole) {
    Object& box = AddBox({2, 2, 2}, {});
    AddBox({2, 2, 2}, {6.2f, 0, 7.7f});
    Open();
    Select({&box});
    Render();
    // Counted after the setup, so the difference is the drag alone.
    const int32_t undoCount = project.GetUndo().GetUndoCount();
    // The drag covers 180 and 90 pixels, or 6 m and 3 m. In x the other box is 0.2 m further on
    // and catches the move at 6.2, while in z nothing is near and it stays at 3.
    Drag({{390, 310}, {420, 340}, {570, 400}});
    EXPECT_THAT(Place(box), IsAt(6.2f, 0, 3));
    EXPECT_THAT(window->navigator->GetPivot(), IsAt(6.2f, 0, 3));
    EXPECT_FALSE(window->snapping.GetSnapMatrix());
    EXPECT_FALSE(coordinator.PreviewActive);

    EXPECT_EQ(project.GetUndo().GetUndoCount(), undoCount + 1);
    project.GetUndo().Undo();
    EXPECT_THAT(Place(box), IsAt(0, 0, 0));
    project.GetUndo().Redo();
    EXPECT_THAT(Place(box), IsAt(6.2f, 0, 3));
}

TEST_F(NavigationTests, AMoveAlongAFaceEndsAtItsHorizon) {
    Object& box = AddBox({2, 2, 2}, {0, -5, 0});
    OpenFromFront(SimulatorView::Types::Live);
    Select({&box});
    Support::SelectionBounds bounds;
    // The top face of the box, at y = -4. Pixel row 741 looks down to it at z = 0.
    const Core::Types::Plane top{{0, 1, 0}, 4};
    window->navigatorHandler->BeginMove();
    // Row 400 is above the middle of the picture, so its ray climbs and never meets the plane. The
    // box has to stay put instead of jumping to a point behind the camera.
    window->navigatorHandler->MoveAlongPlane({500, 741}, {500, 400}, top, bounds);
    EXPECT_THAT(Place(box), IsAt(0, -5, 0));
    // 121 pixels to the side on that same row are 2 m at the distance of the face. The move still
    // works after the step that found no point.
    window->navigatorHandler->MoveAlongPlane({500, 741}, {621, 741}, top, bounds);
    window->navigatorHandler->EndMove();
    EXPECT_THAT(Place(box), IsAt(2, -5, 0));
}

// The frame of the two is 118 x 58 pixels, and its anchor 100 pixels long.
TEST_F(NavigationTests, TheAnchorTurnsAboutThePivotOrEachAboutItself) {
    Object &inner = AddBox({1, 1, 1}, {4, 0, 0}), &outer = AddBox({1, 1, 1}, {6, 0, 0});
    Open();
    Select({&inner, &outer});
    Render();
    // The pivot is at x = 5, pixel 550. Grabbed 85 pixels from it and taken straight above it, the
    // anchor makes a quarter turn, and the outer box goes round the pivot with it.
    Drag({{635, 300}, {550, 200}});
    EXPECT_THAT(Place(outer), IsAt(5, 0, -1));
    EXPECT_THAT(outer.GetSceneTransformation().GetRow(0), IsAt(0, 0, -1));

    // Grabbed at 95 pixels, nearer its end, the anchor turns the boxes where they stand. Their
    // places stay, and the x axis goes on by another quarter.
    Drag({{549, 205}, {450, 301}});
    EXPECT_THAT(Place(outer), IsAt(5, 0, -1));
    EXPECT_THAT(outer.GetSceneTransformation().GetRow(0), IsAt(-1, 0, 0));
}

TEST_F(NavigationTests, CornersSpreadTheObjectsFromTheOppositeOne) {
    Object &low = AddBox({1, 1, 1}, {-2, -2, -2}), &high = AddBox({1, 1, 1}, {2, 2, 2});
    // The frame of the two is 5 m or 150 pixels wide, and the drags pull a corner out by about as
    // much. From above the opposite corner is at x = -2.5, so the high box goes from 4.5 m to 9 m
    // away from it, to x = 6.5.
    const struct {
        void (Model::Base::Camera::*swing)();
        Point from, to;  // to twice the width and height
        Vector3f low, high;
    } cases[] = {
        {&Model::Base::Camera::SetTopView, {485, 215}, {636, 64}, {-1.5, -2, -6.5}, {6.5, 2, 1.5}},
        {&Model::Base::Camera::SetFrontView,
         {315, 215},
         {164, 64},
         {-6.5, -1.5, -2},
         {1.5, 6.5, 2}},
        {&Model::Base::Camera::SetSideView,
         {485, 385},
         {636, 536},
         {-2, -6.5, -1.5},
         {2, 1.5, 6.5}},
    };
    Open();
    Select({&low, &high});
    for (const auto& step : cases) {
        std::invoke(step.swing, camera);
        Render();
        Drag({step.from, step.to});
        EXPECT_THAT(Place(low), IsAt(step.low.x, step.low.y, step.low.z));
        EXPECT_THAT(Place(high), IsAt(step.high.x, step.high.y, step.high.z));
        // Distances grow, but the boxes themselves keep their size.
        EXPECT_FALSE(high.GetSceneTransformation().HasScale());
        // Puts both boxes back for the next case, which reckons from the same places.
        project.GetUndo().Undo();
    }
}

TEST_F(NavigationTests, PlotAdjustmentsLeaveTheRigAsItIs) {
    Object& lamp = *project.Objects.AddWithoutUndo(Model::Base::Samples::MakeProfile(&project));
    view.Type.SetWithoutUndo(SimulatorView::Types::Plot);
    Open();
    Select({&lamp});
    window->navigator->SetPlotAdjustments(true);
    Render();
    // 60 pixels are 2 m. They have to end up in the transformation for the plot, with the lamp in
    // the scene unmoved.
    Drag({{395, 305}, {455, 305}});
    EXPECT_THAT(Place(lamp), IsAt(0, 0, 0));
    EXPECT_THAT(lamp.PlotTopTransformation.Get().GetTranslation(), IsAt(2, 0, 0));
}

TEST_F(NavigationTests, TheRightButtonAimsHeadsByTheirLevels) {
    using Model::Base::Samples::SpotChannel;
    auto* universe =
        project.DmxUniverses.AddWithoutUndo(std::make_unique<Model::Base::DmxUniverse>(&project));
    auto& head = *project.Objects.AddWithoutUndo(Model::Base::Samples::MakeSpot(&project));
    head.SetSceneTransformation(Matrix4f::FromTranslation({0, 5, 0}), false);
    // The aim is read back from the levels of this universe, so the head has to be patched to it
    // first.
    head.Controllers[0]->Patch.Set(universe, 0, false);
    // The floor that the pointer meets, with its upper side at y = 0.
    AddBox({20, 0.2f, 20}, {0, -0.1f, 0});
    view.Type.SetWithoutUndo(SimulatorView::Types::Live);
    Open(InteractionState::Viewing);
    Select({&head});

    // Level 128 is the middle of the tilt, and 256 levels span its whole range. The sign is
    // dropped, as a head can reach a point with either direction of tilt.
    const auto aim = [&](Point point) {
        Drag({{100, 100}, point}, 0, RightDown, RightUp);
        const int level = universe->GetEffectiveLevels()[SpotChannel::tilt];
        return std::abs(level - 128) * head.TiltRange / 256;
    };
    // Its pivot is 4.6 m above the floor.
    EXPECT_NEAR(aim({400, 438}), 45, 1.5f);
    // 80 pixels to the left are 2.67 m on the floor, and atan(2.67 / 4.6) is about 30 degrees. The
    // 138 pixels before were 4.6 m, as far out as the pivot is high.
    EXPECT_NEAR(aim({320, 300}), 30, 1.5f);
}

}  // namespace
}  // namespace UI::Windows
