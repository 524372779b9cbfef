/*
 * Carries out what the navigator asks for while the user works on the view: camera moves,
 * selecting, moving, turning and scaling objects, shifting the pivot and aiming lamps.
 * BeginCameraChange and BeginTransform suspend the project's change notifications until
 * EndInteraction, so the calls must come in pairs. Changes to objects run through Transform, which
 * asks for an undo record only on the first step of an interaction. A snap is kept apart as the
 * coordinator's PreviewTransform until ApplyMoveSnap puts it into the objects.
 */
#include "UI/Windows/Simulator/SimulatorViewNavigatorHandler.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Application/Settings/Configuration.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"
#include "Model/Base/Dmx/DmxUniverseFeedbackBuffer.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/MaterialOperations.h"
#include "Model/Operations/PropertyOperations.h"
#include "Model/Operations/SelectPicked.h"
#include "Model/Operations/SelectionQueries.h"
#include "Model/Operations/TransformOperation.h"
#include "UI/Support/Control/ControlPane.h"
#include "UI/Support/Editing/SelectablesDragAndDrop.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Support/Show/ConsoleLink.h"
#include "UI/Windows/Panes/InformationWindow.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::radiansPerDegree;
using Model::Base::TransformationMode;
using Model::Base::TransformationTarget;
using Model::Base::Selection::PickMode;
namespace Operations = Model::Operations;
namespace Units = Core::Types::Units;

namespace {

// For each pixel of a drag
constexpr float orbitAngle = 0.5f * radiansPerDegree, lookAngle = 0.25f * radiansPerDegree;

// In degrees; Zoom clamps the camera's vertical field of view to this range.
constexpr float minFieldOfView = 0.1f, maxFieldOfView = 120;

// The index picks the axis in a matrix, the member pointer picks it in a vector. Both must mean
// the same axis, as Scale uses them side by side.
struct PlanAxis {
    String name;
    int index;
    float Vector3f::*coordinate;
};
struct PlanAxes {
    PlanAxis horizontal, vertical;
    bool growsDownwards;  // the vertical one; the other grows to the right
};

// Seen from the top, X runs to the right and Z downwards. The front has X and Y, the remaining
// aligned plans Z and Y, with Y growing upwards. None when the view is not an aligned plan.
std::optional<PlanAxes> GetPlanAxes(const Model::Base::SimulatorView& view) {
    const PlanAxis x{U"X", 0, &Vector3f::x}, y{U"Y", 1, &Vector3f::y}, z{U"Z", 2, &Vector3f::z};
    const auto plan = view.GetAlignedPlotView();
    if (!plan)
        return {};
    if (plan == TransformationTarget::PlotTop)
        return PlanAxes{x, z, true};
    return PlanAxes{plan == TransformationTarget::PlotFront ? x : z, y, false};
}

// Moves the two corners as single points. That holds for shifts and for scaling along the axes,
// which are what the callers pass; after a turn these points would no longer span the box.
void Apply(const Matrix4f& matrix, Support::SelectionBounds& bounds) {
    for (Vector3f* point : {&bounds.box.minimum, &bounds.box.maximum, &bounds.pivot})
        point->Transform(matrix);
}

// Clicks on these select them also while lamps are being aimed.
bool IsLampOrFocusPlane(const Model::Base::Object* object) {
    return object->Kind == Model::Base::ObjectKind::FocusPlane ||
           As<Model::Base::LightingFixture>(object);
}

}  // namespace

Model::Base::Camera& SimulatorViewNavigatorHandler::GetCamera() const {
    return *window.view.Camera.Get();
}

void SimulatorViewNavigatorHandler::BeginInteraction() {
    // Cleared before the preview becomes active, so that no frame shows the transform of an
    // earlier interaction.
    window.services.coordinator.PreviewTransform = {};
    window.services.coordinator.PreviewActive = true;
    window.project.SetChangeNotificationSuspended(true);
}

