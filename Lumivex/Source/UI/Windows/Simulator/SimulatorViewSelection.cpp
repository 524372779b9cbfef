/*
 * Works out from the project, the camera and the edit mode which frame and buttons the navigator
 * shows. A refresh summarizes the selection, corrects the mode, updates the command states and
 * then hands the navigator a box with flags, or clears it. The order matters, since the box and
 * the flags both depend on the mode. Part of the state comes back from the navigator: whether it
 * has plot adjustments affects the next summary.
 */
#include "UI/Windows/Simulator/SimulatorViewSelection.h"

#include "Application/Settings/Configuration.h"
#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/GetExtentOperation.h"
#include "Model/Operations/MaterialOperations.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Windows/Simulator/SimulatorViewCommands.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using Core::Types::BoundingBox;
using Model::Base::DocumentReadTransactionLock;
using Model::Base::ModelSpace;
using Operation = Model::Operations::SelectionOperation;
using namespace Support::NavigatorFlags;

namespace {

// Lets the flag sets below be written as one chain of ORs, in which a failed condition adds
// nothing.
uint32_t If(bool condition, uint32_t flags) {
    return condition ? flags : 0;
}

}  // namespace

void SimulatorViewSelection::RefreshSelectionState(bool recentre, bool clear) {
    // Held for the whole refresh, so that the summary, the box and the flags describe the same
    // state of the project. Summarize takes such a lock again inside this one.
    const DocumentReadTransactionLock lock(&window.project);
    const SelectionSummary summary = Summarize();
    // With nothing left selected, Replace, MaterialMapping and Focus fall back to Normal.
    // Measuring does not need a selection and stays.
    if (summary.count == 0 && editMode != EditMode::Measuring)
        SetEditMode(EditMode::Normal);
    if (window.ServesMenuBar() && editMode != EditMode::Measuring)
        window.commands->ApplyStates(summary);

    // Only the modes in which the selection can be turned have a pivot.
    const bool hasPivot = editMode == EditMode::Normal || editMode == EditMode::MaterialMapping;
    // An empty selection keeps the default box and does not ask for an extent. An invalid box
    // takes the frame away, but the right button may still focus, for instance when the view has
    // its selection navigator turned off.
    if (const BoundingBox box = summary.count > 0 ? GetBoxToShow() : BoundingBox(); box.valid)
        window.navigator->SetSelection(box, GetNavigatorFlags(summary), recentre && hasPivot);
    else
        window.navigator->ClearSelection(If(MayAim(summary), RightButtonFocuses));
    // Comes after the flags were read: if a frame is shown, an offer made before this refresh
    // still appears in it, and is gone from the next one.
    if (clear)
        planFlag = false;
    window.navigator->ShowRecordButton(offersCueRecording &&
                                       window.view.GetModelSpace() == ModelSpace::Live);
    window.RequestRedraw();
}

SelectionSummary SimulatorViewSelection::Summarize() const {
    const DocumentReadTransactionLock lock(&window.project);
    Model::Base::Selection::ExistsVisitor counts;
    counts.Walk(window.project);
    // The counts fill SelectionSummary by position. They follow the order of its fields, and a
    // swap among them would still compile.
    return {Model::Operations::GetSelectionOperationMaskOperation::Execute(
                window.project,
                {.PlotView = IsAdjustingPlot() ? window.view.GetAlignedPlotView() : std::nullopt,
                 .PlotAdjustments = IsPlotAligned()}),
            counts.Selected, counts.SelectedTopLevel, counts.SelectedFocusPlanes,
            counts.FocusPlanes};
}

BoundingBox SimulatorViewSelection::GetExtent() const {
    return Model::Operations::GetExtentOperation::Execute(
        window.project, {window.GetExtentQuery(), window.view.HiddenObjects}, true);
}

BoundingBox SimulatorViewSelection::GetBoxToShow() const {
    // A selection made by a console gets a frame only if the user's settings ask for it.
    const bool isUnwanted = window.project.SelectedByConsole &&
                            !window.services.configuration.NavigatorOnExternalSelection.GetValue();
    if (!window.view.SelectionNavigator || isUnwanted || editMode == EditMode::Measuring)
        return {};
    // Here the frame surrounds the mapping of the current region instead of the selected objects.
    if (editMode == EditMode::MaterialMapping)
        return Model::Operations::GetMaterialMappingExtentOperation::Execute(window.project,
                                                                             GetMappingRegion());
    return GetExtent();
}

