/*
 * Gives the navigation tests a navigator over an 800 by 600 view and a handler that turns each
 * noted request into text. A test sets a selection and perhaps a camera, sends mouse events, and
 * compares the log it takes with the expected line. Taking the log empties it, so one step does
 * not see the requests of the step before. Positions in the tests rely on the plan camera set at
 * the start.
 */
#pragma once

#include <cmath>
#include <numbers>
#include <sstream>

#include "Application/Settings/Configuration.h"
#include "Lumivex/UI/Support/Widgets/WidgetTest.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Support/Navigation/NavigatorHandler.h"

namespace UI::Support {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

// Multiply by this to get radians, divide by it to get degrees.
constexpr float degree = std::numbers::pi_v<float> / 180;

// Writes down what it is asked: "BeginMove; Move 3 0; EndMove".
struct RecordingHandler final : NavigatorHandler {
    std::string Take() { return std::exchange(log, {}); }

    // Appends one request, parted from the one before by a semicolon. It returns agrees, so a test
    // that clears that field makes the navigator hear a refusal from calls such as BeginMove.
    template <typename... Values>
    bool Note(const char* request, Values... values) {
        std::ostringstream line;
        line << (log.empty() ? "" : "; ") << request;
        ((line << ' ' << values), ...);
        log += line.str();
        return agrees;
    }
    static const char* Name(NavigationType type) {
        // The names follow the order of the enumeration's values; a new or moved value needs the
        // same change here.
        return std::array{"fly", "orbit", "look"}[size_t(type)];
    }

    void BeginCameraChange() override { Note("BeginCamera"); }
    void MoveCamera(NavigationType type, Point by) override { Note(Name(type), by.x, by.y); }
    void EndCameraChange() override { Note("EndCamera"); }
    void BeginZoom() override { Note("BeginZoom"); }
    void ZoomAtPoint(NavigationType type, Point at, int32_t amount) override {
        Note("Zoom", Name(type), amount, "at", at.x, at.y);
    }
    void Zoom(NavigationType type, int32_t amount) override { Note("Zoom", Name(type), amount); }
    void EndZoom() override { Note("EndZoom"); }
    bool SelectInRectangle(const PickRectangle& pick) override {
        return Note(std::array{"Replace", "StepIn", "Add", "Toggle"}[size_t(pick.mode)],
                    pick.from.x, pick.from.y, pick.to.x, pick.to.y,
                    pick.leftToRight ? "across" : "down", pick.includeAll ? "all" : "some");
    }

    bool BeginMove() override { return Note("BeginMove"); }
    void MoveAlongPlane(Point from, Point to, const Core::Types::Plane& plane,
                        SelectionBounds&) override {
        // Notes only the way from one point to the other, then the normal and distance of the
        // plane, so the text does not depend on where the drag began.
        Note("Slide", to.x - from.x, to.y - from.y, "on", plane.normal.x, plane.normal.y,
             plane.normal.z, plane.d);
    }
    void MoveInViewPlane(Point by, SelectionBounds&) override { Note("Move", by.x, by.y); }
    bool SnapMove() override { return Note("Snap"); }
    void ClearMoveSnap() override { Note("ClearSnap"); }
    void ApplyMoveSnap() override { Note("ApplySnap"); }
    void EndMove() override { Note("EndMove"); }
    bool BeginMovePivot() override { return Note("BeginPivot"); }
    void MovePivot(Point by, Vector3f&) override { Note("Pivot", by.x, by.y); }
    // A fixed point, easy to recognise, and no note in the log.
    std::optional<Vector3f> SnapPivot(const Vector3f&) override { return Vector3f{7, 8, 9}; }
    void EndMovePivot() override { Note("EndPivot"); }
    bool BeginRotate() override { return Note("BeginRotate"); }
    void Rotate(float angle, bool individually, SelectionBounds& bounds) override {
        // Turns the bounds as a real handler would, and notes the total instead of the step: two
        // turns of 10 degrees read as 10 and then 20.
        bounds.pivotAngle += angle;
        Note(individually ? "RotateEach" : "Rotate", std::lround(bounds.pivotAngle / degree));
    }
    void EndRotate() override { Note("EndRotate"); }
    bool BeginScale() override { return Note("BeginScale"); }
    void Scale(FrameCorner corner, Vector2f factors, SelectionBounds&) override {
        // Factors are noted as whole percentages, so 1.5 reads as 150 and small rounding errors do
        // not show.
        Note("Scale", corner.isTop ? "top" : "bottom", corner.isLeft ? "left" : "right",
             std::lround(factors.x * 100), std::lround(factors.y * 100));
    }
    void EndScale() override { Note("EndScale"); }
    // Questions about focusing are answered without a note, since they change nothing and would
    // only clutter the log.
    bool CanFocus() override { return agrees; }
    bool CanFocusAt(Point) override { return agrees; }
    void FocusAt(Point at) override { Note("Focus", at.x, at.y); }
    void EndFocus() override { Note("EndFocus"); }

