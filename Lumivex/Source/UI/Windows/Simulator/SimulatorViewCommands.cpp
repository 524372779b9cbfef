/*
 * Builds a table that ties user actions to what they do in a view and to the conditions under
 * which they are offered, enabled and checked. The constructor fills it group by group; the
 * window's project, view and actions must exist by then, while the rest of the window is used only
 * when a command runs or its state is worked out. ApplyStates stores the latest summary of the
 * selection and derives the states of the actions from it. Run looks an action up by its address
 * and carries it out without testing those conditions again.
 */
#include "UI/Windows/Simulator/SimulatorViewCommands.h"

#include <algorithm>
#include <cmath>

#include "Model/Base/Media/MappingRegion.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/ObjectVisibleInView.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/GeometryOperations.h"
#include "Model/Operations/GetExtentOperation.h"
#include "Model/Operations/MaterialOperations.h"
#include "Model/Operations/PropertyOperations.h"
#include "Model/Operations/SelectByOperations.h"
#include "Model/Operations/TransformOperation.h"
#include "UI/Dialogs/AlignDialogs.h"
#include "UI/Dialogs/DuplicateDialog.h"
#include "UI/Dialogs/MappingRegionsDialog.h"
#include "UI/Dialogs/MirrorDialog.h"
#include "UI/Dialogs/SequentialDialogs.h"
#include "UI/Dialogs/TransformDialog.h"
#include "UI/PromptHandlers/PatchPromptHandler.h"
#include "UI/Support/Actions/UserActionTable.h"
#include "UI/Support/Navigation/DebugPane.h"
#include "UI/Support/Navigation/Navigator.h"
#include "UI/Windows/Simulator/SimulatorViewImages.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Core::Windows::UserAction;
using Model::Base::MappingRegion;
using Model::Base::ModelSpace;
using Model::Base::Project;
using namespace Model::Operations;
namespace Selection = Model::Base::Selection;

namespace {

// Runs a function of the selection as one step of undo.
template <typename Result>
std::function<void()> InTransaction(Project& project, Result (*edit)(Project&)) {
    // The edit's result is dropped, so functions with different return types fit the same
    // template. The project is held by reference and must outlive the command; the function
    // pointer is copied.
    return [&project, edit] {
        const Model::Base::DocumentWriteTransactionLock lock(&project);
        edit(project);
    };
}

// From the unit square to the face of the box that a camera sees when it looks along an axis.
Matrix4f MapOntoFace(const Core::Types::BoundingBox& box, const Matrix4f& camera) {
    // The length is made positive so that the result keeps the direction of the camera's axis. For
    // a box 4 wide and the axis (-1, 0, 0) the product is -4, and without abs the vector would
    // turn to (4, 0, 0) and mirror the picture.
    const auto across = [&](int row) {
        const Vector3f axis = camera.GetRow(row);
        return axis * std::abs(axis.Dot(box.maximum - box.minimum));
    };
    Matrix4f face = camera;
    face.SetRow(0, across(0));
    face.SetRow(1, across(1));
    // The centre of the box, moved back by half the width and half the height and along the third
    // axis by half the depth. For a box from (0, 0, 0) to (4, 2, 1) and an unturned camera this
    // gives (0, 0, 1), so the corner (1, 1) of the unit square lands on (4, 2, 1).
    face.SetTranslation((box.minimum + box.maximum - across(0) - across(1) + across(2)) / 2);
    return face;
}

// From a picture to the unit square that one of its regions fills. Regions count from the top.
Matrix4f MapFromRegion(const MappingRegion::Rectangle& region) {
    // Pictures count upwards here and regions downwards, hence the bottom - 1. A region with left
    // 0.5, right 1, top 0.25 and bottom 0.75 has its lower edge at y = 0.25, which becomes (0.25 +
    // 0.75 - 1) / 0.5 = 0, and its upper edge at 0.75, which becomes 1.
    const float width = region.right - region.left, height = region.bottom - region.top;
    return {{{1 / width, 0, 0, 0},
             {0, 1 / height, 0, 0},
             {0, 0, 1, 0},
             {-region.left / width, (region.bottom - 1) / height, 0, 1}}};
}

}  // namespace

