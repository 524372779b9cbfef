/*
 * Decides what happens when something is dragged over a view and dropped there. QueryDrop answers
 * while the cursor moves and marks the objects that would receive the item; Drop then acts on
 * those highlights, so it relies on the query that came before it. Selectables are handed to a
 * SelectablesDrag that lives from the first accepted query to the drop or the leave, patch entries
 * have a path of their own, and other items follow a table of rules by kind. DragLeave clears the
 * highlights and ends a drag that was not dropped.
 */
#include "UI/Windows/Simulator/SimulatorViewDropTarget.h"

#include <algorithm>
#include <deque>
#include <vector>

#include "Application/Settings/Translator.h"
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Menu.h"
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Highlight.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/SimulatorView.h"
#include "Model/Operations/MaterialOperations.h"
#include "Model/Operations/PropertyOperations.h"
#include "Model/Operations/SelectionOperationMask.h"
#include "Model/Operations/SelectionQueries.h"
#include "Model/Operations/TransformOperation.h"
#include "UI/Support/Editing/ItemDragAndDrop.h"
#include "UI/Support/Editing/MaterialPartNames.h"
#include "UI/Support/Editing/PatchEntry.h"
#include "UI/Support/Editing/SelectablesDragAndDrop.h"
#include "UI/Windows/Simulator/SelectablesDrag.h"
#include "UI/Windows/Simulator/SimulatorViewWindow.h"

