/*
 * Carries out a drag over a simulator view as one document transaction that is reopened for each
 * step. Begin opens it and puts in marked copies, Continue either finds a target or moves the
 * copies, and Show passes the state to the renderer. Drop then commits the copies through Finish,
 * or rolls them back and changes the target instead. The mark is how later steps find the copies,
 * and the highlight is how a drop finds its target. A drag destroyed before Finish rolls its
 * transaction back.
 */
#include "UI/Windows/Simulator/SelectablesDrag.h"

#include <algorithm>
#include <utility>

#include "Application/Settings/Translator.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Objects/Highlight.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/CloneSelectionOperation.h"
#include "Model/Operations/GetExtentOperation.h"
#include "Model/Operations/PropertyOperations.h"
#include "Model/Operations/ReplaceOperations.h"
#include "Model/Operations/SelectionOperationMask.h"
#include "Model/Operations/SelectionQueries.h"
#include "Model/Operations/TransformOperation.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Support/Editing/SelectablesDragAndDrop.h"
#include "UI/Windows/Simulator/SimulatorViewDropTarget.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using namespace Model::Base;
using namespace Model::Operations;
using Application::Translator;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Core::Windows::DragState;
using Support::SelectablesDragAndDrop;
using Acquire = Document::AcquireMode;
using Release = Document::ReleaseMode;

namespace {

template <NodeType... types>
bool IsOfType(const Object& object) {
    return ((object.GetType() == types) || ...);
}

bool IsAccessory(const Object& object) {
    const auto* lamp = As<LightingFixture>(object);
    return lamp && (lamp->Type == LightingFixture::Types::FrontMountAccessory ||
                    lamp->Type == LightingFixture::Types::YokeAccessory);
}

bool IsGroup(const DocumentNode& node) {
    return node.GetType() == NodeType::Group;
}

// Gives operations on different classes the one signature that the rule table holds. The cast is
// unchecked, so a rule's isModel must have confirmed the class before this runs.
template <typename Class, void (*operation)(Project&, const Class&)>
void ExecuteWith(Project& project, const Object& model) {
    operation(project, static_cast<const Class&>(model));
}

// A measure of the library lies flat, where the front and the side would see only its edge.
Matrix4f GetTurnIntoView(const SimulatorView& view) {
    // The rows are where the axes go: standUp sends z to -y, and toSide sends x to z. Together
    // they take a flat measure from the x-z plane into the z-y plane that the side view shows.
    constexpr Matrix4f standUp{{{1, 0, 0, 0}, {0, 0, 1, 0}, {0, -1, 0, 0}, {0, 0, 0, 1}}};
    constexpr Matrix4f toSide{{{0, 0, 1, 0}, {0, 1, 0, 0}, {-1, 0, 0, 0}, {0, 0, 0, 1}}};
    if (view.IsOrthographic() && view.Camera->IsSideView())
        return standUp * toSide;
    return view.IsOrthographic() && view.Camera->IsFrontView() ? standUp : Matrix4f();
}

}  // namespace

// What an object of the library does to the one that it is dropped on.
struct SelectablesDrag::LibraryRule {
    EditMode mode;
    // Tests the dragged object, while accepts tests the one under the pointer. The cast in execute
    // relies on isModel.
    bool (*isModel)(const Object&);
    bool (*accepts)(const Object&);
    SelectionOperation operation;  // which the highlighted objects must allow
    void (*execute)(Project&, const Object& model);
};

