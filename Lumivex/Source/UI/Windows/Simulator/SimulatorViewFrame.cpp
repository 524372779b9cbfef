/*
 * Turns the window's state into a shot, that is a view with its camera, and either draws it or
 * finds what a pixel or a rectangle of it covers. Render and both picks start from MakeShot under
 * a read lock on the project, so that drawing and picking agree on the scene. Render adds the
 * marks of editing and gives the viewport a callback, through which DrawOverlays lays indicators,
 * text and widgets on top. When the device is not healthy, each of the three returns before it
 * locks the project.
 */
#include "UI/Windows/Simulator/SimulatorViewFrame.h"

#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Viewport/ViewportRenderer.h"
#include "UI/Support/Control/ControlPane.h"
#include "UI/Support/Editing/Drafter.h"
#include "UI/Support/Navigation/DebugPane.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Support/Show/ProjectInformation.h"
#include "UI/Support/Show/ViewShot.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::DocumentReadTransactionLock;
using Support::ViewShot;

SimulatorViewFrame::SimulatorViewFrame(SimulatorViewWindow& window)
    : window(window),
      viewport(std::make_unique<Gx::ViewportRenderer>(window.project, window.services.resources)),
      overlayRenderer(window.services.resources, Gx::PrimitiveRenderer::Flavour::Screen) {}

SimulatorViewFrame::~SimulatorViewFrame() = default;

ViewShot SimulatorViewFrame::MakeShot() const {
    ViewShot shot(window.view, window.camera.GetSize(), window.services.configuration);
    // Changes here touch only the shot; the settings of the window's own view stay as the user
    // left them.
    if (!window.camera.IsPlanAligned())
        shot.view.gridShown = shot.view.gridAxesShown = false;
    // A plan-aligned camera may still be swung to the selection. Then the axes go, while the grid
    // keeps the setting it had.
    if (window.camera.IsSwungToSelection())
        shot.view.gridAxesShown = false;
    return shot;
}

Gx::RenderOptions SimulatorViewFrame::GetLiveOptions() const {
    // Default options take the place of the project's settings, which are not even read in this
    // case.
    if (window.services.coordinator.DefaultRendering)
        return {};
    const Model::Base::RenderingSettings& settings = *window.project.RenderingSettings.Get();
    return {settings.Priority, settings.AdaptiveQuality, settings.ResolutionLimit};
}

bool SimulatorViewFrame::Render(const Gx::TextureHandle& output) {
    if (!window.IsDeviceHealthy())
        return false;
    // Held until the viewport returns, so the scene, the editing marks and the overlays all come
    // from one state of the project.
    const DocumentReadTransactionLock lock(&window.project);
    if (window.debugPane->IsVisible())
        window.debugPane->Refresh();
    if (window.drafter)
        window.drafter->PrepareFrame();
    ViewShot shot = MakeShot();
    // Set here and not in MakeShot, because picks and still images start from the same shot and
    // must not inherit these.
    shot.view.statisticsShown = window.project.RenderingSettings->ShowPerformanceInformation;
    shot.view.warningsShown = true;
    ShowEditing(shot.view);
    // The callback refers to the local shot, so it may run only during this call.
    return viewport->Render(
        output, shot.view, shot.camera, GetLiveOptions(),
        [&](Gx::RenderCommandEncoder& encoder) { DrawOverlays(encoder, shot); });
}

void SimulatorViewFrame::ShowEditing(Gx::RenderView& view) const {
    if (window.selection.GetEditMode() == EditMode::MaterialMapping) {
        view.materialMappingShown = true;
        // There may be no region, or one without a rectangle; in both cases the view keeps the
        // mapping region it came with.
        const Model::Base::MappingRegion* region = window.selection.GetMappingRegion();
        if (const auto part = region ? region->GetNormalizedRectangle() : std::nullopt)
            view.mappingRegion = {part->left, part->top, part->right, part->bottom};
    }
    const Support::Navigator& navigator = *window.navigator;
    view.focusing = window.selection.GetEditMode() == EditMode::Focus;
    view.focusPlaneDisplay = navigator.GetFocusPlaneDisplay();
    view.allFocusPlanesShown = AreFocusPlanesShown();
    // A snap that was found but not yet applied exists only as this transform. The selected
    // objects are shown with it while the project still has them at their old place.
    if (window.services.coordinator.PreviewActive && navigator.HasSnapPreview())
        view.preview = {.transform = window.services.coordinator.PreviewTransform,
                        .selected = true,
                        .inPlotAdjustmentPass = !navigator.HasPlotAdjustments()};
    window.dropTarget.ShowDrag(view);
}