void SimulatorViewNavigatorHandler::EndInteraction() {
    window.snapping.Reset();
    // The preview is off before the handlers hear of its end, and change notifications resume only
    // after they have been told.
    window.services.coordinator.PreviewActive = false;
    window.services.coordinator.Tell(&Support::ProjectCoordinatorHandler::HandlePreviewEnded);
    window.project.SetChangeNotificationSuspended(false);
}

void SimulatorViewNavigatorHandler::BeginCameraChange() {
    BeginInteraction();
    // MoveCamera adds each step of the drag to this pose, not to the one the camera shows.
    navigationCamera = GetCamera().GetPose();
}

void SimulatorViewNavigatorHandler::MoveCamera(NavigationType type, Point delta) {
    const float pixel = window.camera.GetPixelSize();
    // A drag of 100 pixels to the right orbits by -50 degrees, or turns the look by 25. Other
    // kinds shift the camera by the size of a pixel in the scene.
    if (type == NavigationType::Orbit)
        navigationCamera.Orbit(-delta.x * orbitAngle, delta.y * orbitAngle);
    else if (type == NavigationType::LookAround)
        navigationCamera.LookAround(delta.x * lookAngle, -delta.y * lookAngle);
    else
        navigationCamera.Translate(-delta.x * pixel, delta.y * pixel);

    // Only the copy is snapped. If the snapped pose were kept, each small step would start from
    // the axis again and a slow drag could hardly leave it.
    Model::Base::CameraPose shown = navigationCamera;
    if (type == NavigationType::Orbit && window.view.IsOrthographic())
        shown.SnapToAxisView();
    GetCamera().SetPose(shown);
    window.camera.ClearStaleSwing();
    Invalidate();
}

void SimulatorViewNavigatorHandler::ZoomAtPoint(NavigationType type, Point point, int32_t amount) {
    // Looking around zooms by the field of view, without moving the camera, so there is no point
    // to move towards.
    if (type == NavigationType::LookAround ||
        !window.services.configuration.ZoomToCursor.GetValue())
        return Zoom(type, amount);
    const auto [width, height] = window.camera.GetSize();
    // The offset counts from the middle of the window: in one of 800 x 600, the point (500, 200)
    // gives (100, -100). Dividing by a float keeps the half pixel of odd sizes.
    GetCamera().ZoomTowards(
        amount * window.camera.GetPixelSize(),
        window.camera.PixelDeltaToWorld(point.x - width / 2.0f, point.y - height / 2.0f));
    Invalidate();
}

void SimulatorViewNavigatorHandler::Zoom(NavigationType type, int32_t amount) {
    Model::Base::Camera& camera = GetCamera();
    const float step = amount * window.camera.GetPixelSize();
    if (type == NavigationType::FreeFlight) {
        camera.MoveAlongViewAxis(-step);
    } else if (type == NavigationType::Orbit) {
        camera.Zoom(-step);
    } else {
        const float degrees = camera.VerticalFieldOfView;
        // The step shrinks with the angle, so a narrow view does not jump. An amount of 10 takes 1
        // degree off 90, but only about 0.09 off 10. Negative amounts widen the view.
        const float narrowed = degrees - 0.1f * amount * std::tan(degrees / 2 * radiansPerDegree);
        camera.VerticalFieldOfView.Set(std::clamp(narrowed, minFieldOfView, maxFieldOfView), false);
    }
    Invalidate();
}

bool SimulatorViewNavigatorHandler::SelectInRectangle(const PickRectangle& rectangle) {
    // Equal corners mean a click on a single object. ViewMatrix is still missing here; PickInRect
    // fills it in below, before the options are used.
    Model::Base::Selection::PickOptions options{
        .Mode = rectangle.mode,
        .Single = rectangle.from == rectangle.to,
        .TopLevel = rectangle.mode == PickMode::Replace || rectangle.mode == PickMode::Add,
        .LeftToRight = rectangle.leftToRight};
    const auto* picked = window.frame.PickInRect(
        rectangle.from, rectangle.to, {.includeAll = rectangle.includeAll}, &options.ViewMatrix);
    if (!picked)
        return false;
    // The hits are copied because the list belongs to the frame and is overwritten by its next
    // pick.
    std::vector<Model::Base::Selection::ObjectEntry> hits;
    for (const auto& [object, depth] : *picked)
        hits.push_back({object, depth});
    // PickInRect has released its read lock by now; the write lock is taken only for the change of
    // the selection.
    const Model::Base::DocumentWriteTransactionLock lock(&window.project);
    Model::Base::Selection::SelectPicked(window.project, std::move(hits), options);
    // Tells whether anything was hit, not whether the selection changed. The count comes from the
    // frame's list, since hits has been moved away.
    return picked->GetCount() > 0;
}