const SelectablesDrag::LibraryRule* SelectablesDrag::FindLibraryRule() const {
    constexpr NodeType group = NodeType::Group, scenery = NodeType::Static, truss = NodeType::Truss,
                       lamp = NodeType::LightingFixture, shape = NodeType::LightingShape;
    // Static because a pointer into the table is returned. No two rules share both mode and model,
    // so their order does not matter. An accessory is a lighting fixture too: in Normal mode it is
    // attached, in Replace mode it follows the rule for lamps.
    static constexpr LibraryRule rules[] = {
        {EditMode::Normal, IsAccessory, IsOfType<lamp>, SelectionOperation::AttachLightingFixture,
         ExecuteWith<LightingFixture, AttachLightingFixtureOperation::ExecuteOnHighlighted>},
        {EditMode::Replace, IsOfType<truss>, IsOfType<group, scenery, truss>,
         SelectionOperation::ReplaceWithTruss,
         ExecuteWith<Truss, ReplaceWithTrussOperation::ExecuteOnHighlighted>},
        {EditMode::Replace, IsOfType<lamp>, IsOfType<group, scenery, lamp, shape>,
         SelectionOperation::ReplaceWithLightingFixture,
         ExecuteWith<LightingFixture, ReplaceWithLightingFixtureOperation::ExecuteOnHighlighted>},
        {EditMode::Replace, IsOfType<shape>, IsOfType<group, scenery, lamp, shape>,
         SelectionOperation::ReplaceWithLightingFixture,
         ExecuteWith<LightingShape, ReplaceWithLightingShapeOperation::ExecuteOnHighlighted>},
        {EditMode::Replace, IsOfType<NodeType::MotionFixture>, IsOfType<group, scenery>,
         SelectionOperation::ReplaceWithMotionFixture,
         ExecuteWith<MotionFixture, ReplaceWithMotionFixtureOperation::ExecuteOnHighlighted>},
    };
    // The edit mode is read on each call, so a change of mode during the drag changes the rule.
    // Without a model there is no rule, which covers objects of a project and library items with
    // several objects.
    const auto rule = std::ranges::find_if(rules, [this](const LibraryRule& rule) {
        return model && rule.mode == window.selection.GetEditMode() && rule.isModel(*model);
    });
    return rule != std::end(rules) ? rule : nullptr;
}

SelectablesDrag::SelectablesDrag(SimulatorViewDropTarget& target,
                                 const SelectablesDragAndDrop& payload)
    : target(target), window(target.window), project(target.project), payload(payload) {}

SelectablesDrag::~SelectablesDrag() {
    // Does nothing after Finish or an earlier roll back.
    RollBack();
    window.snapping.Reset();
}

std::unique_ptr<SelectablesDrag> SelectablesDrag::Begin(SimulatorViewDropTarget& target,
                                                        const SelectablesDragAndDrop& payload,
                                                        Point cursor) {
    std::unique_ptr<SelectablesDrag> drag(new SelectablesDrag(target, payload));
    // Releasing this lock leaves the transaction open, so that Continue, Finish and RollBack can
    // reopen it.
    const DocumentWriteTransactionLock lock(&target.project, Acquire::Open, Release::KeepOpen);
    const DocumentReadTransactionLock sourceLock(payload.Project);
    const std::vector<Object*> objects = payload.GetSelectables();
    if (objects.empty())
        return nullptr;  // the hold ends first, and then the drag rolls it back
    drag->MakeCopies(objects, cursor);
    return drag;
}

void SelectablesDrag::MakeCopies(std::span<Object* const> objects, Point cursor) {
    if (!payload.IsLibraryItem()) {
        const Core::Types::BoundingBox box =
            GetExtentOperation::Execute(objects, {.Query = {.TextMetrics = &window.textMetrics}});
        // The centre of the box around the originals. A box from (0,0,0) to (4,2,2) gives (2,1,1),
        // and a pointer at (5,1,1) then shifts the copies by (3,0,0).
        anchor = (box.minimum + box.maximum) / 2;
    } else if (objects.size() == 1) {
        // Several objects from the library have no model. They can be placed on the stage, but not
        // dropped on a target.
        model = objects.front();
    }
    // Needs the anchor from above, because objects of this project are picked on a plane through
    // it.
    position = GetPointAt(cursor);
    Matrix4f matrix = Matrix4f::FromTranslation(position - anchor);
    if (model && model->Kind == ObjectKind::Measure)
        matrix.PreMultiply(GetTurnIntoView(window.view));

    using namespace CloneSelectionOperation;
    // Copies from a simulator view keep the layers of their originals. The others get none here,
    // and Finish puts them on the current drawing layer.
    const bool keepsLayers = payload.Origin == SelectablesDragAndDrop::Origins::SimulatorView;
    Execute(objects, payload.Project, project,
            keepsLayers ? LayerMode::OfSelection : LayerMode::None, SelectionMode::Mark, matrix);
}

bool SelectablesDrag::IsOfThisProject() const {
    return payload.Project == &project;
}