// Further calls widen the choice: one open operation among those listed is enough for ApplyStates.
SimulatorViewCommands::Command& SimulatorViewCommands::Command::Needs(Operation operation) {
    operations.push_back(operation);
    return *this;
}

// Further calls narrow the command, since conditions add up and must hold together, including the
// one that AddEdit has already put in.
SimulatorViewCommands::Command& SimulatorViewCommands::Command::When(Condition condition) {
    conditions.push_back(std::move(condition));
    return *this;
}

// Unlike the other two, a second call replaces the first. Without a call, ApplyStates leaves the
// check mark alone.
SimulatorViewCommands::Command& SimulatorViewCommands::Command::CheckedWhen(Condition condition) {
    isChecked = std::move(condition);
    return *this;
}

SimulatorViewCommands::SimulatorViewCommands(SimulatorViewWindow& window)
    : window(window), project(window.project), view(window.view), actions(window.services.actions) {
    // Undo and redo depend on neither the selection nor the edit mode. With nothing to undo, the
    // action is both unavailable and disabled.
    Add(actions.Undo, [this] { project.GetUndo().Undo(); }).When([this] {
        return project.GetUndo().GetUndoCount() > 0;
    });
    Add(actions.Redo, [this] { project.GetUndo().Redo(); }).When([this] {
        return project.GetUndo().GetRedoCount() > 0;
    });
    AddArrangingCommands();
    AddShapeCommands();
    AddMappingCommands();
    AddFixtureCommands();
    AddSelectingCommands();
    AddCameraCommands();
    AddDisplayCommands();
    AddDeveloperCommands();
}

bool SimulatorViewCommands::Run(UserAction& action) {
    // Actions are compared by address, so a copy of an action would not be found. The first match
    // wins, which means that an action should be added only once.
    const auto command = std::ranges::find(commands, &action, &Command::action);
    if (command == commands.end())
        return false;
    // A command without a function still counts as handled: the caller gets true, and nothing
    // happens.
    if (command->run)
        command->run();
    return true;
}

void SimulatorViewCommands::ApplyStates(const SelectionSummary& newSummary) {
    const Model::Base::DocumentReadTransactionLock lock(&project);
    // Has to be stored before the loop, because several conditions read counts from the member and
    // not from the parameter.
    summary = newSummary;
    for (const Command& command : commands) {
        // A command without operations starts as enabled and is left to its conditions. One with
        // operations starts as disabled until the mask has one of them open.
        bool isOffered = false, isEnabled = command.operations.empty();
        for (const Operation operation : command.operations) {
            isOffered |= summary.mask.IsOffered(operation);
            isEnabled |= summary.mask.IsOpen(operation);
        }
        // Conditions are skipped as soon as the command is known to be disabled, so they must not
        // be relied on for side effects.
        for (const Condition& holds : command.conditions)
            isEnabled = isEnabled && holds();
        // Conditions do not affect isOffered. Align with a single object selected therefore stays
        // available but disabled if the mask offers Transform, whereas a command without
        // operations disappears together with its conditions.
        command.action->Available = isOffered || isEnabled;
        command.action->SetEnabled(isEnabled);
        if (command.isChecked)
            command.action->SetChecked(command.isChecked());
    }
}

SimulatorViewCommands::Command& SimulatorViewCommands::Add(UserAction& action,
                                                           std::function<void()> run) {
    // The reference points into the vector and holds only until the next command is added, which
    // may move the elements. Finish the chain of Needs, When and CheckedWhen before adding
    // another.
    return commands.emplace_back(Command{&action, std::move(run)});
}

SimulatorViewCommands::Command& SimulatorViewCommands::AddEdit(UserAction& action,
                                                               Operation operation,
                                                               std::function<void()> run) {
    // This condition comes first and is joined by those that callers append. Because it asks for
    // the normal mode, entering any other mode disables these commands at the next ApplyStates.
    return Add(action, std::move(run)).Needs(operation).When([this] {
        return window.interactionState == InteractionState::Editing &&
               window.selection.GetEditMode() == EditMode::Normal;
    });
}

