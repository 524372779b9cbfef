#pragma once

#include <array>
#include <optional>

#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "UI/Support/Navigation/SelectionFrame.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Gx {
enum class FocusPlaneDisplay;
}

namespace UI::Support {

class NavigatorButton;
class NavigatorButtonStrip;
class NavigatorHandler;
class NavigatorOptionsButton;
class ViewCube;

// Covers a view of the stage, and turns the mouse into requests to its handler:
//
//   middle button, Alt + left   move the camera; Shift and Ctrl choose how
//   wheel                       zoom
//   left button                 select by click or band, or drag the selection and its handles
//   right button                aim the selected fixtures
//
// It shows the frame around the selection, the strips of buttons and the cube. In every frame the
// view calls PrepareFrame before it locks the project, and Update before it draws the widgets.
class Navigator final : public GxUiWindow {
public:
    // Every mode begins from Idle and ends there.
    enum class Mode {
        Idle,
        Navigate,
        NavigateAroundSelection,
        Zoom,
        ZoomAroundSelection,
        Select,
        SelectDeeper,  // after a double click
        Move,
        MovePivot,
        Rotate,
        RotateEach,
        Scale,
        Focus,
    };

    static Core::Types::Ref<Navigator> Create(GxUiSpace& space, NavigatorHandler& handler,
                                              const Application::Configuration& configuration);
    ~Navigator() override;

    void SetSize(int32_t width, int32_t height);
    void ShowViewNavigator(bool show);  // the cube and the strip below it
    void ShowRecordButton(bool show);

    // The flags are NavigatorFlags. Without `recentre` the pivot stays where it is.
    void SetSelection(const Core::Types::BoundingBox& box, uint32_t flags, bool recentre);
    void ClearSelection(uint32_t flags = 0);
    bool HasSelection() const { return selection.bounds.box.valid; }
    const Core::Types::Composite::Vector3f& GetPivot() const { return selection.bounds.pivot; }
    void SetHintText(Core::Types::String text) { hintText = std::move(text); }

    // Aims or snaps, if the pointer has moved: both are too slow to follow every event.
    void PrepareFrame();
    void Update(const NavigatorCamera& newCamera);

    Mode GetMode() const { return mode; }
    bool HasSnapPreview() const { return moveSnapped || snappedPivot; }
    bool HasPlotAdjustments() const;
    void SetPlotAdjustments(bool enabled);  // as a click on the option does
    Gx::FocusPlaneDisplay GetFocusPlaneDisplay() const;

    bool OnMouse(const GxUiMouseEvent& event) override;
    bool OnKey(uint32_t key, bool down, uint32_t modifiers) override;
    void Draw(const GxUiDrawContext& context, DrawState& state) override;

    Rect controlPaneRect;  // which hints and strips avoid; not valid while the pane is hidden

private:
    Navigator(GxUiSpace& space, NavigatorHandler& handler,
              const Application::Configuration& configuration);

    // NavigatorStrips.cpp
    void CreateEditingStrip();
    void CreateSelectionStrip();
    void CreateViewStrip();
    NavigatorButton& AddCameraButtons(NavigatorButtonStrip& strip, Mode navigate, Mode zoom,
                                      uint32_t flag);
    void UpdateNavigateButton();
    void PlaceViewNavigator();
    void UpdateSelection();  // its frame and its strips
    void PlaceSelectionStrip(Point hook);

    // Navigator.cpp
    bool BeginMode(Mode newMode);  // false when the handler refuses
    bool AnnounceBegin(Mode newMode);
    void EndMode();
    void AnnounceEnd(Mode oldMode);
    bool IsManipulating() const { return mode >= Mode::Move && mode <= Mode::Scale; }
    NavigationType GetNavigationType(uint32_t heldKeys) const;
    void SetModifiers(uint32_t newModifiers);

    void Press(const GxUiMouseEvent& event);
    void PressLeft(bool isDoubleClick);
    void TakeGrip();
    void BeginFocus();
    void MovePointer(Point point);
    void DragCamera(Point delta);
    void DragSelection(Point delta);
    void DragAnchor(Point previous);
    void SlideAtEdges(Point delta);
    void UpdateDrag();
    void UpdateRotation();
    void WithdrawSnap();
    bool MaySnap() const;
    void Release(uint32_t heldKeys);
    bool IsRubberBand() const;
    void SelectInBand(uint32_t heldKeys);
    int32_t ToZoomAmount(float upwards) const;
    bool HandleGesture(const GxUiMouseEvent& event);

    // NavigatorDrawing.cpp
    std::array<Core::Types::String, 2> GetModifierHints() const;  // for Shift and Ctrl
    void DrawModifierHints(const GxUiDrawContext& context, DrawState state) const;
    void DrawKeyHint(const GxUiDrawContext& context, DrawState state, Point corner,
                     const Core::Types::String& label, const Core::Types::String& text) const;
    void DrawRubberBand(PrimitiveBuffer& buffer, DrawState state) const;

    NavigatorHandler& handler;
    const Application::Configuration& configuration;
    NavigatorCamera camera;  // of the last frame
    SelectionFrame selection;
    Core::Types::String hintText;

    Core::Types::Ref<NavigatorButtonStrip> editingStrip, selectionStrip, viewStrip;
    Core::Types::Ref<ViewCube> viewCube;
    // In the strips
    NavigatorButton* navigateButton = nullptr;
    NavigatorOptionsButton* plotAdjustments = nullptr;
    NavigatorOptionsButton* focusPlaneDisplay = nullptr;

    uint32_t modifiers = 0;
    bool tabHeld = false;

    // The gesture under way
    Mode mode = Mode::Idle;
    Point press, current;
    std::optional<RelativePointerMode> pointerLock;
    SelectionFrame::Grip grip;
    Point accumulated, lastReported;  // since the press, and what the handler knows of that
    float rotation = 0, lastRotation = 0;
    bool edgePanningArmed = false;
    Point edgeCarry;  // what the pointer has gone while it was held at an edge
    bool isQueryDue = false;
    bool moveSnapped = false;
    std::optional<Core::Types::Composite::Vector3f> snappedPivot;
};

}  // namespace UI::Support