bool SimulatorViewNavigatorHandler::BeginTransform() {
    BeginInteraction();
    // Makes the next Transform the one that records undo.
    transformed = false;
    moveTotal = {};
    window.navigator->SetHintText({});
    return true;
}

void SimulatorViewNavigatorHandler::Transform(const Matrix4f& matrix, TransformationMode mode) {
    // True on the first call after BeginTransform and false from then on, so a drag of many steps
    // is undone as one. A snap applied at its end joins the same step.
    const bool recordUndo = !std::exchange(transformed, true);
    const EditMode editMode = window.selection.GetEditMode();
    // Mapping mode transforms the material mapping and leaves the objects alone. In modes other
    // than the three named here nothing is changed.
    if (editMode == EditMode::MaterialMapping) {
        Operations::TransformMaterialMappingOperation::Execute(window.project, matrix, recordUndo);
    } else if (editMode == EditMode::Normal || editMode == EditMode::Focus) {
        // The plot positions are the target only while the plot is being adjusted in an aligned
        // plan; otherwise the objects move in the scene.
        const auto plot =
            window.selection.IsAdjustingPlot() ? window.view.GetAlignedPlotView() : std::nullopt;
        Operations::TransformOperation::Execute(
            window.project, matrix,
            {.Target = plot.value_or(TransformationTarget::Scene),
             .Mode = mode,
             .RecordUndo = recordUndo});
    }
    Invalidate();
}

void SimulatorViewNavigatorHandler::ShowHint(const String& format, const Vector3f& lengths) {
    const auto axes = GetPlanAxes(window.view);
    if (!axes)
        return window.navigator->SetHintText({});
    // The format can use four arguments: name and length of the horizontal axis, then of the
    // vertical one. In the top plan, lengths of (2, 5, 1) give X with 2 and Z with 1, and the 5 is
    // left out.
    String::Formatter text(format);
    for (const PlanAxis& axis : {axes->horizontal, axes->vertical})
        text.AddArgument(axis.name).AddArgument(
            Units::Format(lengths.*axis.coordinate, Units::Kind::Length));
    window.navigator->SetHintText(text.ToString());
}

void SimulatorViewNavigatorHandler::MoveAlongPlane(Point from, Point to,
                                                   const Core::Types::Plane& plane,
                                                   SelectionBounds& bounds) {
    // Both pixels are projected onto the same plane, so the selection keeps up with the pointer.
    // If either misses the plane, this step is skipped.
    const auto start = FindPointOnPlane(from, plane), end = FindPointOnPlane(to, plane);
    if (start && end)
        MoveSelection(*end - *start, bounds);
}

// None along the plane, and beyond its horizon.
std::optional<Vector3f> SimulatorViewNavigatorHandler::FindPointOnPlane(
    Point pixel, const Core::Types::Plane& plane) const {
    const auto [width, height] = window.camera.GetSize();
    const auto ray = window.view.GetPickRay(pixel.x, pixel.y, width, height);
    if (!ray)
        return {};
    const Vector3f direction = ray->Direction.Normalized();
    const float approach = plane.normal.Dot(direction);
    // The ray runs nearly along the plane, and dividing by so small a value would give a useless
    // distance.
    if (std::abs(approach) < 1e-6f)
        return {};
    // With the eye 5 above a level plane and looking straight down, approach is -1 and the
    // distance is -5 / -1 = 5.
    const float distance = -plane.GetDistance(ray->Origin) / approach;
    const Vector3f point = ray->Origin + direction * distance;
    // In perspective a negative distance lies behind the eye. An orthographic ray may start beyond
    // the plane, so there it still counts.
    if (!point.IsFinite() || (distance < 0 && !window.view.IsOrthographic()))
        return {};
    return point;
}

