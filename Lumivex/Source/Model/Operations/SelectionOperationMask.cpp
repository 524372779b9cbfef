/*
 * Works out which commands a set of objects offers and which it blocks. Both Execute functions
 * walk the nodes under a read lock with one MaskVisitor, which treats groups, labels, handles and
 * all other objects in separate branches. These branches share one mask and only ever set bits in
 * it, so a block from one object outweighs the offers of all others, whichever comes first. An
 * offer therefore needs just one willing object, while a block is often set even by an object that
 * does not offer the command itself.
 */
#include "Model/Operations/SelectionOperationMask.h"

#include <algorithm>

#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Optics/FrameList.h"
#include "Model/Base/Optics/LightingFixtureWheel.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Views/Camera.h"
#include "Model/Operations/ObjectLocator.h"
#include "Model/Operations/PropertyOperations.h"
#include "Model/Operations/ReplaceOperations.h"
#include "Model/Operations/Walk.h"
#include "Model/Wizards/Wizard.h"

namespace Model::Operations::GetSelectionOperationMaskOperation {

using Base::NodeType;
using Base::Object;
using Base::ObjectKind;
using Base::TransformationTarget;
using Core::Types::Composite::Matrix4f;
using enum SelectionOperation;

namespace {

using Bits = SelectionOperationMask::Bits;

// Each operation becomes the bit at its enumerator's value: SelectByLayer (0) and SelectByModel
// (2) give 1 | 4 = 5. The shift is on 64 bits, so the enumeration must not grow past 64
// operations, and at least one argument is needed for the fold.
template <typename... Operations>
constexpr Bits Of(Operations... operations) {
    return ((1ull << static_cast<int>(operations)) | ...);
}

constexpr Bits moves = Of(Transform, TransformIndividually, Mirror);

// An object without a layer is never locked.
bool IsLocked(const Object& object) {
    return object.Layer && object.Layer->Locked;
}

// The kinds whose turn counts for SwingToSelection. Others, such as cameras, symbols and smoke,
// neither offer nor block it.
bool HasOrientation(ObjectKind kind) {
    return kind == ObjectKind::Fixture || kind == ObjectKind::Measure ||
           kind == ObjectKind::Static || kind == ObjectKind::Truss || kind == ObjectKind::Wizard ||
           kind == ObjectKind::Snapper || kind == ObjectKind::Group ||
           kind == ObjectKind::RasterImage;
}

// True for a material with an image in one of its slots, a generated texture or a named video
// stream. An empty slot has no texture.
bool HasTexture(const Base::MaterialProperty& slot) {
    const Base::Material* material = slot.Material.Get();
    return material && (material->BaseColorTexture.Get() || material->MetallicTexture.Get() ||
                        material->RoughnessTexture.Get() || material->NormalTexture.Get() ||
                        material->OcclusionTexture.Get() || material->EmissiveTexture.Get() ||
                        material->FluorescenceTexture.Get() || material->TextureGenerator ||
                        !material->VideoStream->Name.IsEmpty());
}

// What has been deleted may still refer to it, from the history.
template <typename Predicate>
bool HasReferrer(const Object& object, Predicate predicate) {
    // The enumeration cannot be stopped from here, but after the first match the predicate is no
    // longer called.
    bool found = false;
    object.EnumerateReferrers([&](Base::DocumentNode& referrer, uint32_t propertyId) {
        found = found || (referrer.IsAttached() && predicate(referrer, propertyId));
    });
    return found;
}

// Gathers the mask during one walk. Visit chooses the branch, and the Add methods below it report
// through Offer and Block. Use a new visitor for each mask, as nothing is reset between walks.
class MaskVisitor final : public Base::Visitor {
public:
    MaskVisitor(Base::Project* project, const Options& options)
        : Visitor(options.Filter), options(options) {
        if (project)
            locator.emplace(*project);
    }

    // A group has a say when only its members are meant.
    bool Accepts(Object& object) override {
        return object.Kind == ObjectKind::Group || Visitor::Accepts(object);
    }

