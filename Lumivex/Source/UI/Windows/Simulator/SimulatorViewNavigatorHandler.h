#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Views/CameraPose.h"
#include "UI/Support/Navigation/NavigatorHandler.h"

namespace Core::Windows {
class UserAction;
}
namespace Model::Base {
class Camera;
enum class TransformationMode : int32_t;
}  // namespace Model::Base
namespace UI::Support {
struct MenuItem;
}

namespace UI::Windows {

class SimulatorViewWindow;

// Does to the camera and the project of a view what its navigator asks for.
//
// Every step of a drag is committed at once, so that all views follow it; only the first is
// recorded, so that one undo takes back the whole. Meanwhile the project does not announce that it
// has changed, and the coordinator's preview is active.
class SimulatorViewNavigatorHandler final : public Support::NavigatorHandler {
public:
    using NavigationType = Support::NavigationType;
    using SelectionBounds = Support::SelectionBounds;

    explicit SimulatorViewNavigatorHandler(SimulatorViewWindow& window) : window(window) {}

    void BeginCameraChange() override;
    void MoveCamera(NavigationType type, Point delta) override;
    void EndCameraChange() override { EndInteraction(); }

    void BeginZoom() override { BeginInteraction(); }
    void ZoomAtPoint(NavigationType type, Point point, int32_t amount) override;
    void Zoom(NavigationType type, int32_t amount) override;
    void EndZoom() override { EndInteraction(); }

    bool SelectInRectangle(const PickRectangle& rectangle) override;

    bool BeginMove() override { return BeginTransform(); }
    void MoveAlongPlane(Point from, Point to, const Core::Types::Plane& plane,
                        SelectionBounds& bounds) override;
    void MoveInViewPlane(Point delta, SelectionBounds& bounds) override;
    bool SnapMove() override;
    void ClearMoveSnap() override;
    void ApplyMoveSnap() override;
    void EndMove() override { EndInteraction(); }

    bool BeginMovePivot() override;
    void MovePivot(Point delta, Vector3f& pivot) override;
    std::optional<Vector3f> SnapPivot(const Vector3f& pivot) override;
    void EndMovePivot() override { ClearMoveSnap(); }

    bool BeginRotate() override { return BeginTransform(); }
    void Rotate(float angle, bool individually, SelectionBounds& bounds) override;
    void EndRotate() override { EndInteraction(); }

    bool BeginScale() override { return BeginTransform(); }
    void Scale(Support::FrameCorner corner, Vector2f factors, SelectionBounds& bounds) override;
    void EndScale() override { EndInteraction(); }

    bool CanFocus() override;
    bool CanFocusAt(Point point) override;
    void FocusAt(Point point) override;
    void EndFocus() override;

    void Invalidate() override;
    void HandlePlotAdjustmentsChanged() override;
    void DragSelection() override;
    void ShowSelectionInformation() override;
    void ExitEditMode() override;
    void ShowInsertionPoint() override;
    void ToggleControlPane() override;

    // SimulatorViewNavigatorMenus.cpp
    void ShowSelectionMenu() override;
    void ShowEditMenu() override;
    void ShowViewMenu() override;
    void ShowRecordCueMenu() override;

private:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    Model::Base::Camera& GetCamera() const;
    void BeginInteraction();
    void EndInteraction();
    bool BeginTransform();
    void Transform(const Matrix4f& matrix, Model::Base::TransformationMode mode);
    void MoveSelection(const Vector3f& delta, SelectionBounds& bounds);
    std::optional<Vector3f> FindPointOnPlane(Point pixel, const Core::Types::Plane& plane) const;
    // The format has the name and the length of the plan's horizontal axis, then of its vertical.
    void ShowHint(const Core::Types::String& format, const Vector3f& lengths);

    Core::Windows::UserAction* ShowMenu(const std::vector<Support::MenuItem>& items);
    void RunMenu(const std::vector<Support::MenuItem>& items);
    void ShowMappingMenu();

    SimulatorViewWindow& window;
    // What the user has dragged the camera to; the view may show it straightened.
    Model::Base::CameraPose navigationCamera;
    bool transformed = false;  // since the gesture began
    Vector3f moveTotal;
    bool focusStarting = false;
};

}  // namespace UI::Windows