void SimulatorViewCommands::AddArrangingCommands() {
    AddEdit(actions.GroupAction, Operation::Group,
            InTransaction(project, Selection::GroupSelected));
    AddEdit(actions.BreakGroupAction, Operation::BreakGroup,
            InTransaction(project, Selection::UngroupSelected));
    AddEdit(actions.BreakOutOfGroupAction, Operation::BreakOutOfGroup,
            InTransaction(project, Selection::RemoveSelectedFromGroups));
    AddEdit(actions.DeleteAction, Operation::Delete,
            InTransaction(project, Selection::DeleteSelected));
    // Nothing is replaced yet. In this mode SimulatorViewDropTarget accepts only library items
    // among the dragged selectables, and the replacement comes from such a drag.
    AddEdit(actions.ReplaceAction, Operation::Replace, [this] { EnterMode(EditMode::Replace); });

    AddEdit(actions.DuplicateAction, Operation::Duplicate,
            [this] { Dialogs::DuplicateDialog::Show(window, view, window.navigator->GetPivot()); });
    AddEdit(actions.TransformAction, Operation::Transform, [this] {
        Dialogs::TransformDialog::Show(window, view, window.navigator->GetPivot(),
                                       window.selection.IsAdjustingPlot());
    });
    // The count is that of the last summary given to ApplyStates. It takes top-level objects, so
    // one selected group is not meant to pass as several objects to align.
    AddEdit(actions.Align, Operation::Transform, [this] {
        Dialogs::AlignDialog::Show(window, view, &window.textMetrics,
                                   window.selection.IsAdjustingPlot());
    }).When([this] { return window.camera.IsPlanAligned() && summary.topLevelCount >= 2; });
    // Needs one object more than Align: with two selected, Align can be enabled while this one is
    // not.
    AddEdit(actions.SpreadEven, Operation::Transform, [this] {
        Dialogs::SpreadEvenDialog::Show(window, view, &window.textMetrics,
                                        window.selection.IsAdjustingPlot());
    }).When([this] { return window.camera.IsPlanAligned() && summary.topLevelCount >= 3; });
    // Whether duplicating is possible is read from the other action when the dialog opens, so it
    // is as recent as the last ApplyStates.
    AddEdit(actions.Mirror, Operation::Mirror, [this] {
        Dialogs::MirrorDialog::Show(window, view, window.navigator->GetPivot(),
                                    actions.DuplicateAction.Enabled);
    }).When([this] { return window.camera.IsPlanAligned(); });

    // Switches to the opposite of the check mark, which ApplyStates last took from the navigator,
    // and not to the opposite of the navigator's present value.
    AddEdit(actions.EnablePlotAdjustmentsAction, Operation::EnablePlotAdjustments, [this] {
        window.navigator->SetPlotAdjustments(!actions.EnablePlotAdjustmentsAction.Checked);
    }).CheckedWhen([this] { return window.navigator->HasPlotAdjustments(); });
    // Without an aligned plot view there are no adjustments to reset, and the command does
    // nothing.
    AddEdit(actions.ClearPlotAdjustmentsAction, Operation::ClearPlotAdjustments, [this] {
        if (const auto plot = view.GetAlignedPlotView())
            ResetTransformationOperation::Execute(project, *plot);
    });
}

void SimulatorViewCommands::AddShapeCommands() {
    AddEdit(actions.SplitAction, Operation::Split, [this] {
        SplitOperation::Execute(project);
        window.selection.RefreshSelectionState(true, true);
    });
    AddEdit(actions.HideDistractingEdgesAction, Operation::HideDistractingEdges,
            [this] { EdgeRefineOperation::Execute(project); });
    AddEdit(actions.ConvertLinesToPipesAction, Operation::ConvertLinesToPipes,
            [this] { ConvertLinesToPipesOperation::Execute(project); });
    // Has no function, so Run reports it as handled without acting. The entry is there for the
    // state: exactly one top-level object must be selected.
    AddEdit(actions.Edit, Operation::Edit, nullptr).When([this] {
        return summary.topLevelCount == 1;
    });
    AddEdit(actions.ScaleDrawingUnitAction, Operation::ScaleDrawingUnit, nullptr);
}