void SimulatorViewNavigatorHandler::MoveInViewPlane(Point delta, SelectionBounds& bounds) {
    MoveSelection(window.camera.PixelDeltaToWorld(delta.x, delta.y), bounds);
}

void SimulatorViewNavigatorHandler::MoveSelection(const Vector3f& delta, SelectionBounds& bounds) {
    const Matrix4f move = Matrix4f::FromTranslation(delta);
    Transform(move, TransformationMode::World);
    // The navigator's bounds follow the objects, so that the next step starts from where they are
    // now.
    Apply(move, bounds);
    // Each delta is one step only; the sum since BeginTransform is what the hint shows. Steps of
    // 0.2 and 0.3 read as 0.5.
    moveTotal += delta;
    ShowHint(U"Δ{0} {1}, Δ{2} {3}", moveTotal);
}

bool SimulatorViewNavigatorHandler::SnapMove() {
    const auto snap = window.snapping.SnapObjects(Model::Base::VisitorFilter::Selected);
    // The objects stay where they are; only the preview changes. Without a snap the default matrix
    // replaces the one found before.
    window.services.coordinator.PreviewTransform = snap.value_or(Matrix4f());
    Invalidate();
    return snap.has_value();
}

void SimulatorViewNavigatorHandler::ClearMoveSnap() {
    window.snapping.Reset();
    window.services.coordinator.PreviewTransform = {};
}

void SimulatorViewNavigatorHandler::ApplyMoveSnap() {
    Transform(window.services.coordinator.PreviewTransform, TransformationMode::World);
    window.selection.RefreshSelectionState(true, false);
}

// Begins no interaction, unlike BeginTransform, because MovePivot changes only the pivot it is
// given.
bool SimulatorViewNavigatorHandler::BeginMovePivot() {
    window.navigator->SetHintText({});
    return true;
}

void SimulatorViewNavigatorHandler::MovePivot(Point delta, Vector3f& pivot) {
    pivot += window.camera.PixelDeltaToWorld(delta.x, delta.y);
    // Shows where the pivot is, not how far it went, hence no delta signs.
    ShowHint(U"{0} {1}, {2} {3}", pivot);
    Invalidate();
}

std::optional<Vector3f> SimulatorViewNavigatorHandler::SnapPivot(const Vector3f& pivot) {
    // Asked for in either case, so that indicators also disappear when there is no snap.
    Invalidate();
    if (const auto snap = window.snapping.SnapPoint(pivot))
        return snap->TransformPoint(pivot);
    return {};
}

void SimulatorViewNavigatorHandler::Rotate(float angle, bool individually,
                                           SelectionBounds& bounds) {
    // This axis points from the scene towards the viewer, so the objects turn in the plane of the
    // screen.
    const Vector3f towardsEye = GetCamera().GetSceneTransformation().GetRow(2);
    // Turned individually, the objects get a rotation without a pivot, in local mode. Otherwise
    // all of them turn around the pivot of the selection.
    if (individually)
        Transform(Model::Base::MakeRotation(towardsEye, angle), TransformationMode::Local);
    else
        Transform(Model::Base::MakeRotation(towardsEye, angle, bounds.pivot),
                  TransformationMode::World);
    // Adds up the steps in radians; the hint converts the total to degrees.
    bounds.pivotAngle += angle;
    window.navigator->SetHintText(
        Units::Format(bounds.pivotAngle / radiansPerDegree, Units::Kind::Angle));
}