    // Not noted, because requests to redraw say nothing about what the user did.
    void Invalidate() override {}
    void HandlePlotAdjustmentsChanged() override { Note("PlotAdjustments"); }
    void ShowSelectionMenu() override { Note("SelectionMenu"); }
    void ShowEditMenu() override { Note("EditMenu"); }
    void DragSelection() override { Note("DragSelection"); }
    void ShowSelectionInformation() override { Note("Information"); }
    void ExitEditMode() override { Note("Exit"); }
    void ShowInsertionPoint() override { Note("InsertionPoint"); }
    void ToggleControlPane() override { Note("ControlPane"); }
    void ShowViewMenu() override { Note("ViewMenu"); }
    void ShowRecordCueMenu() override { Note("RecordMenu"); }

    bool agrees = true;
    std::string log;
};

// A view of 800 x 600 pixels. It begins as a plan from the front, in which a metre is a pixel and
// the origin lies at (400, 300).
class NavigatorTest : public WidgetTest {
protected:
    NavigatorTest() {
        configuration.SlidingEdges.SetValue(0);
        navigator->SetSize(800, 600);
        navigator->Update(GetPlanCamera());
    }

    static NavigatorCamera GetPlanCamera() {
        NavigatorCamera camera{.flatFrame = true};
        // Maps 400 m to the edge of the picture, which is 400 pixels from the middle. A point at x
        // = 64 gives 0.16 and lands on pixel 400 + 0.16 * 400 = 464.
        camera.viewProjection.m[0][0] = 1 / 400.0f;
        camera.viewProjection.m[1][1] = 1 / 300.0f;
        return camera;
    }

    // With 90 degrees from the top of the picture to its bottom
    void LookFrom(const Vector3f& eye, const Vector3f& target) {
        NavigatorCamera camera{.eye = eye};
        // Up is the y axis, so the target must not lie straight above or below the eye.
        camera.viewRotation.SetLookAt(eye, target, {0, 1, 0});
        // Vectors are rows, so the rotation comes first and the projection second. The 0.75 is 600
        // / 800 and keeps pixels square. Depth is 1 - 0.1 / distance: 0 at 0.1 m and close to 1
        // far away, with no far limit.
        camera.viewProjection =
            camera.viewRotation *
            Matrix4f{{{0.75f, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, -1, -1}, {0, 0, -0.1f, 0}}};
        navigator->Update(camera);
    }

    // About the origin. By default its frame runs from (336, 236) to (464, 364).
    void Select(uint32_t flags, const Vector3f& size = {100, 100, 100}) {
        // The default size covers the pixels from 350 to 450, and the frame stands 14 pixels
        // outside that.
        navigator->SetSelection({size / -2, size / 2, true}, flags, true);
    }

    // The same keys are held throughout.
    std::string Drag(std::initializer_list<Point> path, uint32_t modifiers = 0,
                     MouseEvent press = LeftDown, MouseEvent release = LeftUp) {
        // The path needs at least one point. With just one, no move is sent and the drag is a
        // plain click.
        Send(press, *path.begin(), modifiers);
        for (const Point point : std::span(path).subspan(1))
            Send(Move, point, modifiers);
        Send(release, std::rbegin(path)[0], modifiers);
        // Also returns requests noted before this drag if nobody has taken them yet.
        return handler.Take();
    }
    void Hold(uint32_t modifiers) {
        // Any modifier counts as the key going down, and 0 as letting go of it.
        space->DispatchKey(Core::Windows::SpecialKeys::ShiftOrCtrl, modifiers != 0, modifiers);
    }

    // The order of these members matters: the configuration refers to the translator, and the
    // navigator to the handler and the configuration, so it is made last and let go first.
    const std::unique_ptr<Application::Translator> translator = Application::Translator::Create();
    Application::Configuration configuration{*translator};
    RecordingHandler handler;
    const Ref<Navigator> navigator = Navigator::Create(*space, handler, configuration);
};

}  // namespace UI::Support