namespace UI::Windows {

using namespace Model::Base;
using namespace Model::Operations;
using namespace Support;
using Application::Translator;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Core::Windows::DragAndDrop;
using Core::Windows::DragState;

namespace {

constexpr int32_t fixtureSpacing = 30;  // pixels between fixtures that are dropped together

// Not the same as a rule without a predicate: this one still needs an object under the cursor,
// while null sends the item to the view.
bool IsAnything(const Object&) {
    return true;
}

bool IsFixture(const Object& object) {
    return As<Fixture>(object);
}

bool IsLamp(const Object& object) {
    return As<LightingFixture>(object);
}

bool TakesMaterial(const Object& object) {
    return object.Kind == ObjectKind::Static || object.Kind == ObjectKind::Truss ||
           object.Kind == ObjectKind::Wizard;
}

// The cast is unchecked. Compare drag.Kind with Payload::kind before calling this.
template <typename Payload>
auto& GetItem(DragAndDrop& drag) {
    return static_cast<Payload&>(drag).Item;
}

// Of the items that are referred to, not copied. A reference must not lead out of its project.
template <typename Payload>
bool IsForeign(DragAndDrop& drag, const Project& project) {
    // The kind is tested first, because the cast is valid only for a matching payload. Items of
    // other kinds are not foreign by this test.
    return drag.Kind == Payload::kind && GetItem<Payload>(drag).GetProject() != &project;
}

// To the fixtures among the objects, in the order in which the user has selected them.
void AssignPatchEntries(std::span<const PatchEntry> entries, std::vector<Object*> objects) {
    // Removing everything else first is what makes the cast to Fixture below valid. After sorting,
    // the shorter list sets the end: for fixtures with the stamps 7, 2 and 5 and two entries,
    // stamp 2 gets the first entry, stamp 5 the second, and stamp 7 stays as it is.
    std::erase_if(objects, [](const Object* object) { return !IsFixture(*object); });
    std::ranges::stable_sort(objects, {}, &Object::SelectionStamp);
    for (size_t i = 0; i < std::min(objects.size(), entries.size()); ++i)
        entries[i].AssignTo(static_cast<Fixture&>(*objects[i]));
}

std::optional<size_t> ChooseFromMenu(SimulatorViewWindow& window, std::span<const String> choices) {
    // A deque leaves earlier actions in place as it grows, so the references given to the menu
    // stay valid; a vector could move them. It is declared before the menu and thus outlives it.
    std::deque<Core::Windows::UserAction> actions;
    Core::Windows::Menu menu(true);
    for (const String& choice : choices) {
        actions.emplace_back(choice);
        // Counts from 0, since the action is already in the list: the first one gets 1 - 1 = 0.
        // The caller receives this number as the index into its choices.
        actions.back().Parameter = int32_t(actions.size() - 1);
        menu.AppendAction(actions.back());
    }
    const Core::Windows::UserAction* chosen = window.ShowPopupMenu(menu);
    return chosen ? std::optional<size_t>(chosen->Parameter) : std::nullopt;
}

}  // namespace

// One row for a kind of item. QueryItem uses accepts and operation while the item hovers, and Drop
// uses only the last function. Where accepts is null, operation is not looked at.
struct SimulatorViewDropTarget::ItemRule {
    int32_t kind;
    bool (*accepts)(const Object&);  // null for items that go to the view
    SelectionOperation operation;    // which the highlighted objects must allow
    void (*drop)(SimulatorViewDropTarget& target, DragAndDrop& drag, Point cursor);
};

const SimulatorViewDropTarget::ItemRule* SimulatorViewDropTarget::FindItemRule(int32_t kind) {
    using Target = SimulatorViewDropTarget;
    // Static, because a pointer to a row is returned and must remain valid after the call. To
    // support another kind of item, add a row; kinds must be unique, as the first match is taken.
    static constexpr ItemRule rules[] = {
        {FilterDragAndDrop::kind, IsLamp, SelectionOperation::AddFilter,
         [](Target& target, DragAndDrop& drag, Point) {
             AddFilterOperation::Execute(target.project, GetItem<FilterDragAndDrop>(drag));
         }},
        {GoboDragAndDrop::kind, IsLamp, SelectionOperation::AddGobo,
         [](Target& target, DragAndDrop& drag, Point) {
             AddGoboOperation::Execute(target.project, GetItem<GoboDragAndDrop>(drag));
         }},
        {FrameListDragAndDrop::kind, IsLamp, SelectionOperation::ReplaceFrameList,
         [](Target& target, DragAndDrop& drag, Point) {
             ReplaceFrameListOperation::Execute(target.project,
                                                GetItem<FrameListDragAndDrop>(drag));
         }},
        {LayerDragAndDrop::kind, IsAnything, SelectionOperation::SetLayer,
         [](Target& target, DragAndDrop& drag, Point) {
             SetLayerOperation::Execute(target.project, VisitorFilter::Highlighted,
                                        &GetItem<LayerDragAndDrop>(drag), true);
         }},
        {MaterialDragAndDrop::kind, TakesMaterial, SelectionOperation::SetMaterial,
         [](Target& target, DragAndDrop& drag, Point) {
             target.DropMaterial(GetItem<MaterialDragAndDrop>(drag));
         }},
        {PlotSymbolDragAndDrop::kind, IsFixture, SelectionOperation::SetPlotSymbol,
         [](Target& target, DragAndDrop& drag, Point cursor) {
             target.DropPlotSymbol(GetItem<PlotSymbolDragAndDrop>(drag), cursor);
         }},
        {FilterSetDragAndDrop::kind,
         nullptr,
         {},
         [](Target& target, DragAndDrop& drag, Point) {
             target.window.view.LayerSet.Set(&GetItem<FilterSetDragAndDrop>(drag), true);
         }},
        {PlotStyleDragAndDrop::kind,
         nullptr,
         {},
         [](Target& target, DragAndDrop& drag, Point) {
             target.window.view.PlotStyle.Set(&GetItem<PlotStyleDragAndDrop>(drag), true);
         }},
    };
    const auto rule = std::ranges::find(rules, kind, &ItemRule::kind);
    return rule != std::end(rules) ? rule : nullptr;
}

// DropMaterial asks through choose and does not open the menu itself, so the way of asking can be
// exchanged without touching it.
SimulatorViewDropTarget::SimulatorViewDropTarget(SimulatorViewWindow& window)
    : choose(
          [&window](std::span<const String> choices) { return ChooseFromMenu(window, choices); }),
      window(window),
      project(window.project) {}

// Defined here, where SelectablesDrag is a complete type, as its unique_ptr needs that in order to
// delete it.
SimulatorViewDropTarget::~SimulatorViewDropTarget() = default;

int32_t SimulatorViewDropTarget::QueryDrop(DragAndDrop& drag, Point cursor, uint32_t modifiers) {
    hovered = true;
    if (window.interactionState != InteractionState::Editing)
        return DragState::NoTarget;
    window.RequestRedraw();
    // Selectables come before the test for the normal mode, because the replace mode accepts some
    // of them too.
    if (drag.Kind == SelectablesDragAndDrop::kind)
        return QuerySelectables(drag, cursor, modifiers);
    if (window.selection.GetEditMode() != EditMode::Normal)
        return DragState::NoTarget;
    if (drag.Kind == PatchEntriesDragAndDrop::kind)
        return QueryPatchEntries(static_cast<PatchEntriesDragAndDrop&>(drag).Entries, cursor);
    const ItemRule* rule = FindItemRule(drag.Kind);
    return rule ? QueryItem(*rule, drag, cursor) : DragState::NoTarget;
}

int32_t SimulatorViewDropTarget::QueryItem(const ItemRule& rule, DragAndDrop& drag, Point cursor) {
    // Tested before anything is highlighted, so a refused item leaves the project untouched.
    if (IsForeign<LayerDragAndDrop>(drag, project) ||
        IsForeign<FilterSetDragAndDrop>(drag, project) ||
        IsForeign<PlotStyleDragAndDrop>(drag, project))
        return DragState::NoTarget;
    if (!rule.accepts)
        return DragState::CanDropA;

    // A write lock although this is only a query, because the highlights of objects change.
    const DocumentWriteTransactionLock lock(&project);
    if (!HighlightDropTarget(cursor, rule.accepts)) {
        // A plot symbol needs no target: over empty space DropPlotSymbol makes a new object for
        // it. Other items have nowhere to go there.
        return drag.Kind == PlotSymbolDragAndDrop::kind ? DragState::CanDropHereA
                                                        : DragState::NotHere;
    }
    // The mask is worked out for the highlighted objects and not for the selection, since those
    // are the ones that would receive the item.
    GetSelectionOperationMaskOperation::Options options{.Filter = VisitorFilter::Highlighted};
    if (drag.Kind == FrameListDragAndDrop::kind)
        options.DraggedFrameList = &GetItem<FrameListDragAndDrop>(drag);
    const auto mask = GetSelectionOperationMaskOperation::Execute(project, options);
    return mask.IsOpen(rule.operation) ? AcceptHighlighted() : DragState::NotHere;
}

int32_t SimulatorViewDropTarget::QueryPatchEntries(std::span<const PatchEntry> entries,
                                                   Point cursor) {
    const DocumentWriteTransactionLock lock(&project);
    if (!HighlightDropTarget(cursor, IsFixture)) {
        // Without a fixture under the cursor the drop has to create fixtures, which takes a type
        // in each entry. One entry without a type refuses the whole set.
        return std::ranges::all_of(entries, &PatchEntry::Type) ? DragState::CanDropHereA
                                                               : DragState::NotHere;
    }
    const std::vector<Object*> objects = GetHighlightedObjectsOperation::Execute(project);
    const bool isTaken = std::ranges::any_of(objects, [](const Object* object) {
        const auto* fixture = As<Fixture>(object);
        return fixture && fixture->ConsoleIdentifier != Fixture::noConsoleIdentifier;
    });
    // The entries must match the highlighted objects one to one, and none may be patched yet. Two
    // entries over a selection of two fixtures and a truss are refused, because 3 objects are not
    // 2.
    return objects.size() == entries.size() && !isTaken ? AcceptHighlighted() : DragState::NotHere;
}

int32_t SimulatorViewDropTarget::QuerySelectables(DragAndDrop& drag, Point cursor,
                                                  uint32_t modifiers) {
    const auto& payload = static_cast<SelectablesDragAndDrop&>(drag);
    const EditMode mode = window.selection.GetEditMode();
    // In the replace mode only library items pass; in other modes besides the normal one nothing
    // does. This is tested on each call, also while a drag is under way.
    const bool replaces = mode == EditMode::Replace && payload.IsLibraryItem();
    if (!payload.AcceptedByView || (mode != EditMode::Normal && !replaces))
        return DragState::NoTarget;
    if (selectablesDrag)
        return selectablesDrag->Continue(cursor, modifiers);
    // Only the first accepted query gets here; later ones go to Continue above. If no drag can
    // begin, the member stays empty and the next query tries again.
    selectablesDrag = SelectablesDrag::Begin(*this, payload, cursor);
    if (!selectablesDrag)
        return DragState::NoTarget;
    return replaces ? DragState::NotHere : DragState::CanDropHereA;
}

void SimulatorViewDropTarget::Drop(DragAndDrop& drag, Point cursor) {
    // Moving the drag into a local empties the member before Drop runs and destroys the drag at
    // the end of the statement, so the next query begins a new one.
    if (const std::unique_ptr<SelectablesDrag> ending = std::move(selectablesDrag))
        ending->Drop();
    else if (drag.Kind == PatchEntriesDragAndDrop::kind)
        DropPatchEntries(static_cast<PatchEntriesDragAndDrop&>(drag).Entries, cursor);
    else if (const ItemRule* rule = FindItemRule(drag.Kind))
        rule->drop(*this, drag, cursor);
}

void SimulatorViewDropTarget::DragLeave() {
    // Ends the drag without calling its Drop. The highlights are cleared as well, so a later drop
    // cannot act on objects from this one.
    selectablesDrag.reset();
    hovered = false;
    const DocumentWriteTransactionLock lock(&project);
    Highlight::SetVisitor(false).Walk(project);
    window.RequestRedraw();
}

void SimulatorViewDropTarget::ShowDrag(Gx::RenderView& view) {
    if (selectablesDrag)
        selectablesDrag->Show(view);
}

void SimulatorViewDropTarget::DropPatchEntries(std::span<const PatchEntry> entries, Point cursor) {
    const DocumentWriteTransactionLock lock(&project);
    std::vector<Object*> highlighted = GetHighlightedObjectsOperation::Execute(project);
    // Highlighted objects mean that the last query found fixtures to patch. Otherwise new fixtures
    // are made at the cursor, and only then does the plan flag need an update.
    if (!highlighted.empty())
        return AssignPatchEntries(entries, std::move(highlighted));
    AddPatchEntries(entries, cursor);
    UpdatePlanFlag();
}

void SimulatorViewDropTarget::AddPatchEntries(std::span<const PatchEntry> entries,
                                              std::optional<Point> cursor) {
    const DocumentWriteTransactionLock lock(&project);
    // Cleared first, so that the new fixtures alone are selected at the end.
    Selection::DeselectAll(project);
    for (const PatchEntry& entry : entries) {
        std::unique_ptr<Fixture> fixture = entry.CreateFixture(project);
        if (!fixture)
            continue;
        if (cursor) {
            Selection::Select(PlaceAtDropPoint(std::move(fixture), *cursor));
            // Moves on only after a fixture has been placed, so an entry that yields none leaves
            // no gap. From x = 100, three fixtures land at 100, 130 and 160; if the second fails,
            // the third takes 130.
            cursor->x += fixtureSpacing;
        } else {
            // Without a cursor the entry itself says where its fixture belongs, and no spacing is
            // applied.
            fixture->SetSceneTransformation(entry.GetPlacement(*fixture), false);
            Selection::Select(*project.Objects.Add(std::move(fixture)));
        }
    }
}

void SimulatorViewDropTarget::DropMaterial(const Material& material) {
    std::vector<uint32_t> parts = SetMaterialOperation::CollectParts(project);
    // With fewer than two parts there is nothing to ask, and the material is set without naming a
    // part.
    if (parts.size() < 2)
        return SetMaterialOperation::Execute(project, &material);

    std::vector<String> choices;
    const String assignTo = Translator::Translate(U"Common", U"AssignTo");
    for (const uint32_t part : parts)
        choices.push_back(String::FormatWithString(assignTo, GetMaterialPartName(part)).ToString());
    choices.push_back(Translator::Translate(U"Common", U"AssignToAll"));
    // Keeps parts and choices equally long, so one index serves both. For the parts 4 and 9 the
    // menu has three entries, and index 2 leads to everyPart. Dismissing the menu changes nothing.
    parts.push_back(SetMaterialOperation::everyPart);
    if (const std::optional<size_t> choice = choose(choices))
        SetMaterialOperation::Execute(project, &material, parts[*choice]);
}

void SimulatorViewDropTarget::DropPlotSymbol(const PlotSymbol& symbol, Point cursor) {
    const DocumentWriteTransactionLock lock(&project);
    if (!GetHighlightedObjectsOperation::Execute(project).empty())
        return SetPlotSymbolOperation::Execute(project, symbol);

    auto object = std::make_unique<Symbol>(&project);
    // The new object holds a clone made for this project and not the dragged symbol itself.
    object->PlotSymbol.Set(symbol.Clone(&project), false);
    SetLayerOperation::ExecuteOn(*object, project.CurrentDrawingLayer.Get());
    Selection::DeselectAll(project);
    Selection::Select(PlaceAtDropPoint(std::move(object), cursor));
    UpdatePlanFlag();
}

Object* SimulatorViewDropTarget::HighlightTargetObject(Point cursor, const Predicate& accepts) {
    Object* target = nullptr;
    // Both corners are the cursor, so this picks at a point. Only the first hit is considered: if
    // it is not accepted, objects behind it are not tried.
    if (const auto* picked = window.frame.PickInRect(cursor, cursor, {.hideMarked = true})) {
        if (picked->GetCount() > 0 && accepts(*picked->begin()->object))
            target = picked->begin()->object;
    }
    Highlight::SetVisitor(false).Walk(project);
    // Highlights follow the cursor and must not fill the undo history. Callers need to hold a
    // write lock, as both queries here do.
    if (target)
        target->Highlighted.SetWithoutUndo(true);
    return target;
}

bool SimulatorViewDropTarget::HighlightDropTarget(Point cursor, const Predicate& accepts) {
    const Object* target = HighlightTargetObject(cursor, accepts);
    // Over a selected object the highlight spreads to the whole selection, so the drop reaches all
    // of it. Over an unselected one it stays with that object, whatever else is selected.
    if (target && target->Selected)
        Selection::CopyToHighlightVisitor().Walk(project);
    return target;
}

int32_t SimulatorViewDropTarget::AcceptHighlighted() const {
    return GetHighlightedObjectsOperation::Execute(project).size() > 1 ? DragState::CanDropHereB
                                                                       : DragState::CanDropHereA;
}

// A plan says nothing about depth: that is the insertion point's.
Vector3f SimulatorViewDropTarget::GetDropPoint(Point cursor) const {
    const auto x = float(cursor.x), y = float(cursor.y);
    // Asks for axis-aligned and not plan-aligned: in a view that is merely swung to the selection,
    // PixelToPlanePoint would return the insertion point itself, wherever the cursor is. Such
    // views use the plane through the focus point, like perspective ones.
    if (window.camera.IsAxisAligned())
        return window.camera.PixelToPlanePoint(x, y, project.InsertionPointOffset);
    const auto [width, height] = window.camera.GetSize();
    return window.view.PickPointOnPlane(x, y, float(width), float(height),
                                        window.view.Camera->GetPose().GetFocusPoint());
}

Object& SimulatorViewDropTarget::PlaceAtDropPoint(std::unique_ptr<Object> object, Point cursor) {
    // Moved before it joins the project, so no separate undo step is recorded for the move. The
    // filter takes everything, because a new object is neither selected nor highlighted yet.
    TransformOperation::ExecuteOn(*object, Matrix4f::FromTranslation(GetDropPoint(cursor)),
                                  {.Filter = VisitorFilter::All, .RecordUndo = false});
    return *project.Objects.Add(std::move(object));
}

void SimulatorViewDropTarget::UpdatePlanFlag() {
    window.selection.planFlag = window.camera.IsPlanAligned();
}

}  // namespace UI::Windows