    void Visit(Object& object) override {
        // Accepts lets every group through, so the filter is tested again here, or a group that is
        // not selected would count. The first top-level object raises the count to 1 and offers
        // nothing; the second makes it 2 and offers Group.
        if (Depth == 0 && object.Matches(WalkFilter))
            Offer(Of(Group), ++topLevelCount > 1);
        if (const auto* group = As<Base::Group>(object)) {
            AddGroup(*group);
        } else if (const auto* label = As<Base::Annotation>(object)) {
            AddLabel(*label);
        } else if (object.IsHandle()) {
            // Handles and labels skip AddCommon, so they offer no layer, unit or grouping
            // commands.
            AddHandle(object);
        } else {
            AddCommon(object);
            AddByKind(object);
        }
    }

    SelectionOperationMask Mask;

private:
    void Offer(const Bits& operations, bool condition = true) {
        if (condition)
            Mask.Offered |= operations;
    }
    void Block(const Bits& operations, bool condition = true) {
        if (condition)
            Mask.Blocked |= operations;
    }

    // Null unless the view shows a plot.
    const Matrix4f* GetPlotAdjustment(const Object& object) const {
        if (options.PlotView == TransformationTarget::PlotTop)
            return &object.PlotTopTransformation.Get();
        if (options.PlotView == TransformationTarget::PlotFront)
            return &object.PlotFrontTransformation.Get();
        return options.PlotView == TransformationTarget::PlotSection
                   ? &object.PlotSectionTransformation.Get()
                   : nullptr;
    }

    // In a plot view an object must be adjustable there as well as unlocked. Outside plots only
    // the layer counts.
    bool IsFixed(const Object& object) const {
        return IsLocked(object) || (GetPlotAdjustment(object) && !object.PlotAdjustable);
    }

    // The block does not depend on movesByItself: an accessory on a locked layer offers no move,
    // yet still disables moving for whatever is selected with it.
    void AddMoves(const Object& object, bool movesByItself) {
        Offer(moves, movesByItself);
        Block(moves, IsFixed(object));
    }

    // Clearing is offered only once the adjustment for the shown plot differs from a default
    // matrix, and never outside a plot view. Enabling needs the consent of both the object and the
    // view.
    void AddPlotAdjustments(const Object& object) {
        const Matrix4f* const adjustment = GetPlotAdjustment(object);
        Offer(Of(EnablePlotAdjustments), object.PlotAdjustable && options.PlotAdjustments);
        Offer(Of(ClearPlotAdjustments), adjustment && *adjustment != Matrix4f());
        Block(Of(ClearPlotAdjustments), IsFixed(object));
    }

    // Objects within a selected group are passed over, so members that are turned differently do
    // not block the group.
    void AddOrientation(const Object& object) {
        if (SelectedGroupDepth > 0 || !HasOrientation(object.Kind))
            return;
        Matrix4f orientation = object.GetSceneTransformation();
        // Without the translation, two objects that are turned alike match wherever they stand.
        orientation.SetTranslation({});
        // This must precede the offer below, which marks the orientation as taken. The first
        // object is thus compared with itself and never blocks; each later one is compared with
        // the first.
        if (!Mask.IsOffered(SwingToSelection))
            Mask.Orientation = orientation;
        Offer(Of(SwingToSelection));
        Block(Of(SwingToSelection), orientation != Mask.Orientation);
    }

    // Once the command is offered, a further object cannot change the result, so the search for a
    // truss is spared. That search is made only when there is no text and a locator exists.
    void AddLocation(const Object& object, bool alsoByTruss) {
        if (Mask.IsOffered(SelectByLocation))
            return;
        Offer(Of(SelectByLocation),
              !object.GetInheritedText().IsEmpty() ||
                  (alsoByTruss && locator && locator->GetClosestTruss(object)));
    }

    // Patching is offered in any case, but unpatching only if this patch is set. One patched
    // object among many is enough.
    void AddPatch(const Base::UniversePatchProperty& patch) {
        Offer(Of(Patch));
        Offer(Of(Unpatch), bool(patch));
    }