bool SimulatorViewFrame::AreFocusPlanesShown() const {
    return window.selection.GetEditMode() == EditMode::Focus &&
           window.navigator->GetFocusPlaneDisplay() != Gx::FocusPlaneDisplay::Off;
}

void SimulatorViewFrame::DrawOverlays(Gx::RenderCommandEncoder& encoder, const ViewShot& shot) {
    const Gx::RenderView& view = shot.view;
    // The overlays go out in two passes. Indicators and project information are rendered first, so
    // the widgets added below come out on top of them.
    window.snapping.Draw(overlays, view, window.host.GetDpiScale());
    if (!window.controlPane->IsVisible())
        Support::ProjectInformation::Draw(window.project, window.services.resources.GetLabelFont(),
                                          overlays, view, window.host.GetDpiScale());
    overlayRenderer.Render(encoder, overlays, view.outputColorMode);

    // The navigator gets the pane's rectangle before Update, and then the matrices of this very
    // shot, so its handles fit the scene being drawn.
    window.navigator->controlPaneRect = window.controlPane->GetRect();
    window.navigator->Update({.viewProjection = view.GetViewProjection(),
                              .viewRotation = view.frameViewMatrix,
                              .eye = shot.camera.position,
                              .flatFrame = window.camera.IsPlanAligned(),
                              .lightBackground = view.modelSpace == Model::Base::ModelSpace::Plot,
                              .faceCornersOnly = view.IsLit()});
    window.space->Draw(overlays, view.pixelRectangle.width, view.pixelRectangle.height);
    overlayRenderer.Render(encoder, overlays, view.outputColorMode);
}

std::optional<Vector3f> SimulatorViewFrame::PickAtPixel(Point pixel) {
    const auto [width, height] = window.camera.GetSize();
    // A drag can carry the pointer out of the window; such a pixel shows no point of the stage.
    if (!Platform::Windowing::Rect{0, 0, width, height}.Contains(pixel) ||
        !window.IsDeviceHealthy())
        return {};
    const DocumentReadTransactionLock lock(&window.project);
    ViewShot shot = MakeShot();
    if (AreFocusPlanesShown()) {  // lamps can be aimed at them, however they are drawn
        shot.view.allFocusPlanesShown = true;
        shot.view.focusPlaneDisplay = Gx::FocusPlaneDisplay::Solid;
    }
    return viewport->PickAtPixel(shot.view, shot.camera, {pixel.x, pixel.y});
}

Gx::PickList::Objects* SimulatorViewFrame::PickInRect(Point from, Point to, PickOptions options,
                                                      Matrix4f* viewProjection) {
    if (!window.IsDeviceHealthy())
        return nullptr;
    const DocumentReadTransactionLock lock(&window.project);
    // The pick works on a shot of its own, so the options set below never reach what is drawn.
    ViewShot shot = MakeShot();
    shot.view.focusing = window.selection.GetEditMode() == EditMode::Focus;
    shot.view.includeUnselectable =
        options.includeAll || window.interactionState == InteractionState::PickingAll;
    shot.view.hideMarkedObjects = options.hideMarked;
    // The matrix is read before the viewport is handed the shot, so the view is given its camera
    // first. When the device check above fails, the caller's matrix stays untouched.
    if (viewProjection) {
        shot.view.SetCamera(shot.camera);
        *viewProjection = shot.view.GetViewProjection();
    }
    if (from == to)
        viewport->PickAtPoint(shot.view, shot.camera, {from.x, from.y}, picks);
    else
        viewport->PickInRectangle(shot.view, shot.camera, {from.x, from.y}, {to.x, to.y}, picks);
    return &picks.picked;
}

}  // namespace UI::Windows