// Objects of this project keep their distance from the camera.
Vector3f SelectablesDrag::GetPointAt(Point cursor) const {
    if (!IsOfThisProject())
        return target.GetDropPoint(cursor);
    const auto [width, height] = window.camera.GetSize();
    // The plane goes through the anchor, which stays fixed, and not through the position, which
    // changes with each move.
    return window.view.PickPointOnPlane(float(cursor.x), float(cursor.y), float(width),
                                        float(height), anchor);
}

// Undo takes the copies away as they are, so it need not know how they got there.
void SelectablesDrag::TransformCopies(const Matrix4f& matrix) {
    TransformOperation::Execute(project, matrix,
                                {.Filter = VisitorFilter::Marked, .RecordUndo = false});
}

int32_t SelectablesDrag::Continue(Point cursor, uint32_t modifiers) {
    const DocumentWriteTransactionLock lock(&project, Acquire::Reopen, Release::KeepOpen);
    // An empty answer means no target, and the copies go on following the pointer. NotHere means a
    // target that refuses; it counts as a target, so the copies are hidden over it as well.
    const std::optional<int32_t> answer =
        IsOfThisProject() ? QueryOwnTarget(cursor) : QueryLibraryTarget(cursor);
    isOverTarget = answer.has_value();
    // Replacing and fitting an accessory make sense only on another object, so the empty stage
    // refuses the drop.
    const bool needsTarget =
        window.selection.GetEditMode() == EditMode::Replace || (model && IsAccessory(*model));
    // Set before the early return below, so that a snap from an earlier move does not last while
    // the pointer is over a target.
    snaps = !isOverTarget && !needsTarget && !(modifiers & Core::Windows::CtrlKey) &&
            window.camera.IsPlanAligned();
    if (answer)
        return *answer;

    // Moves by the difference to the last position: from (1,0,0) to (4,0,2) is a step of (3,0,2).
    // Over a target neither the copies nor the position change, so the first move after it makes
    // up the whole distance.
    const Vector3f last = std::exchange(position, GetPointAt(cursor));
    TransformCopies(Matrix4f::FromTranslation(position - last));
    return needsTarget ? DragState::NotHere : DragState::CanDropHereA;
}

std::optional<int32_t> SelectablesDrag::QueryOwnTarget(Point cursor) {
    // Asked of the originals and not of the copies, since a drop on a target changes the
    // originals.
    const SelectionOperationMask dragged = GetSelectionOperationMaskOperation::Execute(
        payload.GetSelectables(), {.Filter = VisitorFilter::All});
    const auto canCarry = [&](const Object& object) {
        return dragged.IsOpen(SelectionOperation::AttachToMotionFixture) &&
               object.GetType() == NodeType::MotionFixture;
    };
    const auto canJoin = [&](const Object& object) {
        return dragged.IsOpen(SelectionOperation::AddToGroup) && IsGroup(*object.GetParent());
    };
    const Object* const object = target.HighlightTargetObject(cursor, [&](const Object& object) {
        // Selected objects are passed over, so the selection is not offered one of its own objects
        // as the target.
        return !object.Selected && (canCarry(object) || canJoin(object));
    });
    if (!object)
        return {};
    // Comes before the group, so a motion fixture that is itself a member of a group carries the
    // objects if they allow it.
    if (canCarry(*object))
        return DragState::CanDropHereA;

    // Highlights the outermost group: for a lamp in group B inside group A that is A. The ancestor
    // exists, because canJoin has found the parent to be a group.
    Highlight::SetVisitor(true).WalkNode(
        static_cast<Group&>(*object->FindTopmostAncestorIf(IsGroup)));
    const SelectionOperationMask group = GetSelectionOperationMaskOperation::Execute(
        project, {.Filter = VisitorFilter::Highlighted});
    return group.IsOpen(SelectionOperation::AddToGroup) ? DragState::CanDropHereA
                                                        : DragState::NotHere;
}

std::optional<int32_t> SelectablesDrag::QueryLibraryTarget(Point cursor) {
    const LibraryRule* const rule = FindLibraryRule();
    if (!rule || !target.HighlightDropTarget(cursor, rule->accepts))
        return {};
    // The type of the target fits by now, but the highlighted objects must also allow the
    // operation of the rule with this model.
    const SelectionOperationMask mask = GetSelectionOperationMaskOperation::Execute(
        project, {.Filter = VisitorFilter::Highlighted, .DraggedFixture = model});
    return mask.IsOpen(rule->operation) ? target.AcceptHighlighted() : DragState::NotHere;
}

