/*
 * Swaps objects for copies of a model, and fits accessories to lamps. Replacing takes two passes
 * under one write lock: a visitor collects pairs of an object and its model that pass CanReplace,
 * and only then is each pair carried out. An accessory model changes what is in the slot of a lamp
 * that stays; any other model takes the place of the object in its list. References are redirected
 * before the old object goes. Attaching skips the visitor and fills only free slots.
 */
#include "Model/Operations/ReplaceOperations.h"

#include <memory>
#include <vector>

#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Operations/Walk.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

using Types = LightingFixture::Types;
using Slot = DocumentNodeProperty<LightingFixture> LightingFixture::*;
// Loops over this check and carry over accessories, so a further slot has to be added here as well
// as in GetSlot and HasSlot.
constexpr Slot slots[] = {&LightingFixture::FrontMount, &LightingFixture::Yoke};

// What an imported drawing has in place of real equipment.
bool IsDrawn(const Object& object) {
    return object.Kind == ObjectKind::Static || object.Kind == ObjectKind::Group;
}

// Where on a lamp the object is fitted; null unless it is an accessory.
Slot GetSlot(const Object& object) {
    const LightingFixture* lamp = As<LightingFixture>(object);
    if (lamp && lamp->Type == Types::FrontMountAccessory)
        return &LightingFixture::FrontMount;
    return lamp && lamp->Type == Types::YokeAccessory ? &LightingFixture::Yoke : nullptr;
}

// Tells whether the object could hold such an accessory, not whether the slot is free. Any slot
// but the yoke is treated as the front mount. Accessories themselves have no slot here, as their
// type is neither of those accepted.
bool HasSlot(const Object& object, Slot slot) {
    const LightingFixture* lamp = As<LightingFixture>(object);
    if (!lamp)
        return false;
    if (slot == &LightingFixture::Yoke)
        return lamp->AcceptsYoke && lamp->Type == Types::Conventional;
    return lamp->AcceptsFrontMount &&
           (lamp->Type == Types::Conventional || lamp->Type == Types::MovingHead);
}

// An empty slot asks nothing of the model. A lamp with only a front mount accessory can thus
// become a moving head that accepts one, while a model that is no lamp suits only a lamp that
// carries nothing.
bool TakesAccessoriesOf(const Object& model, const LightingFixture& lamp) {
    return std::ranges::all_of(slots,
                               [&](Slot slot) { return !(lamp.*slot) || HasSlot(model, slot); });
}

// The cast is unchecked, so the object must be a lamp.
std::unique_ptr<LightingFixture> CloneLamp(const Object& lamp, Project& project) {
    return std::unique_ptr<LightingFixture>(
        static_cast<LightingFixture*>(lamp.Clone(&project).release()));
}

void TakeIdentity(Object& replacement, const Object& old) {
    replacement.Assign(old, Object::AssignIdentity | Object::AssignSettings);
}

// In the coordinates of the object, without its scale.
BoundingBox GetOwnExtent(Object& drawn) {
    ExtentQuery query;
    query.PointsOnly = true;
    query.ViewMatrix = drawn.GetSceneTransformation().WithoutScale();
    BoundingBox box;
    // Without an inverse the box is returned as constructed, with nothing included.
    if (!query.ViewMatrix.Invert())
        return box;
    // A group counts through its members, which the walk reaches by themselves; labels and handles
    // must not widen the box.
    ForEach(drawn, VisitorFilter::All, [&](const Object& object) {
        if (object.Kind != ObjectKind::Group && !IsLabelOrHandle(object))
            box.Include(object.GetExtent(query));
    });
    return box;
}