void SimulatorViewCommands::AddMappingCommands() {
    // The region is cleared first, so that mapping starts with the whole picture and not with a
    // region left from earlier. EnterMode comes last because it refreshes the selection state,
    // which should see the new mapping style.
    AddEdit(actions.MapMaterialAction, Operation::MapMaterial, [this] {
        window.selection.SetMappingRegion(nullptr);
        SetMaterialMappingStyleOperation::Execute(
            project, Model::Base::MaterialProperty::MappingStyles::Manual);
        EnterMode(EditMode::MaterialMapping);
    });
    // The commands of this mode use Add and not AddEdit, whose demand for the normal mode would
    // contradict this condition and keep them disabled for good.
    const auto isMapping = [this] {
        return window.selection.GetEditMode() == EditMode::MaterialMapping;
    };
    Add(actions.MapMappingToExtentsAction, [this] { MapToExtents(); }).When(isMapping);
    Add(actions.ResetMappingAction, [this] {
        ResetMaterialMappingTransformationOperation::Execute(project);
        window.selection.RefreshSelectionState(true, false);
    }).When(isMapping);
    Add(actions.EditMappingRegionsAction, [this] {
        Dialogs::MappingRegionsDialog::Show(window, project);
        window.selection.RefreshSelectionState(true, false);
    }).When(isMapping);
    // Depends on the region alone, not on the mode.
    Add(actions.ClearMappingRegionAction, [this] { SelectMappingRegion(nullptr); }).When([this] {
        return window.selection.GetMappingRegion() != nullptr;
    });
}

void SimulatorViewCommands::AddFixtureCommands() {
    using Frames = RemoveSlotFramesOperation::Frames;
    AddEdit(actions.UnitAction, Operation::Unit,
            [this] { Dialogs::SequentialUnitDialog::Show(window, project); });
    AddEdit(actions.CircuitAction, Operation::Circuit,
            [this] { Dialogs::SequentialCircuitDialog::Show(window, project); });
    AddEdit(actions.ChannelAction, Operation::Channel,
            [this] { Dialogs::SequentialChannelDialog::Show(window, project); });
    AddEdit(actions.PatchAction, Operation::Patch, [this] {
        PromptHandlers::PatchPromptHandler prompt(window);
        PatchOperation(project).Execute(prompt);
    });
    AddEdit(actions.UnpatchAction, Operation::Unpatch, [this] { UnpatchSelection(project); });
    // Either way of focusing is enough: if only FocusByHand is open, the command is still enabled,
    // provided that the view has solid faces.
    AddEdit(actions.FocusAction, Operation::FocusByLevels, [this] { EnterMode(EditMode::Focus); })
        .Needs(Operation::FocusByHand)
        .When([this] { return view.HasSolidFaces(); });
    AddEdit(actions.RemoveFiltersAction, Operation::RemoveFilters,
            [this] { RemoveSlotFramesOperation::Execute(project, Frames::Filters); });
    AddEdit(actions.RemoveGobosAction, Operation::RemoveGobos,
            [this] { RemoveSlotFramesOperation::Execute(project, Frames::Gobos); });
}

