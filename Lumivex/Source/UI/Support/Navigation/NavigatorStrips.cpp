// The navigator's children: which buttons there are, and where they stand.

#include <algorithm>

#include "Application/Settings/Configuration.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Support/Navigation/NavigatorButtonStrip.h"
#include "UI/Support/Navigation/NavigatorHandler.h"
#include "UI/Support/Navigation/ViewCube.h"

namespace UI::Support {

using Gx::UiImage;

namespace {

// Above all that the navigator draws itself, and above each other.
enum ChildLayers : int32_t { editingLayer = 10, selectionLayer = 20, viewLayer = 30 };

// Shares its value with NavigatorFlags::Move, so it must not be mixed with those flags; it belongs
// to the view strip alone.
constexpr uint32_t recordButtonFlag = 1;

// Pixels at 96 dpi
constexpr int32_t cubeSize = 80, cubeMargin = 16;

}  // namespace

// Has to run before the getters and setters below, which use the two option pointers without a
// check.
void Navigator::CreateEditingStrip() {
    editingStrip = new NavigatorButtonStrip(*this, 0, configuration.NavigatorColor.GetValue());
    editingStrip->layerOffset = editingLayer;
    plotAdjustments = &editingStrip->AddOptions(
        {UiImage::PaperOff, UiImage::PaperOn},
        [this](int32_t) { handler.HandlePlotAdjustmentsChanged(); },
        NavigatorFlags::PlotAdjustmentsOption);
    // The order of the images has to match Gx::FocusPlaneDisplay, since GetFocusPlaneDisplay casts
    // the selected index straight to it. There is no callback here: the choice is read through
    // that getter.
    focusPlaneDisplay =
        &editingStrip->AddOptions({UiImage::FocusPlaneOff, UiImage::FocusPlaneGrid,
                                   UiImage::FocusPlaneSolid, UiImage::FocusPlaneHeatmap},
                                  nullptr, NavigatorFlags::FocusPlaneOption);
    focusPlaneDisplay->selectedIndex = int32_t(Gx::FocusPlaneDisplay::Grid);
}

// Index 1 is PaperOn, the second image given to AddOptions.
bool Navigator::HasPlotAdjustments() const {
    return plotAdjustments->selectedIndex == 1;
}

// Writing the index directly does not pass through the button's mouse handling, so the handler is
// told here. It is told even if the value stays the same.
void Navigator::SetPlotAdjustments(bool enabled) {
    plotAdjustments->selectedIndex = enabled ? 1 : 0;
    handler.HandlePlotAdjustmentsChanged();
}

Gx::FocusPlaneDisplay Navigator::GetFocusPlaneDisplay() const {
    return Gx::FocusPlaneDisplay(focusPlaneDisplay->selectedIndex);
}

void Navigator::CreateSelectionStrip() {
    using namespace NavigatorFlags;
    using Handler = NavigatorHandler;
    selectionStrip = new NavigatorButtonStrip(*this, 0, configuration.NavigatorColor.GetValue());
    selectionStrip->layerOffset = selectionLayer;
    // Binds the request to the handler's address, so the handler has to live as long as the
    // strip's callbacks may run.
    const auto add = [this](UiImage image, uint32_t flag, void (Handler::*request)()) {
        selectionStrip->AddButton(image, std::bind_front(request, &handler), flag);
    };
    add(UiImage::SelectionChange, SelectionMenuButton, &Handler::ShowSelectionMenu);
    AddCameraButtons(*selectionStrip, Mode::NavigateAroundSelection, Mode::ZoomAroundSelection,
                     NavigationButtons);
    add(UiImage::SelectionModify, EditMenuButton, &Handler::ShowEditMenu);
    add(UiImage::SelectionControl, ControlPaneButton, &Handler::ToggleControlPane);
    selectionStrip->AddDragOutButton(
        UiImage::SelectionDrag, [this] { handler.DragSelection(); }, DragButton);
    add(UiImage::SelectionInformation, InformationButton, &Handler::ShowSelectionInformation);
    add(UiImage::SelectionExit, ExitButton, &Handler::ExitEditMode);
    add(UiImage::SelectionInsertionPoint, InsertionPointButton, &Handler::ShowInsertionPoint);
}

void Navigator::CreateViewStrip() {
    viewStrip = new NavigatorButtonStrip(*this, NavigatorButtonStrip::cornerMargin,
                                         configuration.DrawingInformationColor.GetValue());
    // The first camera button is kept because UpdateNavigateButton swaps its image later.
    navigateButton =
        &AddCameraButtons(*viewStrip, Mode::Navigate, Mode::Zoom, NavigatorButtonStrip::always);
    viewStrip->AddButton(
        UiImage::ViewRecord, [this] { handler.ShowRecordCueMenu(); }, recordButtonFlag);
    viewStrip->AddButton(UiImage::ViewOptions, [this] { handler.ShowViewMenu(); });
    viewCube = new ViewCube(*this, configuration);
    viewStrip->layerOffset = viewCube->layerOffset = viewLayer;
}

// Gives the first of the two.
NavigatorButton& Navigator::AddCameraButtons(NavigatorButtonStrip& strip, Mode navigate, Mode zoom,
                                             uint32_t flag) {
    // The callbacks outlive this function, so they hold the mode by value; a reference to it would
    // dangle. The held keys are stored before BeginMode, so that they are in place when the mode
    // starts.
    const auto makeDrag = [this](Mode dragMode) {
        return NavigatorButtonStrip::Drag{.begin =
                                              [this, dragMode](uint32_t heldKeys) {
                                                  modifiers = heldKeys;
                                                  BeginMode(dragMode);
                                              },
                                          .move = [this](Point delta) { DragCamera(delta); },
                                          .end = [this] { EndMode(); }};
    };
    NavigatorButton& first = strip.AddDragButton(UiImage::NavigationPan, makeDrag(navigate), flag);
    strip.AddDragButton(UiImage::NavigationZoom, makeDrag(zoom), flag);
    return first;
}

// Needs the view strip, which sets navigateButton. Only the image changes: the drag behind it
// stays Mode::Navigate.
void Navigator::UpdateNavigateButton() {
    const bool flies = configuration.FreeFlightNavigation.GetValue();
    navigateButton->image =
        space.resources.GetImage(flies ? UiImage::NavigationOrtho : UiImage::NavigationPan);
}

void Navigator::ShowViewNavigator(bool show) {
    viewStrip->SetVisible(show);
    viewCube->SetVisible(show);
}

// The value replaces the strip's whole set of options, so a second optional button there would
// need its flag added in both cases.
void Navigator::ShowRecordButton(bool show) {
    viewStrip->UpdateOptions(show ? recordButtonFlag : 0);
}

// In the lower right corner, the cube on top of the strip.
void Navigator::PlaceViewNavigator() {
    // With a view of 1000 by 700 at 96 dpi and a strip 40 high, the strip's top is near 660 and
    // the cube spans 904 to 984 across and 580 to 660 down.
    const auto [width, height] = GetSize();
    const int32_t stripTop = height - viewStrip->GetPreferredSize().height;
    viewStrip->PlaceTopRight({width, stripTop + 1});
    const int32_t side = space.ToPixels(cubeSize);
    viewCube->SetRect(
        MakeRect({width - side - space.ToPixels(cubeMargin), stripTop - side}, {side, side}));
}

// Projection comes first, as the hooks that place the strips are its result. It also runs while
// the strips are hidden, so the selection's shape keeps following the camera during a
// manipulation.
void Navigator::UpdateSelection() {
    selection.Project(camera, GetSize());
    const bool areShown = HasSelection() && !IsManipulating();
    editingStrip->SetVisible(areShown);
    selectionStrip->SetVisible(areShown);
    if (!areShown)
        return;
    const auto [top, bottom] = selection.GetHooks();
    // Sets the strip's lower edge at the upper hook, so that it stands above the selection.
    editingStrip->PlaceTopRight({top.x, top.y - editingStrip->GetSize().height + 1});
    PlaceSelectionStrip(bottom);
}

// It stays within the view, and clear of the control pane, the cube and the view's strip.
void Navigator::PlaceSelectionStrip(Point hook) {
    const auto [width, height] = selectionStrip->GetSize();
    // The inner bound keeps the left edge in view, the outer one the right. For a strip 200 wide
    // in a view of 800, a hook at 120 gives 200 and one at 900 gives 800. If the strip is wider
    // than the view, the right edge wins.
    int32_t right = std::min(std::max(hook.x, width), GetSize().width);
    const int32_t top = std::min(std::max(hook.y, 0), GetSize().height - height);
    // Only the other's top counts, so an obstacle is taken to block everything below it. A strip
    // from 500 to 540 is level with a top of 539, but not with one of 540.
    const auto isLevelWith = [&](const Rect& other) {
        return other.Valid && other.Top < top + height;
    };
    if (isLevelWith(controlPaneRect))
        right = std::max(right, controlPaneRect.Right + width);
    // Runs after the control pane's push to the right, so where there is no room for both, the
    // strip gives way to the corner and may cover the pane.
    for (const Rect& corner : {viewCube->GetRect(), viewStrip->GetRect()}) {
        if (viewStrip->IsVisible() && isLevelWith(corner))
            right = std::min(right, corner.Left);
    }
    selectionStrip->PlaceTopRight({right, top});
}

}  // namespace UI::Support