// Lamps and motion fixtures hang from the top of what was drawn; all else goes to its centre.
void PlaceOnDrawn(Object& replacement, Object& drawn) {
    // Runs after TakeIdentity, as it builds on the transformations that the replacement has by
    // then.
    const BoundingBox box = GetOwnExtent(drawn);
    Vector3f position = (box.minimum + box.maximum) * 0.5f;
    if (auto* fixture = As<Fixture>(replacement); fixture && !As<LightingShape>(*fixture)) {
        const float top = As<LightingFixture>(*fixture) ? fixture->GetPartsExtent({}).maximum.y : 0;
        // If the drawn box reaches up to 4 and the parts of the lamp reach 0.5 above its origin,
        // the origin goes to 3.5 and the tops meet. A motion fixture has a top of 0 here, so its
        // origin goes to 4.
        position.y = box.maximum.y - top;
        const auto* group = As<Group>(drawn);
        // IsDrawn lets only groups and statics come here, so what is not a group must be a static.
        fixture->ExternalIdentifier.SetWithoutUndo(group ? group->DrawingName
                                                         : As<Static>(drawn)->DrawingName);
    }
    const auto place = [&](DocumentProperty<Matrix4f>& placement) {
        // The position was measured without scale, so the scale is taken out of the placement too.
        // Each scene state has a transformation of its own and needs the same shift.
        placement.SetWithoutUndo(Matrix4f::FromTranslation(position) * placement->WithoutScale());
    };
    place(replacement.Transformation);
    for (Object::SceneState* state : replacement.SceneStates)
        place(state->Transformation);
}

// Both are in the project for a while, or whoever refers to the old one would let go of it.
Object& ReplaceObject(Project& project, Object& old, const Object& model) {
    std::unique_ptr<Object> copy = model.Clone(&project);
    TakeIdentity(*copy, old);
    if (IsDrawn(old))
        PlaceOnDrawn(*copy, old);

    // An object whose parent is no group is taken to be in the project's own list.
    auto* const group = As<Group>(old.GetParent());
    DocumentNodeList<Object>& list = group ? group->Members : project.Objects;
    Object& replacement = *list.Add(std::move(copy));
    old.RedirectReferences(&replacement);
    // Accessories move over from the old lamp. Where it has none, the copy keeps what the model
    // brought. The cast holds because TakesAccessoriesOf refuses any model but a lamp once a slot
    // is filled.
    if (auto* const lamp = As<LightingFixture>(old)) {
        for (const Slot slot : slots) {
            if (lamp->*slot)
                (lamp->*slot).Exchange(static_cast<LightingFixture&>(replacement).*slot);
        }
    }
    // The index is looked up after the copy was added, so it is right wherever that went. The old
    // object must not be used after this.
    list.RemoveAt(list.IndexOf(&old));
    return replacement;
}

// The model must be an accessory and the slot filled, which CanReplace has checked; both are
// dereferenced without a test.
Object& ReplaceAccessory(Project& project, LightingFixture& host, const Object& model) {
    DocumentNodeProperty<LightingFixture>& slot = host.*GetSlot(model);
    std::unique_ptr<LightingFixture> copy = CloneLamp(model, project);
    TakeIdentity(*copy, *slot.Get());
    slot->RedirectReferences(copy.get());
    host.SetSelected(false, true);
    return *slot.Set(std::move(copy), true);
}

// Finds all that is to be replaced before anything is, or it would meet its own replacements.
class ReplaceSelectablesVisitor final : public Visitor {
public:
    using Chooser = std::function<const Object*(const Object&)>;

    static void Execute(Project& project, VisitorFilter filter, Chooser choose, bool selectAll) {
        const DocumentWriteTransactionLock lock(&project);
        ReplaceSelectablesVisitor visitor(filter, std::move(choose));
        visitor.Walk(project);
        // For an accessory model, the old object in the pair is the lamp that holds the slot, and
        // it stays in the project.
        for (const auto& [old, model] : visitor.found) {
            // Read before the replacement, which may remove the old object or deselect the host.
            const bool select = selectAll || old->Selected;
            Object& replacement =
                GetSlot(*model)
                    ? ReplaceAccessory(project, static_cast<LightingFixture&>(*old), *model)
                    : ReplaceObject(project, *old, *model);
            if (select)
                Selection::Select(replacement);
        }
    }