    // With nothing dragged the null test comes first and CanReplace is not reached. A dragged
    // motion fixture is left out here; statics and groups offer ReplaceWithMotionFixture for
    // themselves in AddDrawn.
    void AddDraggedFixture(const Object& object) {
        const Object* const dragged = options.DraggedFixture;
        Offer(Of(ReplaceWithLightingFixture), dragged &&
                                                  dragged->GetType() != NodeType::MotionFixture &&
                                                  CanReplace(object, *dragged));
        Block(Of(ReplaceWithLightingFixture), IsLocked(object));
    }

    // Statics and groups, which any equipment can replace.
    void AddDrawn(const Object& object, const Core::Types::String& blockName) {
        Offer(Of(SelectByDrawingBlockName), !blockName.IsEmpty());
        Offer(Of(ReplaceWithTruss, ReplaceWithMotionFixture));
        Block(Of(ReplaceWithTruss, ReplaceWithMotionFixture), IsLocked(object));
        AddDraggedFixture(object);
    }

    void AddCommon(const Object& object);
    void AddByKind(const Object& object);
    void AddGroup(const Base::Group& group);
    void AddLabel(const Base::Annotation& label);
    void AddHandle(const Object& handle);
    void AddStatic(const Base::Static& object);
    void AddWizard(const Wizards::Wizard& wizard);
    void AddFixture(const Base::Fixture& fixture);
    void AddLamp(const Base::LightingFixture& lamp);
    void AddFocus(const Base::LightingFixture& lamp);

