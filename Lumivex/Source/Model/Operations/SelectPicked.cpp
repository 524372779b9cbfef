/*
 * Turns what a click or a rubber band has hit into a change of the selection. Hits are raised to
 * their outermost groups if asked, sorted by key and then applied as the pick mode says. The keys
 * serve twice: a click keeps the nearest hit by them, while for several objects they are
 * overwritten with the place in the view, so that selecting follows that order.
 */
#include "Model/Operations/SelectPicked.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "Model/Base/Project/Project.h"
#include "Model/Operations/GetCenterOperation.h"

namespace Model::Base::Selection {

using Core::Types::Composite::Vector3f;

namespace {

// Null for the project and for the views, which hold objects but are none.
Object* GetParentObject(const Object& object) {
    return dynamic_cast<Object*>(object.GetParent());
}

bool IsSelected(const Object* object) {
    return object && object->Selected;
}

// Each outermost object once, with its nearest hit.
void ReplaceByTopLevel(std::vector<ObjectEntry>& hits) {
    std::unordered_map<Object*, size_t> indices;
    std::vector<ObjectEntry> merged;
    for (const ObjectEntry& hit : hits) {
        Object* top = hit.object;
        // Climbing ends at the first parent that is no object. A camera is not raised, even when
        // an object holds it.
        while (Object* parent = top->Kind == ObjectKind::Camera ? nullptr : GetParentObject(*top))
            top = parent;
        // Two members of one group with keys 3 and 2 become one entry for the group with key 2.
        const auto [found, isNew] = indices.try_emplace(top, merged.size());
        if (isNew)
            merged.push_back({top, hit.key});
        else
            merged[found->second].key = std::min(merged[found->second].key, hit.key);
    }
    hits = std::move(merged);
}

void StepInto(Project& project, Object& hit) {
    Object* const parent = GetParentObject(hit);
    Object* next = IsSelected(parent) ? &hit : nullptr;
    // Ends just below the outermost selected group: where A holds B, B holds the hit and both are
    // selected, next becomes B. This has to be read before DeselectAll clears it.
    for (Object* node = parent; IsSelected(node); node = GetParentObject(*node)) {
        if (IsSelected(GetParentObject(*node)))
            next = node;
    }
    DeselectAll(project);
    if (next)
        Select(*next);
    else
        hit.SetSelected(true, false);
}

}  // namespace

bool SelectPicked(Project& project, std::vector<ObjectEntry> hits, const PickOptions& options) {
    if (options.TopLevel)
        ReplaceByTopLevel(hits);
    if (hits.empty()) {
        if (options.Mode == PickMode::Replace)
            DeselectAll(project);
        return options.Mode == PickMode::Replace;
    }

    const bool isOne = hits.size() == 1;
    if (!isOne && !options.Single) {
        for (ObjectEntry& hit : hits) {
            // An object without a centre gets key 0. Heights are negated as smaller keys go first:
            // y 5 and 2 give -5 and -2, so the upper one leads.
            const auto centre = Operations::GetCenterOperation::Execute(*hit.object);
            const Vector3f seen = centre ? options.ViewMatrix.TransformPoint(*centre) : Vector3f();
            hit.key = options.LeftToRight ? seen.x : -seen.y;
        }
    }
    std::ranges::stable_sort(hits, {}, &ObjectEntry::key);
    // Adding reaches the nearest one that is not selected yet.
    if (options.Mode == PickMode::Add)
        std::erase_if(hits, [](const ObjectEntry& hit) { return hit.object->Selected.Get(); });
    if (hits.empty())
        return false;
    if (options.Single)
        hits.resize(1);

    switch (options.Mode) {
        case PickMode::Replace:
            // A single hit that is selected already leaves the others selected too.
            if (hits.size() == 1 && hits[0].object->Selected)
                return false;
            DeselectAll(project);
            break;
        case PickMode::StepIn:
            // isOne dates from before the resize: a click through several objects selects the
            // nearest directly, and a band over several changes nothing.
            if (isOne) {
                StepInto(project, *hits[0].object);
            } else if (options.Single) {
                DeselectAll(project);
                hits[0].object->SetSelected(true, false);
            }
            return isOne || options.Single;
        case PickMode::Toggle:
            for (const ObjectEntry& hit : hits)
                hit.object->SetSelected(!hit.object->Selected, false);
            return true;
        case PickMode::Add:
            break;
    }
    for (const ObjectEntry& hit : hits)
        Select(*hit.object);
    return true;
}

}  // namespace Model::Base::Selection