void SimulatorViewCommands::AddSelectingCommands() {
    // Does not ask for the editing state, so a view that cannot edit may still measure.
    Add(actions.MeasureAction, [this] { window.StartMeasuring(); }).When([this] {
        return window.selection.GetEditMode() == EditMode::Normal && window.camera.IsPlanAligned();
    });
    using enum SelectionOperation;
    // Each rule gets the same filter, which keeps objects that this view does not show out of the
    // selection. The function pointer is captured by value because the parameter is gone by the
    // time the command runs.
    const auto addRule = [this](UserAction& action, Operation operation, auto* select) {
        Add(action, [this, select] {
            select(project, [this](const Model::Base::Object& object) {
                return ObjectVisibleInView(object, view);
            });
        }).Needs(operation);
    };
    addRule(actions.SelectAllByLayerAction, SelectByLayer, SelectByLayerOperation::Execute);
    addRule(actions.SelectAllByLocation, SelectByLocation, SelectByLocationOperation::Execute);
    addRule(actions.SelectAllByModelAction, SelectByModel, SelectByModelOperation::Execute);
    addRule(actions.SelectAllByDrawingBlockNameAction, SelectByDrawingBlockName,
            SelectByDrawingBlockNameOperation::Execute);
    addRule(actions.SelectAllMotionControlled, SelectMotionControlled,
            SelectMotionControlledOperation::Execute);
    addRule(actions.SelectAllConnectedTruss, SelectConnectedTruss,
            SelectAdjacentTrussOperation::Execute);
    addRule(actions.SelectAllFixturesOnTruss, SelectFixturesOnTruss,
            SelectByTrussOperation::Execute);
    addRule(actions.SelectAllByFixtureType, SelectByFixtureType,
            SelectByFixtureTypeOperation::Execute);
    addRule(actions.SelectAllByFixtureGroup, SelectByFixtureGroup,
            SelectByFixtureGroupOperation::Execute);
    addRule(actions.SelectAllByCableType, SelectByCableType, SelectByCableTypeOperation::Execute);

    using Placement = SelectOnlyAnnotationsOperation::Placement;
    // The placement is copied into the command. Outside plot space the actions may still be
    // offered by the selection but are disabled.
    const auto addLabels = [this](UserAction& action, Operation operation, Placement placement) {
        Add(action, [=, this] { SelectOnlyAnnotationsOperation::Execute(project, placement); })
            .Needs(operation)
            .When([this] { return view.GetModelSpace() == ModelSpace::Plot; });
    };
    addLabels(actions.SelectOnlyFrontAnnotations, SelectOnlyFrontAnnotations, Placement::Front);
    addLabels(actions.SelectOnlyCentreAnnotations, SelectOnlyCentreAnnotations, Placement::Centre);
    addLabels(actions.SelectOnlyTailAnnotations, SelectOnlyTailAnnotations, Placement::Tail);

    Add(actions.DeselectAction, InTransaction(project, Selection::DeselectAll)).When([this] {
        return window.selection.GetEditMode() == EditMode::Normal && summary.count > 0;
    });
}

void SimulatorViewCommands::AddCameraCommands() {
    // These three have neither operations nor conditions and are therefore enabled at all times.
    Add(actions.SwingToTop, [this] { view.Camera->SetTopView(); });
    Add(actions.SwingToFront, [this] { view.Camera->SetFrontView(); });
    Add(actions.SwingToSection, [this] { view.Camera->SetSideView(); });
    Add(actions.SwingToSelection, [this] { SwingToSelection(); })
        .Needs(Operation::SwingToSelection)
        .When([this] { return view.IsOrthographic(); });
    Add(actions.FocusSelection, [this] { FitView(true); }).When([this] {
        return summary.count > 0;
    });
    Add(actions.FocusAll, [this] { FitView(false); });
    // The index is captured by value, so that each command keeps its own number when the loop
    // moves on. Both arrays are walked with the size of the first and must be equally long.
    for (uint32_t i = 0; i < std::size(actions.RecallPositions); ++i) {
        Add(actions.RecallPositions[i], [this, i] { window.camera.RecallCameraPosition(i); });
        Add(actions.StorePositions[i], [this, i] { window.camera.StoreCameraPosition(i); });
    }
}

void SimulatorViewCommands::AddDisplayCommands() {
    using Types = Model::Base::SimulatorView::Types;
    // The actions behave like radio buttons: each is checked by comparing the view's type with its
    // own, so setting one unchecks the others at the next ApplyStates.
    const auto addType = [this](UserAction& action, Types type) {
        Add(action, [=, this] { view.Type.Set(type, true); }).CheckedWhen([=, this] {
            return view.Type == type;
        });
    };
    addType(actions.TypeWireframe, Types::Wireframe);
    addType(actions.TypePlot, Types::Plot);
    addType(actions.TypeLive, Types::Live);
    addType(actions.TypeCustom, Types::Custom);

    // The return type must be spelled out. Without it the lambda would return a copy of the
    // command, and a When chained to the call would change that copy and not the table.
    const auto addSwitch = [this](UserAction& action, auto& isOn) -> Command& {
        return Add(action, [&isOn] { isOn.Set(!isOn, true); }).CheckedWhen([&isOn] {
            return isOn.Get();
        });
    };
    addSwitch(actions.Grid, view.Grid);
    addSwitch(actions.Widgets, view.Widgets);
    addSwitch(actions.HiddenObjects, view.HiddenObjects);
    addSwitch(actions.ProjectInformation, view.ProjectInformation).When([this] {
        return view.GetModelSpace() == ModelSpace::Live;
    });
    addSwitch(actions.FixtureInformation, view.FixtureInformation).When([this] {
        return view.GetModelSpace() != ModelSpace::Plot;
    });
    addSwitch(actions.SelectionNavigator, view.SelectionNavigator);
    addSwitch(actions.ViewNavigator, view.ViewNavigator);

    // Saving and rendering take opposite sides of this condition, so exactly one of them is
    // available after each ApplyStates.
    const auto isLit = [this] {
        return view.GetModelSpace() == ModelSpace::Live && view.HasSolidFaces();
    };
    Add(actions.SaveImage, [this] {
        SimulatorViewImages(window).SaveImage();
    }).When(std::not_fn(isLit));
    Add(actions.RenderImage, [this] { SimulatorViewImages(window).RenderImage(); }).When(isLit);
}

