/*
 * Extends the selection to objects that have something in common with those already selected. Most
 * operations first gather keys or pointers from the selected objects that the caller's predicate
 * accepts, then walk the whole project and select what matches, so new selections do not serve as
 * examples. Groups are brought into step during that walk. Each operation holds a write lock
 * across both steps. The one for annotations works differently: it moves the selection from
 * objects to their labels and drops the rest.
 */
#include "Model/Operations/SelectByOperations.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <unordered_set>
#include <utility>

#include "Core/Types/Hash.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Lighting/LightingShape.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Operations/ModelShape.h"
#include "Model/Operations/ObjectLocator.h"
#include "Model/Operations/TrussConnections.h"
#include "Model/Operations/Walk.h"
#include "Model/Wizards/Panel.h"

namespace Model::Operations {

using namespace Base;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr float shapeTolerance = 0.001f;  // metres

using Select = void (*)(Object&);

void SelectWithLabels(Object& object) {
    object.SetSelected(true, true);
}

// A cable would stay where it is without its handles.
void SelectWithHandles(Object& object) {
    SelectWithLabels(object);
    if (auto* measure = As<Measure>(object)) {
        for (MeasureHandle* handle : measure->Handles)
            handle->SetSelected(true, false);
    }
}

void SelectWithMembers(Object& object) {
    if (!object.Selected)
        Selection::Select(object);
}

// Selects what matches, and keeps groups in step with their members.
class SynchronizedGroupSelector final : public ProjectVisitor {
public:
    SynchronizedGroupSelector(const ObjectPredicate& accepts, const ObjectPredicate& matches,
                              Select select)
        : ProjectVisitor(VisitorFilter::All, Scope::Annotations),
          accepts(accepts),
          matches(matches),
          select(select) {}

    void VisitObject(Object& object) override {
        if (matches(object) && accepts(object))
            select(object);
    }

    void LeaveGroup(Group& group) override {
        // Runs on leaving the group, when its members have been visited. In a group of 3, an
        // unselected group becomes selected at 3 selected members, and a selected one is
        // deselected at 0; with 1 or 2 it stays as it is. An empty group is left out, as its 0 of
        // 0 would otherwise count as all.
        const uint32_t selected = group.CountSelectedMembers();
        if (!group.Members.IsEmpty() && selected == (group.Selected ? 0 : group.Members.GetCount()))
            group.SetSelected(!group.Selected, true);
    }

private:
    // Held by reference, so both predicates must outlive the walk. A lambda converted in the call
    // to SelectMatching lasts until that returns.
    const ObjectPredicate &accepts, &matches;
    const Select select;
};

void SelectMatching(Project& project, const ObjectPredicate& accepts,
                    const ObjectPredicate& matches, Select select = SelectWithLabels) {
    SynchronizedGroupSelector selector(accepts, matches, select);
    project.Accept(selector, true);
}

template <typename T = Object, typename Function>
void ForEachExample(Project& project, const ObjectPredicate& accepts, Function function) {
    ForEach<T>(project, VisitorFilter::Selected, [&](const T& object) {
        if (accepts(object))
            function(object);
    });
}

// Selects the objects that have the key of a selected one. A key of its default value is none.
template <typename Key>
void SelectByKey(Project& project, const ObjectPredicate& accepts, Key (*getKey)(const Object&),
                 Select select = SelectWithLabels) {
    const DocumentWriteTransactionLock lock(&project);
    // If one selected object is on layer A and another on none, the set is left with A alone.
    // Otherwise every object without a layer would match the second one.
    std::set<Key> keys;
    ForEachExample(project, accepts, [&](const Object& object) { keys.insert(getKey(object)); });
    keys.erase(Key{});
    SelectMatching(
        project, accepts, [&](const Object& object) { return keys.contains(getKey(object)); },
        select);
}

const Layer* GetLayer(const Object& object) {
    return object.Layer.Get();
}

// Gives a standard string that owns its characters, which the ordered sets can compare and keep.
std::u32string ToKey(const String& text) {
    return std::u32string(text.View());
}

std::u32string GetBlockName(const Object& object) {
    String name = U"";
    if (const auto* drawn = As<Static>(object))
        name = drawn->DrawingBlockName;
    else if (const auto* image = As<RasterImage>(object))
        name = image->DrawingBlockName;
    else if (const auto* group = As<Group>(object))
        name = group->DrawingBlockName;
    // Lower case lets "Chair" and "CHAIR" match. Objects of other kinds come out with an empty
    // name, which SelectByKey discards.
    return ToKey(name.ToLower());
}

std::u32string GetCableType(const Object& object) {
    // Measures that are not cables give an empty key, even if they have a cable type.
    const auto* measure = As<Measure>(object);
    return measure && measure->Type == Measure::Types::Cable ? ToKey(measure->CableType) : U"";
}

// What the user may edit is of one type with what has the same make and name.
Uuid MakeTypeIdentifier(const String& nameSpace, const String& make, const String& name) {
    // Equal make and name give an equal hash and so the same identifier each time. The separate
    // name spaces keep a shape and a panel of the same make and name apart.
    uint32_t hash = Core::Types::Hash::contentSeed;
    Core::Types::Hash::AddString(hash, make);
    Core::Types::Hash::AddString(hash, name);
    return Uuid::CreateNameBased(Uuid::FromString(nameSpace), hash);
}

Uuid GetTypeIdentifier(const Object& object) {
    // Has to come before the test for fixtures, as a lighting shape is a fixture too and would
    // return its library identifier. Shapes that are not editable do fall through to that.
    if (const auto* shape = As<LightingShape>(object); shape && shape->UserEditable)
        return MakeTypeIdentifier(U"935B0C66-0B76-4CE8-9C19-C36340738445", shape->Make,
                                  shape->Name);
    if (const auto* fixture = As<Fixture>(object))
        return fixture->LibraryIdentifier;
    const auto* panel = As<Wizards::Panel>(object);
    if (panel && panel->Editable)
        return MakeTypeIdentifier(U"839E33C5-7F2D-436A-84B5-5F06DA99CF0C", panel->Make,
                                  panel->Name);
    // What is neither fixture nor panel gets the default identifier, and so is no example and no
    // match.
    return panel ? panel->LibraryIdentifier : Uuid();
}

}  // namespace

void SelectByLayerOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    SelectByKey(project, accepts, GetLayer);
}

void SelectByDrawingBlockNameOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    // A block may be a group, so this uses the selection that goes through Selection::Select, and
    // leaves alone what is selected already.
    SelectByKey(project, accepts, GetBlockName, SelectWithMembers);
}

void SelectByFixtureTypeOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    SelectByKey(project, accepts, GetTypeIdentifier);
}

void SelectByCableTypeOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    SelectByKey(project, accepts, GetCableType, SelectWithHandles);
}

void SelectByLocationOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    const DocumentWriteTransactionLock lock(&project);
    ObjectLocator locator(project);
    // The object whose location counts: itself when it has a text, else its truss.
    const auto locate = [&](const Object& object) -> const Object* {
        // Null means no location, which both passes below treat as neither example nor match.
        if (!ObjectLocator::IsLocated(object))
            return nullptr;
        return object.GetInheritedText().IsEmpty() ? locator.GetClosestTruss(object) : &object;
    };
    // Two ways to match: the same place, or another place with the same text. Lamps on one truss
    // without a text match by the pointer; two trusses that both say "FOH" match by the text.
    std::unordered_set<const Object*> places;
    std::set<std::u32string> texts;
    ForEachExample(project, accepts, [&](const Object& object) {
        if (const Object* place = locate(object)) {
            places.insert(place);
            texts.insert(ToKey(place->GetInheritedText()));
        }
    });
    // Without this, places that have no text would all match each other.
    texts.erase(U"");
    const auto matches = [&](const Object& object) {
        const Object* place = locate(object);
        return place &&
               (places.contains(place) || texts.contains(ToKey(place->GetInheritedText())));
    };
    SelectMatching(project, accepts, matches, SelectWithHandles);
}

void SelectByModelOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    const DocumentWriteTransactionLock lock(&project);
    std::unordered_set<const BodyModel*> examples;
    ForEachExample<Static>(project, accepts,
                           [&](const Static& object) { examples.insert(object.GetModel()); });
    // A static without a model would leave a null among the examples, which the shape comparison
    // dereferences.
    examples.erase(nullptr);

    // Many statics can share a mesh, so the comparison runs once for each pair. The drawing unit
    // belongs to the key because the tolerance depends on it.
    std::map<std::pair<const BodyModel*, float>, bool> verdicts;  // by mesh and drawing unit
    SelectMatching(project, accepts, [&](const Object& object) {
        const auto* candidate = As<Static>(object);
        const BodyModel* model = candidate ? candidate->GetModel() : nullptr;
        if (!model || object.Selected)
            return false;
        // A mesh that is itself an example starts out as true and is never compared. A pair seen
        // before keeps its earlier verdict.
        const auto [verdict, isNew] =
            verdicts.try_emplace({model, candidate->DrawingUnit}, examples.contains(model));
        if (isNew && !verdict->second) {
            // Turns the tolerance from metres into drawing units: with a unit of 0.001 m it is 1
            // unit, with a unit of 1 m it is 0.001.
            verdict->second = std::ranges::any_of(examples, [&](const BodyModel* example) {
                return HaveSameShape(*example, *model, shapeTolerance / candidate->DrawingUnit);
            });
        }
        return verdict->second;
    });
}

void SelectMotionControlledOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    const DocumentWriteTransactionLock lock(&project);
    std::unordered_set<const Object*> carriers;
    ForEachExample(project, accepts, [&](const Object& object) {
        if (As<MotionFixture>(object))
            carriers.insert(&object);
    });
    // The effective motion fixture is compared, not just the object's own property. An object
    // without one gives null, which is not in the set.
    SelectMatching(project, accepts, [&](const Object& object) {
        return carriers.contains(object.GetEffectiveMotionFixture());
    });
}

void SelectAdjacentTrussOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    const DocumentWriteTransactionLock lock(&project);
    std::vector<const Truss*> selected, others;
    ForEach<Truss>(project, VisitorFilter::All, [&](const Truss& truss) {
        // Trusses that the predicate refuses are in neither list, so the search is not given them.
        if (accepts(truss))
            (truss.Selected ? selected : others).push_back(&truss);
    });
    const std::vector<const Truss*> found = FindConnectedTrusses(selected, others);
    // A set of object pointers, since the walk asks about every object and not only trusses.
    const std::unordered_set<const Object*> connected(found.begin(), found.end());
    SelectMatching(project, accepts,
                   [&](const Object& object) { return connected.contains(&object); });
}

void SelectByTrussOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    const DocumentWriteTransactionLock lock(&project);
    ObjectLocator locator(project);
    // Only lamps are handed to the selection here, so the state of a truss can be read during the
    // walk instead of being gathered first. The predicate is asked about the lamp, not about its
    // truss.
    SelectMatching(project, accepts, [&](const Object& object) {
        if (!As<LightingFixture>(object) || object.Selected)
            return false;
        const Truss* truss = locator.GetClosestTruss(object);
        return truss && truss->Selected;
    });
}

void SelectByFixtureGroupOperation::Execute(Project& project, const ObjectPredicate& accepts) {
    const DocumentWriteTransactionLock lock(&project);
    const auto isExample = [&](const FixtureGroup::FixtureEntry& entry) {
        return entry.Fixture && entry.Fixture->Selected && accepts(*entry.Fixture.Get());
    };
    std::unordered_set<const Object*> listed;
    // One selected fixture is enough to list a whole group. With groups of 1 and 2 and of 2 and 3,
    // selecting 1 lists 1 and 2; 3 stays out, as 2 is not selected while the groups are read.
    for (const FixtureGroup* group : project.FixtureGroups) {
        if (!group->Entries.Find(isExample))
            continue;
        // An entry without a fixture adds null, which equals the address of no object.
        for (const FixtureGroup::FixtureEntry* entry : group->Entries)
            listed.insert(entry->Fixture.Get());
    }
    SelectMatching(project, accepts,
                   [&](const Object& object) { return listed.contains(&object); });
}

void SelectOnlyAnnotationsOperation::Execute(Project& project, Placement placement) {
    const DocumentWriteTransactionLock lock(&project);
    // The placement is compared by number, so its enumerators must keep the values that label
    // variants use.
    const auto isWanted = [&](const Object& object) {
        const auto* label = As<Annotation>(object);
        return label && label->LabelLayout.LabelVariant == static_cast<uint8_t>(placement);
    };
    // Has to come before the pass that deselects, which would take away the selected owners that
    // this one looks for.
    ForEach<Annotation>(project, VisitorFilter::NotSelected, [&](Annotation& label) {
        if (isWanted(label) && label.Owner.Selected)
            label.SetSelected(true, false);
    });
    // A wanted label that was selected on its own stays selected, whether or not its owner was.
    ForEach(project, VisitorFilter::Selected, [&](Object& object) {
        if (!isWanted(object))
            object.SetSelected(false, false);
    });
}

}  // namespace Model::Operations
