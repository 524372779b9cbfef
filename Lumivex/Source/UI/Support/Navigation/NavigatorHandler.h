#pragma once

#include <optional>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Plane.h"
#include "Model/Base/Objects/Selection.h"
#include "Platform/Windowing/Types.h"
#include "UI/Support/Navigation/NavigatorTypes.h"

namespace UI::Support {

// All that the navigator asks of its view; it touches neither the camera nor the project itself.
// A gesture is one Begin, any number of steps and one End. A Begin that answers false gets no End.
// Points and deltas are pixels of the view, y downwards.
class NavigatorHandler {
public:
    using Point = Platform::Windowing::Point;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    virtual void BeginCameraChange() = 0;
    virtual void MoveCamera(NavigationType type, Point delta) = 0;
    virtual void EndCameraChange() = 0;

    // Amounts are pixels of a drag; positive ones come nearer.
    virtual void BeginZoom() = 0;
    virtual void ZoomAtPoint(NavigationType type, Point point, int32_t amount) = 0;
    virtual void Zoom(NavigationType type, int32_t amount) = 0;
    virtual void EndZoom() = 0;

    struct PickRectangle {
        Point from, to;  // as dragged; the same for a click
        Model::Base::Selection::PickMode mode = Model::Base::Selection::PickMode::Replace;
        bool leftToRight = false;  // the order of selecting; else downwards
        bool includeAll = false;   // also what lies in layers that cannot be selected
    };
    // False when nothing is there.
    virtual bool SelectInRectangle(const PickRectangle& rectangle) = 0;

    virtual bool BeginMove() = 0;
    virtual void MoveAlongPlane(Point from, Point to, const Core::Types::Plane& plane,
                                SelectionBounds& bounds) = 0;
    virtual void MoveInViewPlane(Point delta, SelectionBounds& bounds) = 0;
    // A snap is only shown until it is applied. False when nothing is near.
    virtual bool SnapMove() = 0;
    virtual void ClearMoveSnap() = 0;  // also that of the pivot
    virtual void ApplyMoveSnap() = 0;
    virtual void EndMove() = 0;

    virtual bool BeginMovePivot() = 0;
    virtual void MovePivot(Point delta, Vector3f& pivot) = 0;
    virtual std::optional<Vector3f> SnapPivot(const Vector3f& pivot) = 0;  // where it would go
    virtual void EndMovePivot() = 0;

    // Radians, counter-clockwise on the screen.
    virtual bool BeginRotate() = 0;
    virtual void Rotate(float angle, bool individually, SelectionBounds& bounds) = 0;
    virtual void EndRotate() = 0;

    // The new width and height by the old ones; the opposite corner stays.
    virtual bool BeginScale() = 0;
    virtual void Scale(FrameCorner corner, Vector2f factors, SelectionBounds& bounds) = 0;
    virtual void EndScale() = 0;

    // Aiming the selected fixtures. Either question is its Begin.
    virtual bool CanFocus() = 0;
    virtual bool CanFocusAt(Point point) = 0;  // false where a click should rather select
    virtual void FocusAt(Point point) = 0;
    virtual void EndFocus() = 0;

    virtual void Invalidate() = 0;

    // The buttons
    virtual void HandlePlotAdjustmentsChanged() = 0;
    virtual void ShowSelectionMenu() = 0;
    virtual void ShowEditMenu() = 0;
    virtual void DragSelection() = 0;
    virtual void ShowSelectionInformation() = 0;
    virtual void ExitEditMode() = 0;
    virtual void ShowInsertionPoint() = 0;
    virtual void ToggleControlPane() = 0;
    virtual void ShowViewMenu() = 0;
    virtual void ShowRecordCueMenu() = 0;

protected:
    ~NavigatorHandler() = default;
};

}  // namespace UI::Support