// Spreads the objects; each keeps its size.
void SimulatorViewNavigatorHandler::Scale(Support::FrameCorner corner, Vector2f factors,
                                          SelectionBounds& bounds) {
    const auto axes = GetPlanAxes(window.view);
    if (!axes)
        return;
    Matrix4f scale;
    const auto stretch = [&](const PlanAxis& axis, float factor, bool maximumStays) {
        const float anchor =
            (maximumStays ? bounds.box.maximum : bounds.box.minimum).*axis.coordinate;
        scale.m[axis.index][axis.index] = factor;
        // Keeps the anchor in place. With an anchor of 2 and a factor of 1.5 the shift is 2 - 3 =
        // -1, so 2 stays 2 while 4 becomes 5.
        scale.m[3][axis.index] = anchor - anchor * factor;
    };
    stretch(axes->horizontal, factors.x, corner.isLeft);
    // The edge opposite the dragged corner stays. In the top plan Z grows downwards, so dragging a
    // top corner holds the maximum; where Y grows upwards, the same corner holds the minimum.
    stretch(axes->vertical, factors.y, corner.isTop == axes->growsDownwards);
    Transform(scale, TransformationMode::Position);
    Apply(scale, bounds);
    // The bounds are already scaled here, so the hint gives the new width and height.
    ShowHint(U"{1} x {3}", bounds.box.maximum - bounds.box.minimum);
}

bool SimulatorViewNavigatorHandler::CanFocus() {
    // More than a query: it also arms the undo record for the next FocusAt.
    focusStarting = window.view.HasSolidFaces();
    return focusStarting;
}

bool SimulatorViewNavigatorHandler::CanFocusAt(Point point) {
    auto* picked = CanFocus() ? window.frame.PickInRect(point, point, {}) : nullptr;
    if (!picked)
        return false;
    // Narrows the frame's own list in place, which is allowed until the next pick. A lamp or focus
    // plane left in it means that the click should select and not aim.
    picked->RetainIf(IsLampOrFocusPlane);
    return picked->GetCount() == 0;
}

void SimulatorViewNavigatorHandler::FocusAt(Point point) {
    Core::Windows::SetCursor(Core::Windows::Cursor::Cross);
    const auto target = window.frame.PickAtPixel(point);
    if (!target)
        return;
    Model::Base::DmxUniverseFeedbackBuffer feedback;
    // The flag is used up only here, after a point was found. A pixel that shows nothing leaves it
    // set, so the first real aim still records undo.
    Operations::FocusOperation::Execute(window.project, *target, &feedback,
                                        std::exchange(focusStarting, false));
    // With a console link the DMX values go to the console; without one they are applied to the
    // universes here.
    if (Support::ConsoleLink* link = window.services.consoleLink)
        link->SendDmxFeedback(feedback);
    else
        feedback.ApplyToUniverses();
    Invalidate();
}

void SimulatorViewNavigatorHandler::EndFocus() {
    Core::Windows::SetCursor(Core::Windows::Cursor::Arrow);
}

void SimulatorViewNavigatorHandler::Invalidate() {
    window.RequestRedraw();
}

void SimulatorViewNavigatorHandler::HandlePlotAdjustmentsChanged() {
    window.selection.RefreshSelectionState(true, false);
}

void SimulatorViewNavigatorHandler::DragSelection() {
    using Support::SelectablesDragAndDrop;
    Core::Windows::DragAndDrop::Begin(
        window, SelectablesDragAndDrop::Create(
                    window.project, SelectablesDragAndDrop::Origins::SimulatorView, true));
}

void SimulatorViewNavigatorHandler::ShowSelectionInformation() {
    InformationWindow::Show(window,
                            Operations::GetSelectionInformationOperation::Execute(window.project)
                                .FormatSelectionInformation());
}

void SimulatorViewNavigatorHandler::ExitEditMode() {
    // The mode is set before the refresh, so the selection state is worked out for normal editing.
    window.selection.SetEditMode(EditMode::Normal);
    window.selection.RefreshSelectionState(true, false);
}

void SimulatorViewNavigatorHandler::ShowInsertionPoint() {
    window.ShowInsertionPointDialog();
}

void SimulatorViewNavigatorHandler::ToggleControlPane() {
    window.controlPane->Toggle();
}

}  // namespace UI::Windows
