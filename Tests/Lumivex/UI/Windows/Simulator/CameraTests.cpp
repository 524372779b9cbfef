/*
 * Checks the camera of the simulator view: the mapping between pixels and the scene, the swings to
 * plans and to a selection, stored positions, and focusing. Commands go through Invoke, as from
 * the menu, and the results are read from the view's camera in the model or from the window's own
 * camera. The window is opened in the fixture's constructor, so each test starts with a fresh
 * view.
 */
#include "Lumivex/UI/Windows/Simulator/ViewTest.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Support/Near.h"

namespace UI::Windows {
namespace {

class ViewCameraTests : public ViewTest {
protected:
    ViewCameraTests() { Open(); }

    // Rows 0 and 1 are the camera's right and up directions, and row 3 is its position.
    Vector3f GetAxis(int row) const { return view.Camera->GetSceneTransformation().GetRow(row); }
};

TEST_F(ViewCameraTests, PixelsOfPlansLieWhereTheirRaysGo) {
    const SimulatorViewCamera& camera = window->camera;
    EXPECT_NEAR(camera.GetPixelSize(), 1 / 30.0f, 1e-6f);
    // Moves the view off centre, so that a mapping that ignored the camera's position would fail.
    view.Camera->MoveInViewPlane(3, -2);
    const Vector3f reference{4, 5, 6};
    for (auto* plan : {&actions.SwingToTop, &actions.SwingToFront, &actions.SwingToSection}) {
        ASSERT_TRUE(Invoke(*plan));
        // Rays go through the middle of a pixel, half of one off in both directions.
        for (const auto [x, y] : {Point{400, 300}, {0, 0}, {777, 123}})
            ExpectNear(
                camera.PixelToPlanePoint(x, y, reference) + camera.PixelDeltaToWorld(0.5, 0.5),
                view.PickPointOnPlane(x, y, 800, 600, reference));
    }

    Invoke(actions.TypeLive);
    // Without a plan there is no plane to map to, and the reference comes back as it is.
    EXPECT_FALSE(camera.IsPlanAligned());
    EXPECT_EQ(camera.PixelToPlanePoint(1, 2, reference), reference);
    // At 1/30 per pixel, 30 pixels are one unit to the right and 60 are two. Pixels count
    // downwards, hence the minus.
    ExpectNear(camera.PixelDeltaToWorld(30, 60), GetAxis(0) - GetAxis(1) * 2);
}

TEST_F(ViewCameraTests, AWindowWithoutHeightLeavesNumbersFinite) {
    // The ratio 800 / 0 must not reach the camera; 1 takes its place, and nothing can be picked.
    window->OnSize(message, 800, 0);
    EXPECT_EQ(view.Camera->ViewAspectRatio, 1);
    EXPECT_TRUE(window->camera.PixelDeltaToWorld(1, 1).IsFinite());
    EXPECT_FALSE(window->frame.PickAtPixel({0, 0}));
}

TEST_F(ViewCameraTests, SwingsToTheSelectionWhateverItsScale) {
    Matrix4f turn;
    turn.SetRotationY(0.5f);
    auto& box = AddBox({1, 1, 1}, {});
    // Plain, tiny and mirrored scales must all give the same view, with unit axes taken from the
    // turn alone and the camera 10 above the box.
    for (const Vector3f scale : {Vector3f{1, 1, 1}, {0.001f, 0.001f, 0.001f}, {-2, 1, 3}}) {
        const Matrix4f scaling{
            {{scale.x, 0, 0, 0}, {0, scale.y, 0, 0}, {0, 0, scale.z, 0}, {0, 0, 0, 1}}};
        box.SetSceneTransformation(scaling * turn, false);
        Select({&box});
        // Starts each round from the same view, so a swing that did nothing would be noticed.
        Invoke(actions.SwingToTop);
        ASSERT_TRUE(Invoke(actions.SwingToSelection));
        ExpectNear(GetAxis(0), turn.GetRow(0));
        ExpectNear(GetAxis(1), -turn.GetRow(2));
        ExpectNear(GetAxis(3), {0, 10, 0});
        EXPECT_TRUE(window->camera.IsPlanAligned() && !window->camera.IsAxisAligned());
    }

    Model::Base::CameraPose pose = view.Camera->GetPose();
    pose.Orbit(0, 0.05f);
    view.Camera->SetPose(pose);
    Settle();
    EXPECT_FALSE(window->camera.IsPlanAligned());

    // With two boxes selected there is no single direction to swing to, so the command is refused.
    Select({&box, &AddBox({1, 1, 1}, {})});
    EXPECT_FALSE(Invoke(actions.SwingToSelection));
}

TEST_F(ViewCameraTests, StoresAndRecallsPositions) {
    const Matrix4f top = view.Camera->GetSceneTransformation();
    // Nothing is stored yet, so the recall must leave the camera where it is.
    Invoke(actions.RecallPositions[2]);
    EXPECT_EQ(view.Camera->GetSceneTransformation(), top);

    // Storing at index 4 also creates the places 0 to 3 before it, which makes 5. A single undo
    // removes them all.
    Invoke(actions.StorePositions[4]);
    EXPECT_EQ(project.CameraPositions.GetCount(), 5u);
    Invoke(actions.SwingToFront);
    view.Camera->Zoom(5);
    Invoke(actions.RecallPositions[4]);
    EXPECT_EQ(view.Camera->GetSceneTransformation(), top);
    EXPECT_EQ(view.Camera->FocalDistance, 10);

    ASSERT_TRUE(Invoke(actions.Undo));
    EXPECT_TRUE(project.CameraPositions.IsEmpty());
}

TEST_F(ViewCameraTests, FocusesOnTheSelectionOrOnAll) {
    auto& left = AddBox({1, 1, 1}, {-30, 0, 4});
    AddBox({1, 1, 1}, {10, 0, 4});
    EXPECT_FALSE(Invoke(actions.FocusSelection));
    Select({&left});
    Invoke(actions.FocusSelection);
    ExpectNear(view.Camera->GetPose().GetFocusPoint(), {-30, 0, 4});
    Invoke(actions.FocusAll);
    // The middle between x -30 and 10 is -10.
    ExpectNear(view.Camera->GetPose().GetFocusPoint(), {-10, 0, 4});
    // The centres are 40 apart and each box adds half a unit at its end, so the 800 pixels of
    // width must cover at least 41.
    EXPECT_GE(window->camera.GetPixelSize() * 800, 41);
}

}  // namespace
}  // namespace UI::Windows