    // Only a reference, so the options must outlive the visitor. Both Execute functions hold them
    // as a parameter for the whole walk.
    const Options& options;
    // Empty without a project; locations are then offered by their text alone.
    std::optional<ObjectLocator> locator;
    uint32_t topLevelCount = 0;
};

// What holds for every object that is no group, label or handle. It runs before AddByKind, which
// can still block for one kind what is offered here.
void MaskVisitor::AddCommon(const Object& object) {
    Offer(Of(SetLayer, AttachToMotionFixture, Unit, Replace, Delete));
    // An accessory is copied only with its host.
    Offer(Of(Duplicate), Depth == 0 || IsInGroup(object));
    Offer(Of(AddToGroup), Depth == 0);
    Offer(Of(SelectByLayer), bool(object.Layer));
    Block(Of(Group, AddToGroup, BreakOutOfGroup, BreakGroup, SetLayer, AttachToMotionFixture,
             Replace, Delete),
          IsLocked(object));
    const bool hasUnit =
        object.Kind == ObjectKind::Static || object.Kind == ObjectKind::RasterImage;
    Offer(Of(ScaleDrawingUnit), hasUnit);
    // Every other kind blocks it, so a static selected together with a truss shows the command but
    // leaves it disabled.
    Block(Of(ScaleDrawingUnit), !hasUnit || IsLocked(object));

    // An accessory moves with its host, and a measure by its handles, but for the corner of an
    // angle.
    const auto* measure = As<Base::Measure>(object);
    if (const auto* lamp = As<Base::LightingFixture>(object))
        AddMoves(object, !lamp->Host);
    else if (!measure || measure->Type == Base::Measure::Types::Angle)
        AddMoves(object, true);
    // For measures other than angles, moves are neither offered nor blocked, so they do not hinder
    // moving the rest of the selection.
    AddPlotAdjustments(object);
    AddOrientation(object);
    if (ObjectLocator::IsLocated(object))
        AddLocation(object, object.Kind == ObjectKind::Fixture);
}

// The casts rely on Kind agreeing with the actual class, as static_cast does not check it.
void MaskVisitor::AddByKind(const Object& object) {
    switch (object.Kind) {
        case ObjectKind::Camera:
            // AddCommon has just offered Duplicate, Replace and Delete for the camera too; the
            // block outweighs that, also for objects selected along with it.
            Block(Of(Group, BreakOutOfGroup, BreakGroup, Duplicate, Replace, Delete));
            AddPatch(static_cast<const Base::Camera&>(object).Patch);
            break;
        case ObjectKind::Fixture:
            AddFixture(static_cast<const Base::Fixture&>(object));
            break;
        case ObjectKind::Measure: {
            const auto& measure = static_cast<const Base::Measure&>(object);
            Offer(Of(SelectOnlyCentreAnnotations));
            Offer(Of(SelectByCableType),
                  measure.Type == Base::Measure::Types::Cable && !measure.CableType->IsEmpty());
            break;
        }
        case ObjectKind::Static:
            AddStatic(static_cast<const Base::Static&>(object));
            break;
        case ObjectKind::Symbol:
            Offer(Of(SelectOnlyCentreAnnotations));
            break;
        case ObjectKind::Truss:
            Offer(Of(SelectConnectedTruss, SelectFixturesOnTruss, SelectOnlyCentreAnnotations,
                     SetMaterial, ReplaceWithTruss));
            Block(Of(ReplaceWithTruss), IsLocked(object));
            break;
        case ObjectKind::Wizard:
            AddWizard(static_cast<const Wizards::Wizard&>(object));
            break;
        case ObjectKind::Smoke:
            // While AutoSize is on, the moves that AddCommon offered are disabled again.
            Block(moves | Of(AttachToMotionFixture, Duplicate),
                  static_cast<const Base::Smoke&>(object).AutoSize);
            break;
        case ObjectKind::ReportItem:
            Offer(Of(Circuit));
            AddPatch(static_cast<const Base::ReportItem&>(object).Patch);
            break;
        case ObjectKind::RasterImage:
            Offer(Of(SelectByDrawingBlockName),
                  !static_cast<const Base::RasterImage&>(object).DrawingBlockName->IsEmpty());
            break;
        default:
            break;
    }
}

// Compares three things: whether the group itself passes the filter, how many of its direct
// members do, and how many it has. With 2 of 4 members selected and the group not, BreakOutOfGroup
// is open, BreakGroup is shown but disabled, and the method returns before the commands for a
// whole group.
void MaskVisitor::AddGroup(const Base::Group& group) {
    const bool isMeant = group.Matches(WalkFilter);
    const uint32_t count = group.Members.GetCount();
    const auto meant = static_cast<uint32_t>(std::ranges::count_if(
        group.Members, [&](const Object* member) { return member->Matches(WalkFilter); }));
    // The group was let through by Accepts only so that its members could be counted; here none of
    // them matters.
    if (!isMeant && meant == 0)
        return;

    Offer(Of(BreakGroup));
    // Breaking out needs some members to stay behind. It is blocked when the group lies in another
    // one.
    if (meant > 0 && meant < count) {
        Offer(Of(BreakOutOfGroup));
        Block(Of(BreakOutOfGroup), IsInGroup(group));
    }
    // Applies when members are meant rather than the whole group. Deleting 1 of 3 stays open in an
    // outer group but is blocked in a nested one, and the only member of a group cannot be deleted
    // without the group.
    if (meant < count || (!isMeant && count == 1))
        Block(Of(Delete), IsInGroup(group) || count == 1);
    // These take the group itself: all its members, as a console selects them, are not enough.
    Block(Of(BreakGroup, Duplicate, Mirror), !isMeant || meant < count);
    if (!isMeant)
        return;

    // An empty group passes this test too, as 0 equals 0.
    Offer(Of(AddToGroup), !IsInGroup(group) && meant == count);
    if (SelectedGroupDepth == 0)
        AddLocation(group, true);
    AddOrientation(group);
    AddDrawn(group, group.DrawingBlockName);
}

// A label can be moved only in a plot view, but on a locked layer it blocks moves in any view.
void MaskVisitor::AddLabel(const Base::Annotation& label) {
    const Matrix4f* const adjustment = GetPlotAdjustment(label);
    AddMoves(label, adjustment != nullptr);
    AddPlotAdjustments(label);
    // AddPlotAdjustments compares with a default matrix, so it misses a label left at the default
    // while its owner has been adjusted. Comparing with the owner catches that. The second pointer
    // is not null when the first is not, since both depend on the view alone.
    Offer(Of(ClearPlotAdjustments), adjustment && *adjustment != *GetPlotAdjustment(label.Owner));
}

// Any handle can be moved, but only those of a chain can split or shorten their measure.
void MaskVisitor::AddHandle(const Object& handle) {
    AddMoves(handle, true);
    if (handle.Kind != ObjectKind::MeasureHandle)
        return;
    const Base::Measure& measure = static_cast<const Base::MeasureHandle&>(handle).Measure;
    if (!measure.IsChain())
        return;
    // Counts by Selected, not by the filter of the walk.
    const auto selected = static_cast<uint32_t>(std::ranges::count_if(
        measure.Handles, [](const Object* other) { return other->Selected.Get(); }));
    Offer(Of(Split, Delete));
    Block(Of(Split), selected > 1);
    // Blocks what would leave a single handle: of 4 handles, 3 selected are refused, while 2, or
    // all 4, are not.
    Block(Of(Delete), selected + 1 == measure.Handles.GetCount());
}

void MaskVisitor::AddStatic(const Base::Static& object) {
    const Base::BodyModel* const model = object.GetModel();
    Offer(Of(SelectOnlyCentreAnnotations, SetMaterial));
    // Without a model the three commands that work on its mesh are left out, while labels and
    // material remain. The null test comes first in each condition.
    Offer(Of(SelectByModel), model != nullptr);
    Offer(Of(HideDistractingEdges), model && !model->Positions.IsEmpty());
    Offer(Of(ConvertLinesToPipes), model && !model->Lines.IsEmpty());
    Offer(Of(MapMaterial), HasTexture(object.MaterialSlot));
    AddDrawn(object, object.DrawingBlockName);
}

void MaskVisitor::AddWizard(const Wizards::Wizard& wizard) {
    using Materials = Wizards::WizardPart::Materials;
    Offer(Of(SelectOnlyCentreAnnotations));
    Offer(Of(Circuit, SelectByFixtureType), wizard.WizardKind == Wizards::Wizard::Kinds::Panel);
    Offer(Of(Edit), wizard.WizardKind == Wizards::Wizard::Kinds::Polygon);
    // One suitable part is enough for the whole wizard. Mapping asks for more than SetMaterial:
    // the part must be mappable and its own material must have a texture.
    for (const Wizards::WizardPart* part : wizard.GetParts()) {
        Offer(Of(SetMaterial), part->Defined.Material != Materials::Fixed);
        Offer(Of(MapMaterial),
              part->Defined.Material == Materials::Mappable && HasTexture(part->MaterialSlot));
    }
}

// Adds what all fixtures share and then what is special to a lamp, a lighting shape or a motion
// fixture. The referrers are searched because the fixture does not itself list the groups or the
// equipment that point to it.
void MaskVisitor::AddFixture(const Base::Fixture& fixture) {
    const auto listsIt = [](const Base::DocumentNode& referrer, uint32_t) {
        return As<Base::FixtureGroup::FixtureEntry>(referrer) != nullptr;
    };
    // Tells equipment that is carried from other references by the property that points here,
    // which must be MotionFixture.
    const auto isCarried = [&](const Base::DocumentNode&, uint32_t propertyId) {
        return propertyId == fixture.MotionFixture.GetId();
    };
    Offer(Of(SelectByFixtureType, SetPlotSymbol, ControlFixtures, Channel, Circuit));
    Block(Of(SetPlotSymbol), IsLocked(fixture));
    // The search through the referrers is skipped once another fixture has offered the command.
    if (!Mask.IsOffered(SelectByFixtureGroup))
        Offer(Of(SelectByFixtureGroup), HasReferrer(fixture, listsIt));
    for (const Base::FixtureController* controller : fixture.Controllers)
        AddPatch(controller->Patch);

    if (const auto* lamp = As<Base::LightingFixture>(fixture)) {
        AddLamp(*lamp);
    } else if (As<Base::LightingShape>(fixture)) {
        Offer(Of(SelectOnlyCentreAnnotations, SelectOnlyTailAnnotations));
        // Only a motion fixture that carries something gets here. It cannot be replaced or
        // deleted, while an empty one can.
        AddDraggedFixture(fixture);
    } else if (As<Base::MotionFixture>(fixture) && HasReferrer(fixture, isCarried)) {
        Offer(Of(SelectMotionControlled));
        Block(Of(Replace, Delete));
    }
}

void MaskVisitor::AddLamp(const Base::LightingFixture& lamp) {
    Offer(Of(SelectOnlyFrontAnnotations, SelectOnlyCentreAnnotations, SelectOnlyTailAnnotations));
    Offer(Of(AddFilter), lamp.HasFilterSlot);
    Offer(Of(AddGobo), lamp.HasGoboSlot);
    // One filled frame is enough to offer removal, whereas adding depends on the slot alone.
    for (const Base::FrameList::Frame* frame : lamp.SlotFrames->Frames) {
        Offer(Of(RemoveFilters), lamp.HasFilterSlot && frame->Filter);
        Offer(Of(RemoveGobos), lamp.HasGoboSlot && frame->Gobo);
    }
    if (const Base::FrameList* list = options.DraggedFrameList) {
        // The dragged list need fit only one of the wheels.
        for (const Base::LightingFixtureWheel* wheel : lamp.Wheels)
            Offer(Of(ReplaceFrameList), ReplaceFrameListOperation::Fits(*wheel, *list));
    }
    Offer(Of(AttachLightingFixture),
          options.DraggedFixture && CanAttach(lamp, *options.DraggedFixture));
    Block(Of(AttachLightingFixture), IsLocked(lamp));
    AddDraggedFixture(lamp);
    AddFocus(lamp);
}

// Chooses between levels and turning by hand. A conventional lamp is focused by levels if it has a
// yoke or a front mount that can move, else by hand; of the other types, only mirrors, moving
// heads and yoke accessories can be focused.
void MaskVisitor::AddFocus(const Base::LightingFixture& lamp) {
    using Types = Base::LightingFixture::Types;
    if (lamp.Type == Types::Conventional) {
        const bool isMoved = lamp.Yoke || (lamp.FrontMount && lamp.FrontMount->CanMove());
        Offer(Of(isMoved ? FocusByLevels : FocusByHand));
        // With a yoke, the yoke's layer decides and not the lamp's. The block is set even if the
        // lamp itself offered FocusByLevels.
        Block(Of(FocusByHand), IsLocked(lamp.Yoke ? *lamp.Yoke.Get() : lamp));
    } else {
        Offer(Of(FocusByLevels), lamp.Type == Types::Mirror || lamp.Type == Types::MovingHead ||
                                     lamp.Type == Types::YokeAccessory);
    }
}

}  // namespace

SelectionOperationMask Execute(Base::Project& project, const Options& options) {
    // Taken before the visitor is made, as its locator is built from the project, and held until
    // the mask is complete.
    const Base::DocumentReadTransactionLock lock(&project);
    MaskVisitor visitor(&project, options);
    visitor.Walk(project);
    return visitor.Mask;
}

SelectionOperationMask Execute(std::span<Object* const> objects, const Options& options) {
    // The project of the first object serves for the lock and the locator, so all objects should
    // belong to it. An empty span leaves it null and yields an empty mask.
    Base::Project* const project = objects.empty() ? nullptr : objects.front()->GetProject();
    const Base::DocumentReadTransactionLock lock(project);
    // One visitor serves all objects, so that offers, blocks and the count of top-level objects
    // add up across them.
    MaskVisitor visitor(project, options);
    for (Object* object : objects)
        visitor.WalkNode(*object);
    return visitor.Mask;
}

}  // namespace Model::Operations::GetSelectionOperationMaskOperation
