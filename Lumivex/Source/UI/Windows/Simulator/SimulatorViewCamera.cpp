/*
 * Turns pixels of a simulator view into world distances and points, and moves the view's camera to
 * object axes or stored positions. SetSize has to come first, because the conversions depend on
 * the size in pixels. In views aligned to a plan the world axes replace those of the camera.
 * SwingTo remembers the direction it ends with, and ClearStaleSwing forgets it once the camera has
 * turned away.
 */
#include "UI/Windows/Simulator/SimulatorViewCamera.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/CameraPosition.h"
#include "Model/Base/Views/SimulatorView.h"

namespace UI::Windows {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::CameraPose;
using Model::Base::CameraPosition;
using Model::Base::TransformationTarget;

namespace {

constexpr float degree = std::numbers::pi_v<float> / 180;

// Row 2 points backwards out of the view, so the camera looks along its negative.
Vector3f GetDirection(const Model::Base::Camera& camera) {
    return -camera.GetSceneTransformation().GetRow(2);
}

}  // namespace

void SimulatorViewCamera::SetSize(Size newSize) {
    size = newSize;
    view.Camera->ViewAspectRatio = GetAspectRatio();
}

float SimulatorViewCamera::GetAspectRatio() const {
    return size.height > 0 ? float(size.width) / size.height : 1;
}

float SimulatorViewCamera::GetPixelSize() const {
    // World units per pixel: a view 10 units high on 500 pixels gives 0.02. Without a height it is
    // 0, so pixel distances become no movement.
    return size.height > 0 ? view.Camera->GetViewHeight() / size.height : 0;
}

bool SimulatorViewCamera::IsAxisAligned() const {
    return view.GetAlignedPlotView().has_value();
}

Vector3f SimulatorViewCamera::PixelToPlanePoint(float x, float y, const Vector3f& reference) const {
    const auto plan = view.GetAlignedPlotView();
    if (!plan)
        return reference;
    // The focus point lies at the middle of the view, so the pixel is measured from there. The
    // coordinate along the line of sight cannot be told from a pixel and comes from the reference.
    const Vector3f point = view.Camera->GetPose().GetFocusPoint() +
                           PixelDeltaToWorld(x - size.width / 2, y - size.height / 2);
    return {plan == TransformationTarget::PlotSection ? reference.x : point.x,
            plan == TransformationTarget::PlotTop ? reference.y : point.y,
            plan == TransformationTarget::PlotFront ? reference.z : point.z};
}

Vector3f SimulatorViewCamera::PixelDeltaToWorld(float dx, float dy) const {
    // Pixels count downwards, hence the minus. At 0.02 units per pixel, 50 right and 100 up are 1
    // and 2, which in the top plan is (1, 0, -2).
    const float right = dx * GetPixelSize(), up = -dy * GetPixelSize();
    // Plans are drawn exactly along an axis, also where the camera is a little off.
    const auto plan = view.GetAlignedPlotView();
    if (plan == TransformationTarget::PlotTop)
        return {right, 0, -up};
    if (plan == TransformationTarget::PlotFront)
        return {right, up, 0};
    if (plan == TransformationTarget::PlotSection)
        return {0, up, right};
    const Matrix4f& camera = view.Camera->GetSceneTransformation();
    return camera.GetRow(0) * right + camera.GetRow(1) * up;
}

Matrix4f SimulatorViewCamera::GetNearestOrientation(const Matrix4f& frame) const {
    const Vector3f x = frame.GetRow(0), y = frame.GetRow(1), z = frame.GetRow(2);
    // One right-handed set for each of the six directions along the axes, with an upright choice
    // for the two that look along y.
    const struct Axes {
        Vector3f right, up, back;
    } candidates[] = {{-z, y, x}, {z, y, -x}, {x, -z, y}, {x, z, -y}, {x, y, z}, {-x, y, -z}};
    const Vector3f direction = GetDirection(*view.Camera.Get());
    // The camera looks against its back axis, so the smallest product is the best match. Looking
    // along (0, -0.6, -0.8) gives -0.6 for y and -0.8 for z, and z is taken.
    const Axes& nearest = *std::ranges::min_element(
        candidates, {}, [&](const Axes& axes) { return axes.back.Dot(direction); });
    Matrix4f orientation;
    orientation.SetRow(0, nearest.right);
    orientation.SetRow(1, nearest.up);
    orientation.SetRow(2, nearest.back);
    return orientation;
}

void SimulatorViewCamera::SwingTo(const Matrix4f& frame) {
    Matrix4f axes = frame.WithoutScale();
    // Axes that are flattened or not finite give no usable orientation, so the camera stays as it
    // is.
    if (!axes.IsFinite() || std::abs(axes.Determinant()) < 0.001f)
        return;
    // The axes of a mirrored or sheared object would make a camera that is so too.
    axes.SetRow(0, axes.GetRow(1).Cross(axes.GetRow(2)).Normalized());
    // Uses the new x axis, so it must come after it.
    axes.SetRow(1, axes.GetRow(2).Cross(axes.GetRow(0)));
    const CameraPose pose = view.Camera->GetPose();
    view.Camera->SetFocus(GetNearestOrientation(axes), pose.GetFocusPoint(), pose.FocalDistance);
    // Read after the camera has been set, so that ClearStaleSwing compares with the direction
    // really reached.
    swingDirection = GetDirection(*view.Camera.Get());
}

void SimulatorViewCamera::ClearStaleSwing() {
    // A turn of up to one degree still counts as the same direction.
    if (swingDirection &&
        Vector3f::AngleBetween(*swingDirection, GetDirection(*view.Camera.Get())) > degree)
        swingDirection.reset();
}

void SimulatorViewCamera::RecallCameraPosition(uint32_t index) {
    const auto& positions = view.GetProject()->CameraPositions;
    if (index < positions.GetCount())
        view.Camera->SetPose({positions[index]->Transformation, positions[index]->FocalDistance});
}

void SimulatorViewCamera::StoreCameraPosition(uint32_t index) {
    Model::Base::Project& project = *view.GetProject();
    const Model::Base::DocumentWriteTransactionLock lock(&project);
    // Fills the gap up to the index: storing at 3 with one position present adds three.
    while (project.CameraPositions.GetCount() <= index)
        project.CameraPositions.Add(std::make_unique<CameraPosition>(&project));
    const CameraPose pose = view.Camera->GetPose();
    project.CameraPositions[index]->Transformation.Set(pose.Transformation, true);
    project.CameraPositions[index]->FocalDistance.Set(pose.FocalDistance, true);
}

}  // namespace UI::Windows
