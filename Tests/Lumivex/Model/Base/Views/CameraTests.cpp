/*
 * Checks the camera's pose arithmetic, its navigation, its file format and picking in a simulator
 * view. CameraPose is tested alone first: LookAt builds a pose, and turning or snapping it must
 * keep the eye or the focus where it belongs. Camera adds limits, such as a smallest focal
 * distance, and a DMX patch that is written and read in several versions. The picking test
 * projects a known point to a pixel by hand and expects the view to find its way back. Row 0 of a
 * transformation is the axis to the right, row 1 the one upwards.
 */
#include "Model/Base/Views/Camera.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <utility>

#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Lumivex/Model/Base/Objects/TestObject.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Support/Near.h"

namespace Model::Base {
namespace {

using Core::Types::Composite::Vector3f;

// Multiplying by this turns degrees into radians, which Orbit, LookAround and std::tan expect.
constexpr float degree = std::numbers::pi_v<float> / 180;

CameraPose LookAt(const Vector3f& eye, const Vector3f& target) {
    CameraPose pose;
    pose.SetLookAt(eye, target);
    return pose;
}

TEST(CameraPoseTest, LooksAtItsTargetWithoutRolling) {
    const Vector3f target{1, 2, 3};
    // The last two eyes are straight above and below the target, where the viewing direction is
    // parallel to the vertical and gives no hint of which way is right.
    for (const Vector3f& eye : {Vector3f{5, 6, 7}, {-4, 2, 3}, {1, 9, 3}, {1, -9, 3}}) {
        const CameraPose pose = LookAt(eye, target);
        ExpectNear(pose.GetFocusPoint(), target);
        // A determinant of 1 rules out mirrored and collapsed axes. A right-hand axis without a y
        // component means that the horizon is level.
        EXPECT_NEAR(pose.Transformation.Determinant(), 1, 1e-5);
        EXPECT_EQ(pose.Transformation.GetRow(0).y, 0);
    }
    // From above, the top of the picture points to -z, and from below to +z.
    EXPECT_EQ(LookAt({0, 10, 0}, {}).Transformation.GetRow(1), (Vector3f{0, 0, -1}));
    EXPECT_EQ(LookAt({0, -10, 0}, {}).Transformation.GetRow(1), (Vector3f{0, 0, 1}));
    // Eye and target coincide, so there is no direction at all, yet the axes must still be usable.
    EXPECT_NEAR(LookAt(target, target).Transformation.Determinant(), 1, 1e-5);
}

TEST(CameraPoseTest, TurnsAboutItsFocusOrItself) {
    const CameraPose start = LookAt({0, 0, 10}, {});
    CameraPose pose = start;
    // Orbit moves the eye around the focus: a quarter turn takes it from +z to +x at the same
    // distance of 10. Upwards, 30 degrees raise it by 10 × sin 30° = 5.
    pose.Orbit(90 * degree, 0);
    ExpectNear(pose.Transformation.GetTranslation(), {10, 0, 0});
    ExpectNear(pose.GetFocusPoint(), {});
    pose = start;
    pose.Orbit(0, 30 * degree);
    ExpectNear(pose.Transformation.GetTranslation(), {0, 5, 10 * std::cos(30 * degree)});
    pose = start;
    // LookAround is the counterpart: the eye stays, and the focus swings to the left at a distance
    // of 10.
    pose.LookAround(90 * degree, 0);
    ExpectNear(pose.Transformation.GetTranslation(), {0, 0, 10});
    ExpectNear(pose.GetFocusPoint(), {-10, 0, 10});
}

TEST(CameraPoseTest, SnapsToNearViewsAlongTheAxes) {
    for (const Vector3f& eye : {Vector3f{0, 10, 0}, {0, 0, 10}, {-10, 0, 0}}) {
        // The limit lies between 3 and 4 degrees; beyond it the view must stay as it was turned.
        for (const auto& [angle, snaps] : {std::pair(3.0f, true), std::pair(4.0f, false)}) {
            const CameraPose start = LookAt(eye, {});
            CameraPose pose = start;
            pose.Orbit(angle * degree, 0);
            pose.SnapToAxisView();
            // Compares the right-hand axis and not the eye, because turning a view from straight
            // above leaves the eye in place.
            EXPECT_EQ((pose.Transformation.GetRow(0) - start.Transformation.GetRow(0)).GetLength() <
                          1e-4f,
                      snaps)
                << eye.x << " " << eye.y << " " << angle;
        }
    }
}

TEST(CameraTest, NavigatesWithinItsLimits) {
    Camera camera(nullptr);
    ExpectNear(camera.GetPose().GetFocusPoint(), {});
    // This would leave a distance of 0.05. The step is refused as a whole, not shortened, so the
    // distance is still 20.
    camera.Zoom(-19.95f);
    EXPECT_EQ(camera.FocalDistance, 20) << "too near";
    camera.Zoom(-15);
    ExpectNear(camera.GetPose().GetFocusPoint(), {});
    // Eye and focus move together, so the distance remains 5 after the zoom from 20 by -15.
    camera.MoveAlongViewAxis(-2);
    ExpectNear(camera.GetPose().GetFocusPoint(), {0, 0, -2});
    EXPECT_EQ(camera.FocalDistance, 5);
    camera.SetTopView();
    EXPECT_TRUE(camera.IsTopView());
    ExpectNear(camera.GetSceneTransformation().GetTranslation(), {0, 5, -2});
    // The camera looks along its own -z, so the focus appears 5 in front of it at z = -5.
    ExpectNear(camera.GetViewMatrix().TransformPoint({0, 0, -2}), {0, 0, -5});

    // What is under the cursor stays there.
    const Vector3f point{1, 0, -3};
    // Dividing by z leaves the direction in which the point is seen. If it is the same before and
    // after, the point stays at the same pixel.
    const auto getDirection = [&] {
        const Vector3f seen = camera.GetViewMatrix().TransformPoint(point);
        return seen * (1 / seen.z);
    };
    const Vector3f before = getDirection();
    // The second argument is the offset from the focus to the point, here (1, 0, -1), not the
    // point itself.
    camera.ZoomTowards(2, point - camera.GetPose().GetFocusPoint());
    ExpectNear(getDirection(), before);
    EXPECT_LT(camera.FocalDistance, 4);
}

TEST(CameraTest, IsNeverCopied) {
    Project project;
    EXPECT_EQ(Camera(&project).Clone(&project), nullptr);
}

TEST(CameraTest, ArrivesUnpatchedWhereItsModeIsUnknown) {
    using Modes = Camera::PatchModes;
    TestProject project;
    DmxUniverse* universe =
        project.DmxUniverses.AddWithoutUndo(std::make_unique<DmxUniverse>(&project));
    Camera* camera = project.Objects.AddWithoutUndo(std::make_unique<Camera>(&project));
    camera->Patch.Set(universe, 7, false);
    // The mode column is written in the given version, and stored is what reading returns. Where
    // they differ, that version cannot express the mode and a legacy one takes its place.
    const struct {
        uint32_t version;
        Modes mode, stored;
    } cases[] = {
        {2022000016, Modes::Extended, Modes::Extended},
        {2022000015, Modes::Standard, Modes::Legacy16BitExtended},
        {2020000019, Modes::Legacy16BitStandard, Modes::Legacy16BitStandard},
        {2020000018, Modes::Legacy16BitStandard, Modes::Legacy8BitExtended},
        {230000018, Modes::Legacy8BitStandard, Modes::Legacy8BitStandard},
    };
    for (const auto& [version, mode, stored] : cases) {
        camera->PatchMode.SetWithoutUndo(mode);
        Core::IO::Buffer record;
        Core::IO::MemoryStreamWriter writer(record);
        ProjectSerializationContext target;
        target.Version = version;
        camera->SerializeRecord(target, writer);
        ProjectDeserializationContext context;
        context.Version = version;
        Core::IO::MemoryStreamReader reader(record.data, record.length);
        const auto copy = Camera::Deserialize(context, reader, &project);
        ASSERT_TRUE(copy) << version;
        EXPECT_EQ(copy->PatchMode.Get(), stored) << version;
        // Another mode reads the channels differently, so the patch is dropped together with its
        // channel instead of letting unsuitable levels move the camera.
        EXPECT_EQ(copy->Patch.Get(), mode == stored ? universe : nullptr) << version;
        EXPECT_EQ(copy->Patch.Channel, mode == stored ? 7 : 0) << version;
    }
}

TEST(SimulatorViewTest, PicksWhatIsDrawnAtThePixel) {
    const float width = 300, height = 200;
    const auto view = SimulatorView::CreateDefault(nullptr, 1, {3, 4, 12}, {1, 1, 0});
    const Vector3f point{2, 0, 1};
    const Vector3f seen = view->Camera->GetViewMatrix().TransformPoint(point);
    const float slope = std::tan(view->Camera->VerticalFieldOfView * degree / 2);
    for (const auto type : {SimulatorView::Types::Live, SimulatorView::Types::Wireframe}) {
        view->Type.Edit() = type;
        // In perspective the scale depends on the depth of the point, which is -z in camera space.
        // An orthographic view has one scale throughout, that of the focal distance.
        const float distance = view->IsOrthographic() ? view->Camera->FocalDistance : -seen.z;
        const float scale = height / 2 / (distance * slope);
        // Pixel rows count downwards while y points up, hence the minus. The half pixel is
        // subtracted because pixel x covers the range from x to x + 1 and is meant by its centre.
        const float x = width / 2 + seen.x * scale - 0.5f, y = height / 2 - seen.y * scale - 0.5f;
        ExpectNear(view->PickPointOnPlane(x, y, width, height, point), point);
        const auto ray = view->GetPickRay(x, y, width, height);
        ASSERT_TRUE(ray);
        // With a direction of length 1, the length of the cross product is the distance between
        // the point and the line of the ray. The check below adds that the point lies ahead and
        // not behind.
        EXPECT_LT(ray->Direction.Normalized().Cross(point - ray->Origin).GetLength(), 1e-3f);
        EXPECT_GT(ray->Direction.Dot(point - ray->Origin), 0);
    }
    // A view without height has no proportions to work with, so there is no ray.
    EXPECT_FALSE(view->GetPickRay(0, 0, width, 0));
}

}  // namespace
}  // namespace Model::Base
