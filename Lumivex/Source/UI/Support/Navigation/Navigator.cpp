/*
 * Turns pointer, key and gesture input into calls of the handler, one mode at a time. Press
 * chooses the mode and BeginMode announces it, MovePointer reports the steps, and Release commits
 * the result before EndMode closes the mode. Snapping, and focusing after the press, are only
 * marked as due during a drag and asked for in PrepareFrame. A drag keeps its raw total apart from
 * what it has reported, so that a modifier can reshape it midway.
 */
#include "UI/Support/Navigation/Navigator.h"

#include <cmath>
#include <utility>

#include "Application/Settings/Configuration.h"
#include "Core/Windows/KeyBinding.h"
#include "Model/Base/Fixtures/Rotations.h"
#include "UI/Support/Navigation/NavigatorButtonStrip.h"
#include "UI/Support/Navigation/NavigatorHandler.h"
#include "UI/Support/Navigation/ViewCube.h"

namespace UI::Support {

using Core::Types::Composite::Vector2f;
using Core::Windows::AltKey;
using Core::Windows::CtrlKey;
using Core::Windows::ShiftKey;
using Grip = SelectionFrame::Grip;

namespace {

// As a trackpad would send them, though no host does; twoAxisScroll is the step of its pan.
constexpr auto wheelBegin = MouseEvent(8), wheelEnd = MouseEvent(10);
constexpr auto panBegin = MouseEvent(11), panEnd = MouseEvent(13);
constexpr auto pinchBegin = MouseEvent(14), pinch = MouseEvent(15), pinchEnd = MouseEvent(16);

// Pixels of a drag for one unit of their deltas
constexpr float wheelPixels = 40, panPixels = 10;

// Pixels at 96 dpi
constexpr int32_t smallestBand = 4;
// The release zone is wider so that a step back still counts when it leaves the first zone: from
// 10 to 30 pixels off the edge, it lets the pointer go.
constexpr int32_t slideZone = 25, slideReleaseZone = 50;

Point operator+(Point a, Point b) {
    return {a.x + b.x, a.y + b.y};
}

Point operator-(Point a, Point b) {
    return {a.x - b.x, a.y - b.y};
}

// Whether the point is that near to an edge, and the direction leads across this edge.
bool PointsOverEdge(Point point, Point direction, Size size, int32_t zone) {
    // In a view 800 wide with a zone of 25, x = 775 is near the right edge and 774 is not. Points
    // beyond the edge count too.
    return (point.x < zone && direction.x < 0) ||
           (point.x >= size.width - zone && direction.x > 0) ||
           (point.y < zone && direction.y < 0) ||
           (point.y >= size.height - zone && direction.y > 0);
}

}  // namespace

Core::Types::Ref<Navigator> Navigator::Create(GxUiSpace& space, NavigatorHandler& handler,
                                              const Application::Configuration& configuration) {
    return new Navigator(space, handler, configuration);
}

Navigator::Navigator(GxUiSpace& space, NavigatorHandler& handler,
                     const Application::Configuration& configuration)
    : GxUiWindow(space, nullptr),
      handler(handler),
      configuration(configuration),
      selection(space, configuration) {
    CreateEditingStrip();
    CreateSelectionStrip();
    CreateViewStrip();
    UpdateSelection();
}

Navigator::~Navigator() = default;

void Navigator::SetSize(int32_t width, int32_t height) {
    SetRect(MakeRect({}, {width, height}));
    PlaceViewNavigator();
}

void Navigator::SetSelection(const Core::Types::BoundingBox& box, uint32_t flags, bool recentre) {
    // A new or recentred selection gets its pivot in the middle of the box; otherwise the pivot
    // stays where it is while the box changes. The test has to precede the new box and flags,
    // since it asks about the previous selection.
    if (recentre || !HasSelection())
        selection.bounds = {.pivot = (box.minimum + box.maximum) / 2};
    selection.bounds.box = box;
    selection.flags = flags;
    editingStrip->UpdateOptions(flags);
    selectionStrip->UpdateOptions(flags);
    UpdateSelection();
}

void Navigator::ClearSelection(uint32_t flags) {
    selection.bounds = {};
    selection.flags = flags;
    UpdateSelection();
}

void Navigator::PrepareFrame() {
    // However many moves arrive between two frames, the handler gets at most one query, for the
    // latest state.
    if (!std::exchange(isQueryDue, false))
        return;
    if (mode == Mode::Focus)
        handler.FocusAt(current);
    else if (mode == Mode::Move && MaySnap())
        moveSnapped = handler.SnapMove();
    else if (mode == Mode::MovePivot && MaySnap())
        snappedPivot = handler.SnapPivot(selection.bounds.pivot);
}

void Navigator::Update(const NavigatorCamera& newCamera) {
    camera = newCamera;
    viewCube->orientation = camera.viewRotation;
    // The cube shall only turn with the camera, not shift.
    viewCube->orientation.SetTranslation({});
    UpdateNavigateButton();
    UpdateSelection();
}

bool Navigator::BeginMode(Mode newMode) {
    // False when another mode is running or the handler refuses; the mode then stays as it was,
    // and callers must not assume that it has begun.
    if (mode != Mode::Idle || !AnnounceBegin(newMode))
        return false;
    mode = newMode;
    // Remains of the last drag would otherwise go into the first step of this one.
    accumulated = lastReported = edgeCarry = {};
    rotation = lastRotation = 0;
    // Only a move without a face may slide at the edges. It opens a camera change within the move,
    // which EndMode closes.
    edgePanningArmed = mode == Mode::Move && !grip.face && configuration.SlidingEdges.GetValue();
    if (edgePanningArmed)
        handler.BeginCameraChange();
    UpdateSelection();
    handler.Invalidate();
    return true;
}

bool Navigator::AnnounceBegin(Mode newMode) {
    switch (newMode) {
        case Mode::Navigate:
        case Mode::NavigateAroundSelection:
            handler.BeginCameraChange();
            return true;
        case Mode::Zoom:
        case Mode::ZoomAroundSelection:
            handler.BeginZoom();
            return true;
        case Mode::Move:
            return handler.BeginMove();
        case Mode::MovePivot:
            return handler.BeginMovePivot();
        case Mode::Rotate:
        case Mode::RotateEach:
            return handler.BeginRotate();
        case Mode::Scale:
            return handler.BeginScale();
        // Selecting and focusing need no consent, though AnnounceEnd does report the end of a
        // focus.
        default:
            return true;
    }
}

void Navigator::EndMode() {
    pointerLock.reset();
    isQueryDue = moveSnapped = false;
    snappedPivot.reset();
    // The camera change was opened after the move, so it closes before it.
    if (std::exchange(edgePanningArmed, false))
        handler.EndCameraChange();
    // The mode is already idle when the handler hears of the end, so a call back from there finds
    // no mode running.
    AnnounceEnd(std::exchange(mode, Mode::Idle));
    UpdateSelection();
    handler.Invalidate();
}

void Navigator::AnnounceEnd(Mode oldMode) {
    switch (oldMode) {
        case Mode::Navigate:
        case Mode::NavigateAroundSelection:
            return handler.EndCameraChange();
        case Mode::Zoom:
        case Mode::ZoomAroundSelection:
            return handler.EndZoom();
        case Mode::Move:
            return handler.EndMove();
        case Mode::MovePivot:
            return handler.EndMovePivot();
        case Mode::Rotate:
        case Mode::RotateEach:
            return handler.EndRotate();
        case Mode::Scale:
            return handler.EndScale();
        case Mode::Focus:
            return handler.EndFocus();
        default:
            return;
    }
}

NavigationType Navigator::GetNavigationType(uint32_t heldKeys) const {
    // Around the selection the keys make no difference.
    if (mode == Mode::NavigateAroundSelection || mode == Mode::ZoomAroundSelection)
        return NavigationType::Orbit;
    // Other modifiers are ignored. Shift and Ctrl together equal neither key alone and so give the
    // default.
    heldKeys &= ShiftKey | CtrlKey;
    if (heldKeys == CtrlKey)
        return NavigationType::LookAround;
    const bool fliesByDefault = configuration.FreeFlightNavigation.GetValue();
    // Shift swaps the default: where free flight is configured it gives an orbit, and the reverse.
    return fliesByDefault != (heldKeys == ShiftKey) ? NavigationType::FreeFlight
                                                    : NavigationType::Orbit;
}

bool Navigator::OnKey(uint32_t key, bool down, uint32_t newModifiers) {
    // A window that loses the focus reports the release of no key in particular.
    if (key == Core::Windows::SpecialKeys::Tab || (key == 0 && !down))
        tabHeld = down;
    SetModifiers(newModifiers);
    // A selection reads the keys only at its release and a focus not at all, so neither needs a
    // redraw for them.
    const bool isSelecting = mode == Mode::Select || mode == Mode::SelectDeeper;
    if (key != Core::Windows::SpecialKeys::ShiftOrCtrl || mode == Mode::Idle ||
        mode == Mode::Focus || isSelecting)
        return false;
    handler.Invalidate();
    return true;
}

// A drag follows at once, without waiting for the pointer.
void Navigator::SetModifiers(uint32_t newModifiers) {
    // The exclusive or leaves the keys that went down or up.
    const uint32_t changed = std::exchange(modifiers, newModifiers) ^ newModifiers;
    if (!IsManipulating() || !(changed & (ShiftKey | CtrlKey)))
        return;
    // A snap found under the old keys must not survive to the release; the next PrepareFrame
    // decides anew through MaySnap.
    WithdrawSnap();
    // Only Shift changes the drag itself, by its axis or its angle steps. Ctrl merely suspends
    // snapping.
    if (changed & ShiftKey)
        UpdateDrag();
    isQueryDue = true;
}

bool Navigator::OnMouse(const GxUiMouseEvent& event) {
    switch (event.kind) {
        case MouseEvent::LeftDown:
        case MouseEvent::LeftDoubleClick:
        case MouseEvent::MiddleDown:
        case MouseEvent::RightDown:
            Press(event);
            return true;
        case MouseEvent::Move:
            SetModifiers(event.modifiers);  // no key is reported while Alt is held
            MovePointer(event.point);
            return true;
        case MouseEvent::LeftUp:
        case MouseEvent::MiddleUp:
        case MouseEvent::RightUp:
            // The release of any button ends the mode, even if another one began it.
            Release(event.modifiers);
            return true;
        default:
            return HandleGesture(event);
    }
}

void Navigator::Press(const GxUiMouseEvent& event) {
    // A second button pressed during a drag changes nothing.
    if (mode != Mode::Idle)
        return;
    press = current = event.point;
    modifiers = event.modifiers;
    grip = {};
    if (event.kind == MouseEvent::RightDown) {
        if ((selection.flags & NavigatorFlags::RightButtonFocuses) && handler.CanFocus())
            BeginFocus();
    } else if (event.kind == MouseEvent::MiddleDown || (modifiers & AltKey)) {
        // This cannot fail, as the mode is idle and the handler has no say in navigation, so the
        // lock always belongs to a running mode.
        BeginMode(Mode::Navigate);
        pointerLock.emplace(space.host);
    } else {
        PressLeft(event.kind == MouseEvent::LeftDoubleClick);
    }
}

// With Shift or Ctrl, and as a double click, it reaches through the selection's frame.
void Navigator::PressLeft(bool isDoubleClick) {
    if (!isDoubleClick && !(modifiers & (ShiftKey | CtrlKey)))
        grip = selection.HitTest(press);
    // A grip comes before a focus by click, and that before a selection. Press has cleared the
    // grip, so a press that skips the hit test finds none.
    if (grip.part != Grip::None)
        TakeGrip();
    else if ((selection.flags & NavigatorFlags::ClickFocuses) && handler.CanFocusAt(press))
        BeginFocus();
    else
        BeginMode(isDoubleClick ? Mode::SelectDeeper : Mode::Select);
}

// Any other part moves the selection. If the flags forbid this or the handler refuses, the mode
// stays idle and the rest of the drag has no effect.
void Navigator::TakeGrip() {
    if (grip.part == Grip::Pivot)
        BeginMode(Mode::MovePivot);
    else if (grip.part == Grip::InnerBand)
        BeginMode(Mode::Rotate);
    else if (grip.part == Grip::OuterBand)
        BeginMode(Mode::RotateEach);
    else if (grip.part == Grip::Corner)
        BeginMode(Mode::Scale);
    else if (selection.flags & NavigatorFlags::Move)
        BeginMode(Mode::Move);
}

void Navigator::BeginFocus() {
    BeginMode(Mode::Focus);
    // The first focus does not wait for a frame; later moves go through PrepareFrame.
    handler.FocusAt(press);
}

void Navigator::MovePointer(Point point) {
    const Point previous = std::exchange(current, point);
    switch (mode) {
        case Mode::Idle:
            return;
        case Mode::Select:
        case Mode::SelectDeeper:
            return handler.Invalidate();
        case Mode::Move:
        case Mode::MovePivot:
        case Mode::Scale:
            return DragSelection(point - previous);
        case Mode::Rotate:
        case Mode::RotateEach:
            // An angle depends on where both ends of the step lie around the anchor, so the step
            // alone would not do.
            return DragAnchor(previous);
        case Mode::Focus:
            isQueryDue = true;
            return handler.Invalidate();
        default:
            return DragCamera(point - previous);
    }
}

void Navigator::DragCamera(Point delta) {
    // Pixels count downwards, hence the minus for the zoom: 30 pixels up arrive as 30, or as -30
    // when the zoom is inverted.
    if (mode == Mode::Navigate || mode == Mode::NavigateAroundSelection)
        handler.MoveCamera(GetNavigationType(modifiers), delta);
    else if (mode == Mode::Zoom || mode == Mode::ZoomAroundSelection)
        handler.Zoom(GetNavigationType(modifiers), ToZoomAmount(-delta.y));
}

int32_t Navigator::ToZoomAmount(float upwards) const {
    return int32_t(configuration.InvertZoom.GetValue() ? -upwards : upwards);
}

void Navigator::DragSelection(Point delta) {
    // A pointer that is let go jumps back to where it was held.
    if (!pointerLock)
        delta = delta + std::exchange(edgeCarry, {});
    accumulated = accumulated + delta;
    UpdateDrag();
    isQueryDue = true;
    if (edgePanningArmed)
        SlideAtEdges(delta);
}

// Pushed against an edge of the view, the pointer stays and the camera follows the selection.
void Navigator::SlideAtEdges(Point delta) {
    if (!pointerLock) {
        // The move that reaches the edge only takes the lock; the camera slides from the next one
        // on.
        if (PointsOverEdge(current, delta, GetSize(), space.ToPixels(slideZone)))
            pointerLock.emplace(space.host);
        return;
    }
    // Sums the way of the held pointer. After 120 pixels the jump back arrives as -120, and
    // DragSelection adds the 120 again, so the selection does not jump.
    edgeCarry = edgeCarry + delta;
    // Serves twice: pointing over the edge, it shows that the pointer is being pulled away from
    // it, and otherwise it is the way to send the camera.
    const Point backwards = Point() - delta;
    if (PointsOverEdge(current, backwards, GetSize(), space.ToPixels(slideReleaseZone)))
        pointerLock.reset();
    else
        handler.MoveCamera(NavigationType::FreeFlight, backwards);
}

void Navigator::DragAnchor(Point previous) {
    const Vector2f centre = selection.GetAnchorCentre();
    // The y axis is flipped to point upwards, so that counterclockwise turns are positive.
    const Vector2f from{previous.x - centre.x, centre.y - previous.y};
    const Vector2f to{current.x - centre.x, centre.y - current.y};
    // The signed angle of this step, from minus to plus half a turn. Adding up the steps lets a
    // drag go round more than once; a pointer right on the centre adds 0.
    rotation += std::atan2(from.Cross(to), from.Dot(to));
    UpdateRotation();
}

// With Shift the drag keeps to the axis along which it has gone farther.
void Navigator::UpdateDrag() {
    if (mode == Mode::Rotate || mode == Mode::RotateEach)
        return UpdateRotation();
    Point total = accumulated;
    if (modifiers & ShiftKey)
        (std::abs(total.x) >= std::abs(total.y) ? total.y : total.x) = 0;
    // Only the difference to what has been reported goes out. If 30, 10 was reported and Shift is
    // then pressed, the total becomes 30, 0 and the step 0, -10 takes the sideways part back.
    Point step = total - lastReported;
    const Vector2f factors =
        mode == Mode::Scale ? selection.PullCorner(grip.corner, step) : Vector2f();
    if (step == Point())
        return;

    // A move along a face gets both ends of the step in pixels, with the start reckoned back from
    // the pointer, so that Shift restricts it too.
    SelectionBounds& bounds = selection.bounds;
    if (mode == Mode::Scale)
        handler.Scale(grip.corner, factors, bounds);
    else if (mode == Mode::MovePivot)
        handler.MovePivot(step, bounds.pivot);
    else if (grip.face)
        handler.MoveAlongPlane(current - step, current, selection.GetFacePlane(*grip.face), bounds);
    else
        handler.MoveInViewPlane(step, bounds);
    lastReported = lastReported + step;
}

void Navigator::UpdateRotation() {
    // The raw rotation stays untouched. With steps of 15 degrees and Shift, 37 becomes 30 and -37
    // becomes -30; letting go of Shift sends the missing 7.
    float angle = rotation;
    if (modifiers & ShiftKey)
        angle -= std::fmod(
            angle, configuration.RotationSnapAngle.GetValue() * Model::Base::radiansPerDegree);
    if (angle != lastRotation)
        handler.Rotate(angle - lastRotation, mode == Mode::RotateEach, selection.bounds);
    lastRotation = angle;
}

bool Navigator::MaySnap() const {
    // Either key suspends snapping for as long as it is held.
    return (selection.flags & NavigatorFlags::Snap) && !(modifiers & (ShiftKey | CtrlKey));
}

void Navigator::WithdrawSnap() {
    if (HasSnapPreview())
        handler.ClearMoveSnap();
    moveSnapped = false;
    snappedPivot.reset();
}

// Where the last move has left the pointer: a drag that is cut short ends at no point.
void Navigator::Release(uint32_t heldKeys) {
    if (mode == Mode::Idle)
        return;
    // Answers a query still due from the last move, so that a release between two frames commits
    // the snap for the final position.
    PrepareFrame();
    if (mode == Mode::Select || mode == Mode::SelectDeeper)
        SelectInBand(heldKeys);
    else if (moveSnapped)
        handler.ApplyMoveSnap();
    else if (snappedPivot)
        selection.bounds.pivot = *snappedPivot;
    // Comes last, because it clears the snap results and the mode used above.
    EndMode();
}

bool Navigator::IsRubberBand() const {
    const Point size = current - press;
    // The longer side decides, so a thin band counts as well. Below the threshold the press is a
    // click.
    return (mode == Mode::Select || mode == Mode::SelectDeeper) &&
           std::max(std::abs(size.x), std::abs(size.y)) >= space.ToPixels(smallestBand);
}

void Navigator::SelectInBand(uint32_t heldKeys) {
    using Model::Base::Selection::PickMode;
    PickMode pickMode = PickMode::Replace;
    // Stepping in takes precedence over the keys, and Shift over Ctrl.
    if (mode == Mode::SelectDeeper)
        pickMode = PickMode::StepIn;
    else if (heldKeys & ShiftKey)
        pickMode = PickMode::Add;
    else if (heldKeys & CtrlKey)
        pickMode = PickMode::Toggle;

    const Point size = current - press;
    // A click gives an empty rectangle at the pointer.
    handler.SelectInRectangle({.from = IsRubberBand() ? press : current,
                               .to = current,
                               .mode = pickMode,
                               .leftToRight = std::abs(size.x) > std::abs(size.y),
                               .includeAll = tabHeld});
}

// A step without a begin is a gesture of its own, as every notch of a wheel is.
bool Navigator::HandleGesture(const GxUiMouseEvent& event) {
    const MouseEvent kind = event.kind;
    if (kind > pinchEnd)
        return false;
    // Within the gestures, 11 to 13 pan and the others zoom.
    const Mode wanted = kind >= panBegin && kind <= panEnd ? Mode::Navigate : Mode::Zoom;
    const bool begins = kind == wheelBegin || kind == panBegin || kind == pinchBegin;
    const bool ends = kind == wheelEnd || kind == panEnd || kind == pinchEnd;
    // Each event except an end tries to begin, which fails while a mode is running. So hasBegun is
    // true only for the event that opened the mode.
    const bool hasBegun = !ends && BeginMode(wanted);
    // During another mode, such as a move, the gesture is swallowed without effect.
    if (mode != wanted)
        return true;

    const NavigationType type = GetNavigationType(event.modifiers);
    const Vector2f pan = event.delta * panPixels;
    if (kind == MouseEvent::Wheel || kind == pinch)
        handler.ZoomAtPoint(type, event.point, ToZoomAmount(event.delta.y * wheelPixels));
    else if (kind == twoAxisScroll)
        handler.MoveCamera(type, {int32_t(pan.x), int32_t(pan.y)});
    // A lone wheel notch opens the mode and closes it here at once. A pinch step after its begin
    // finds the mode running and leaves it open until the end arrives.
    if (ends || (hasBegun && !begins))
        EndMode();
    return true;
}

}  // namespace UI::Support