    void Visit(Object& object) override {
        // What lies within an object already found goes away with it. Looking at the last one is
        // enough only while the walk visits an object's contents right after the object.
        if (IsLabelOrHandle(object) || (!found.empty() && object.IsDescendantOf(found.back().old)))
            return;
        if (const Object* model = choose(object); model && CanReplace(object, *model))
            found.push_back({&object, model});
    }

private:
    // Neither pointer owns anything, so the models must last until all pairs are done.
    struct Replacement {
        Object* old;
        const Object* model;
    };

    ReplaceSelectablesVisitor(VisitorFilter filter, Chooser choose)
        : Visitor(filter), choose(std::move(choose)) {}

    const Chooser choose;
    std::vector<Replacement> found;
};

void ReplaceHighlighted(Project& project, const Object& model) {
    ReplaceSelectablesVisitor::Execute(
        project, VisitorFilter::Highlighted, [&](const Object&) { return &model; }, true);
}

}  // namespace

bool CanReplace(const Object& object, const Object& model) {
    const LightingFixture* const lamp = As<LightingFixture>(object);
    // An accessory needs a slot that is already filled. HasSlot is false for what is no lamp, so
    // the lamp is not null when its slot is read.
    if (const Slot slot = GetSlot(model))
        return HasSlot(object, slot) && lamp->*slot;
    if (As<LightingFixture>(model) || As<LightingShape>(model)) {
        // A fitted accessory is never replaced by a lamp or shape directly; its host has to be the
        // object, with an accessory as the model.
        return lamp ? !GetSlot(*lamp) && TakesAccessoriesOf(model, *lamp)
                    : IsDrawn(object) || As<LightingShape>(object);
    }
    if (model.Kind == ObjectKind::Truss)
        return IsDrawn(object) || object.Kind == ObjectKind::Truss;
    return model.GetType() == NodeType::MotionFixture && IsDrawn(object);
}

// Complements CanReplace: for an accessory and a lamp with the right slot, one holds when it is
// empty and the other when it is filled.
bool CanAttach(const LightingFixture& host, const Object& model) {
    const Slot slot = GetSlot(model);
    return slot && HasSlot(host, slot) && !(host.*slot);
}

void ReplaceWithLightingFixtureOperation::ExecuteOnHighlighted(Project& project,
                                                               const LightingFixture& model) {
    ReplaceHighlighted(project, model);
}

void ReplaceWithLightingFixtureOperation::ExecuteOn(Project& project, const Chooser& choose) {
    // The chooser of lamps converts to one of objects, since a pointer to a lamp is also one to an
    // object.
    ReplaceSelectablesVisitor::Execute(project, VisitorFilter::All, choose, false);
}

void ReplaceWithLightingShapeOperation::ExecuteOnHighlighted(Project& project,
                                                             const LightingShape& model) {
    ReplaceHighlighted(project, model);
}

void ReplaceWithMotionFixtureOperation::ExecuteOnHighlighted(Project& project,
                                                             const MotionFixture& model) {
    ReplaceHighlighted(project, model);
}

void ReplaceWithTrussOperation::ExecuteOnHighlighted(Project& project, const Truss& model) {
    ReplaceHighlighted(project, model);
}

void AttachLightingFixtureOperation::ExecuteOnHighlighted(Project& project,
                                                          const LightingFixture& accessory) {
    const DocumentWriteTransactionLock lock(&project);
    // Hosts are collected first, because the loop changes the selection and adds lamps, which
    // could disturb a walk still under way.
    for (LightingFixture* host : Collect<LightingFixture>(project, VisitorFilter::Highlighted)) {
        if (!CanAttach(*host, accessory))
            continue;
        std::unique_ptr<LightingFixture> copy = CloneLamp(accessory, project);
        // The copy goes on the current drawing layer, not on that of its host. It is set up before
        // it enters the slot.
        copy->Layer.Set(project.CurrentDrawingLayer.Get(), false);
        copy->PlotSymbolSnap.SetWithoutUndo(host->PlotSymbolSnap);
        host->SetSelected(false, true);
        Selection::Select(*(host->*GetSlot(accessory)).Set(std::move(copy), true));
    }
}

}  // namespace Model::Operations