std::optional<Matrix4f> SelectablesDrag::FindSnap() {
    // Clears the last result first, so that nothing of it remains when the copies no longer snap.
    window.snapping.Reset();
    return snaps ? window.snapping.SnapObjects(VisitorFilter::Marked) : std::nullopt;
}

void SelectablesDrag::Show(Gx::RenderView& view) {
    view.hideMarkedObjects = isOverTarget;
    // The snap is only a preview and leaves the copies where the pointer has them. Finish looks
    // for it again and applies it.
    if (const std::optional<Matrix4f> snap = FindSnap())
        view.preview = {.transform = *snap, .marked = true};
}

void SelectablesDrag::Drop() {
    if (isOverTarget) {
        // The copies must be gone before the target is changed, as that happens in a transaction
        // of its own.
        RollBack();
        return DropOnTarget();
    }
    // Leaves the transaction open, and the destructor rolls it back. The same happens below when
    // the user declines to choose a place.
    if (window.selection.GetEditMode() == EditMode::Replace)
        return;
    if (payload.IsLibraryItem())
        target.UpdatePlanFlag();
    else if (!IsOfThisProject() && !AskForPlace())
        return;
    Finish();
}

void SelectablesDrag::DropOnTarget() {
    const DocumentWriteTransactionLock lock(&project);
    const std::vector<Object*> highlighted = GetHighlightedObjectsOperation::Execute(project);
    if (highlighted.empty())
        return;
    Object& first = *highlighted.front();
    // A rule implies a model, so the model can be dereferenced. Objects of this project have none
    // and go on to the branches below.
    if (const LibraryRule* rule = FindLibraryRule()) {
        Selection::DeselectAll(project);
        rule->execute(project, *model);
    } else if (auto* mover = As<MotionFixture>(first)) {
        SetMotionFixtureOperation::Execute(payload.GetSelectables(), *mover);
    } else if (auto* group = As<Group>(first)) {
        Selection::AddSelectedToGroup(project, *group);
    }
}

bool SelectablesDrag::AskForPlace() {
    const String choices[] = {Translator::Translate(U"Common", U"PlaceHere"),
                              Translator::Translate(U"Common", U"PlaceAtOriginalPosition")};
    const std::optional<size_t> choice = target.choose(choices);
    // No choice compares unequal to 0 and also fails the next test, so the copies stay as they are
    // and the caller gets false.
    if (choice == 0) {
        target.UpdatePlanFlag();
    } else if (choice) {
        const DocumentWriteTransactionLock lock(&project, Acquire::Reopen, Release::KeepOpen);
        // Takes back the whole way from the anchor: with the anchor at (2,1,1) and the copies at
        // (5,1,1) they move by (-3,0,0). Snapping is turned off so that Finish does not shift them
        // from there.
        TransformCopies(Matrix4f::FromTranslation(anchor - position));
        snaps = false;
    }
    return choice.has_value();
}

void SelectablesDrag::Finish() {
    const DocumentWriteTransactionLock lock(&project, Acquire::Reopen, Release::Commit);
    // From here the lock commits at the end of the scope, and the destructor must not roll back.
    isOpen = false;
    // The snap has to be found and applied while the copies are still marked.
    if (const std::optional<Matrix4f> snap = FindSnap())
        TransformCopies(*snap);
    // Makes the copies the new selection: what is marked becomes selected, all else is deselected,
    // and the marks are cleared.
    ObjectVisitor([](Object& object) {
        object.SetSelected(object.Marked, false);
        if (object.Marked)
            object.Marked.SetWithoutUndo(false);
    }).Walk(project);
    // Runs after the visitor, because it finds the copies by their selection.
    if (payload.IsLibraryItem() || payload.Origin != SelectablesDragAndDrop::Origins::SimulatorView)
        SetLayerOperation::Execute(project, VisitorFilter::Selected,
                                   project.CurrentDrawingLayer.Get(), false);
}

void SelectablesDrag::RollBack() {
    // Clearing the flag here lets both Drop and the destructor call this, with only the first call
    // taking effect.
    if (!std::exchange(isOpen, false))
        return;
    project.AcquireWriteLock(Acquire::Reopen);
    project.ReleaseWriteLock(Release::RollBack);
}

}  // namespace UI::Windows