void SimulatorViewCommands::AddDeveloperCommands() {
    // Added without a function, so that Run claims these actions although it does nothing for
    // them.
    for (UserAction* action :
         {&actions.ToggleDebugRenderingMode, &actions.ToggleDebugRenderingSubMode,
          &actions.ReloadShaders, &actions.SaveFrameCapture})
        Add(*action, nullptr);
    Add(actions.DebugPane, [this] {
        window.debugPane->SetVisible(!window.debugPane->IsVisible());
        // Sets the check mark at once; the next ApplyStates arrives at the same value through
        // CheckedWhen.
        actions.DebugPane.SetChecked(window.debugPane->IsVisible());
        window.RequestRedraw();
    }).CheckedWhen([this] { return window.debugPane->IsVisible(); });
}

void SimulatorViewCommands::EnterMode(EditMode mode) {
    // The mode has to change before the refresh, which would otherwise work with the old one.
    window.selection.SetEditMode(mode);
    window.selection.RefreshSelectionState(true, false);
}

void SimulatorViewCommands::SelectMappingRegion(const MappingRegion* region) {
    window.selection.SetMappingRegion(region);
    window.selection.RefreshSelectionState(true, false);
}

void SimulatorViewCommands::MapToExtents() {
    const Core::Types::BoundingBox box = window.selection.GetExtent();
    if (!box.valid)
        return;
    // The face is chosen from the nearest axis, so the view need not be aligned exactly. The
    // orientation must run along the axes of the box for MapOntoFace to measure its sides.
    Matrix4f mapping = MapOntoFace(box, window.camera.GetNearestOrientation({}));
    if (const MappingRegion* region = window.selection.GetMappingRegion()) {
        const auto part = region->GetNormalizedRectangle();
        if (!part)
            return;
        // Goes in front, so that a point passes from the picture to the region's unit square and
        // then to the face. With the 4 by 2 by 1 box and the region in the examples above, (0.75,
        // 0.5) becomes (0.5, 0.5) and then (2, 1, 1).
        mapping.PreMultiply(MapFromRegion(*part));
    }
    // Something flat that is seen edge-on has no face.
    if (Matrix4f(mapping).Invert())
        SetMaterialMappingTransformationOperation::Execute(project, mapping);
}

void SimulatorViewCommands::SwingToSelection() {
    // Summarized afresh, because the stored summary dates from the last ApplyStates. The
    // orientation is used only once the operation is known to be open.
    const SelectionOperationMask mask = window.selection.Summarize().mask;
    if (!mask.IsOpen(Operation::SwingToSelection))
        return;
    window.camera.SwingTo(mask.Orientation);
    window.selection.RefreshSelectionState(true, false);
}

void SimulatorViewCommands::FitView(bool selectionOnly) {
    // The aspect ratio goes along so that the extent can be fitted to the window's shape, and
    // HiddenObjects so that the query knows whether hidden objects count.
    GetExtentOperation::FocusCamera(*view.Camera.Get(),
                                    {window.GetExtentQuery(), view.HiddenObjects},
                                    window.camera.GetAspectRatio(), selectionOnly);
}

}  // namespace UI::Windows