// Replace and MaterialMapping have fixed sets; the other modes look at the summary. Measuring
// would get the normal set, but a refresh shows no frame in that mode and does not ask.
uint32_t SimulatorViewSelection::GetNavigatorFlags(const SelectionSummary& summary) const {
    switch (editMode) {
        case EditMode::Replace:
            return SelectionMenuButton | ExitButton;
        case EditMode::MaterialMapping:
            return Move | Rotate | Scale | EditMenuButton | ExitButton;
        case EditMode::Focus:
            return GetFocusFlags(summary);
        default:
            return GetNormalFlags(summary);
    }
}

// Each handle has its own conditions. Take three selected objects of which one is top-level, in a
// plan-aligned view, while editing with both transform operations open: Move, Rotate, RotateEach
// and Snap are offered, but Scale is not, as it needs more than one top-level object.
uint32_t SimulatorViewSelection::GetNormalFlags(const SelectionSummary& summary) const {
    const bool isEditing = window.interactionState == InteractionState::Editing;
    const bool isLive = window.view.GetModelSpace() == ModelSpace::Live;
    const bool isPlan = window.camera.IsPlanAligned();
    const bool mayMove = isEditing && summary.mask.IsOpen(Operation::Transform);
    const bool mayTurn =
        isEditing && isPlan && summary.mask.IsOpen(Operation::TransformIndividually);
    return SelectionMenuButton | InformationButton |  //
           If(mayMove, Move) |                        //
           If(mayTurn, Rotate) |                      //
           If(mayTurn && summary.count > 1, RotateEach) |
           If(mayMove && window.camera.IsAxisAligned() && summary.topLevelCount > 1, Scale) |
           If(isPlan, Snap) |                         //
           If(MayAim(summary), RightButtonFocuses) |  //
           If(planFlag, InsertionPointButton) |
           If(isLive && summary.mask.IsOpen(Operation::ControlFixtures), ControlPaneButton) |
           If(window.interactionState != InteractionState::Viewing, EditMenuButton | DragButton) |
           If(IsPlotAligned(), PlotAdjustmentsOption) |
           If(isLive && summary.selectedFocusPlanes > 0, FocusPlaneOption);
}

uint32_t SimulatorViewSelection::GetFocusFlags(const SelectionSummary& summary) const {
    // Planes move only if nothing else is selected: with three objects of which two are focus
    // planes, 2 differs from 3 and Move is left out.
    const bool mayMovePlanes = window.interactionState == InteractionState::Editing &&
                               summary.mask.IsOpen(Operation::Transform) &&
                               summary.selectedFocusPlanes == summary.count;
    return SelectionMenuButton | ExitButton | ClickFocuses | RightButtonFocuses |
           If(mayMovePlanes, Move) |
           If(summary.mask.IsOpen(Operation::ControlFixtures), ControlPaneButton) |
           If(summary.focusPlanesInProject > 0, FocusPlaneOption);
}

// Turning a conventional lamp edits the rig; a moving head only gets other levels.
bool SimulatorViewSelection::MayAim(const SelectionSummary& summary) const {
    // Focusing by levels is possible in every interaction state, focusing by hand only while
    // editing.
    return summary.mask.IsOpen(Operation::FocusByLevels) ||
           (summary.mask.IsOpen(Operation::FocusByHand) &&
            window.interactionState == InteractionState::Editing);
}

// Tells what the last refresh left in the navigator, which may lag behind the selection itself.
bool SimulatorViewSelection::IsBoxShown() const {
    return window.navigator->HasSelection();
}

bool SimulatorViewSelection::IsPlotAligned() const {
    return window.view.GetModelSpace() == ModelSpace::Plot && window.camera.IsAxisAligned();
}

// Unlike IsPlotAligned, this asks whether the navigator has the adjustments, not whether the
// camera is aligned.
bool SimulatorViewSelection::IsAdjustingPlot() const {
    return window.view.GetModelSpace() == ModelSpace::Plot &&
           window.navigator->HasPlotAdjustments();
}

// Setting the present mode again requests no update, so a refresh can call this every time.
void SimulatorViewSelection::SetEditMode(EditMode mode) {
    if (std::exchange(editMode, mode) != mode)
        window.RequestUserActionUpdate();
}

Model::Base::MappingRegion* SimulatorViewSelection::GetMappingRegion() const {
    // Only the identifier is stored, so deleting the region leaves no dangling pointer behind.
    return window.project.MappingRegions.FindByIdentifier(mappingRegion);
}

void SimulatorViewSelection::SetMappingRegion(const Model::Base::MappingRegion* region) {
    mappingRegion = region ? region->Identifier : Core::Types::Uuid();
}

}  // namespace UI::Windows
