/*
 * Changes, counts and acts on the Selected flags of a project's objects. Small visitors handle the
 * flags during a walk, and the free functions build on them to group, ungroup, detach and delete.
 * What has been moved ends up selected through Select, which also reaches the parts within it.
 * Moves and deletions alter the lists being gone through, so loops hold back their index, run from
 * the end or work on a snapshot.
 */
#include "Model/Base/Objects/Selection.h"

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"

namespace Model::Base::Selection {

using Core::Types::Composite::Matrix4f;

namespace {

// Finds top-level objects only, not selected members of a group. The returned copy of the pointers
// lets callers change project.Objects while they go through it.
std::vector<Object*> CollectSelected(const Project& project) {
    std::vector<Object*> selected;
    for (Object* object : project.Objects) {
        if (object->Selected)
            selected.push_back(object);
    }
    return selected;
}

// Leaves out the object that holds the group, or that is it.
void MoveSelected(Project& project, Group& group) {
    // The index stays put after a move, because the next object has slid into the freed place.
    // With three objects of which the first two are selected, both leave from index 0.
    for (uint32_t index = 0; index < project.Objects.GetCount();) {
        Object* const object = project.Objects[index];
        if (object->Selected && object != &group && !group.IsDescendantOf(object))
            project.Objects.MoveTo(index, group.Members);
        else
            ++index;
    }
}

// Takes a member out of its group. What the group decided for it, it now decides for itself.
void Release(Project& project, Group& group, uint32_t index) {
    // The group's answers count, not the member's own flags: a member with IncludeInScenes set, in
    // a group that is effectively left out of scenes, comes out with the flag cleared.
    const bool includeInScenes = group.GetEffectiveIncludeInScenes();
    const bool hidden = group.IsHidden();
    Object* const member = group.Members[index];
    group.Members.MoveTo(index, project.Objects);
    if (member->IncludeInScenes != includeInScenes)
        member->IncludeInScenes.Set(includeInScenes, true);
    if (member->GetSceneHidden() != hidden)
        member->SetSceneHidden(hidden, true);
    Select(*member);
}

// Recursive: one unselected object at any depth makes the answer false for each group above it. A
// selected group without members counts as selected throughout.
bool IsSelectedThroughout(const Object& object) {
    const auto* group = As<Group>(object);
    return object.Selected && (!group || !group->Members.Find([](const Object& member) {
               return !IsSelectedThroughout(member);
           }));
}

void DeleteSelectedOf(DocumentNodeList<Object>& objects) {
    // From the end, so that little has to move up.
    for (uint32_t index = objects.GetCount(); index-- > 0;) {
        Object& object = *objects[index];
        // A group goes as a whole only if all within it is selected. Otherwise its selected
        // members go, even if the group itself is selected, and it follows once that has emptied
        // it. An unselected group that was empty before stays.
        bool isGone = IsSelectedThroughout(object);
        if (auto* group = isGone ? nullptr : As<Group>(object)) {
            const bool wasEmpty = group->Members.IsEmpty();
            DeleteSelectedOf(group->Members);
            // Nobody could see or select what is left.
            isGone = group->Members.IsEmpty() && !wasEmpty;
        } else if (!isGone) {
            object.RemoveSelectedParts();
        }
        if (isGone)
            objects.RemoveAt(index);
    }
}

}  // namespace

bool IsTakenOnlyByForce(const Object& object) {
    return object.Kind == ObjectKind::Camera || object.Kind == ObjectKind::Smoke ||
           object.Kind == ObjectKind::ReportItem || object.Kind == ObjectKind::FocusPlane ||
           object.Kind == ObjectKind::ReflectionPlane ||
           object.Kind == ObjectKind::EnvironmentImage;
}

void SetVisitor::Visit(Object& object) {
    // Without force, the kinds taken only by force get false even when select is true, so an
    // earlier selection of a camera is lost.
    object.SetSelected(select && (force || !IsTakenOnlyByForce(object)), false);
}

void ExistsVisitor::Visit(Object& object) {
    const uint32_t selected = object.Selected ? 1 : 0;
    const uint32_t isFocusPlane = object.Kind == ObjectKind::FocusPlane ? 1 : 0;
    Selected += selected;
    // Walk starts anew at depth 0 for the camera of each view, so a selected one counts as
    // top-level too.
    SelectedTopLevel += Depth == 0 ? selected : 0;
    SelectedFocusPlanes += selected & isFocusPlane;
    FocusPlanes += isFocusPlane;
}

void CopyToHighlightVisitor::Visit(Object& object) {
    if (object.Highlighted != object.Selected)
        object.Highlighted.SetWithoutUndo(object.Selected);
}

void DeselectAll(Project& project) {
    // Force makes no difference here, since select is false for every object.
    SetVisitor(false, true).Walk(project);
}

void Select(Object& object) {
    SetVisitor(true, true).WalkNode(object);
}

Group* GroupSelected(Project& project) {
    // Taken before the new group joins the list and the objects leave it; the iterators below
    // point into this vector and stay valid.
    const std::vector<Object*> selected = CollectSelected(project);
    if (selected.empty())
        return nullptr;
    const auto onLayer = std::ranges::find_if(selected, [](Object* o) { return bool(o->Layer); });
    const auto inScenes =
        std::ranges::find_if(selected, [](Object* o) { return o->IncludeInScenes.Get(); });
    // Its places in the scenes are those that the group follows.
    Object* const leader = inScenes != selected.end() ? *inScenes : nullptr;

    auto made = std::make_unique<Group>(&project);
    if (onLayer != selected.end())
        made->Layer.Set((*onLayer)->Layer.Get(), false);
    // One selected object that is included in scenes is enough to include the whole group.
    made->IncludeInScenes.SetWithoutUndo(leader != nullptr);
    Group* const group = project.Objects.Add(std::move(made));
    MoveSelected(project, *group);
    group->CentreOnMembers();

    if (const Scene* current = project.CurrentScene.Get(); current && leader) {
        group->SetSceneHidden(leader->GetSceneHidden(), false);
        const Matrix4f placement = group->GetSceneTransformation();
        Matrix4f inverse = leader->GetSceneTransformation();
        if (inverse.Invert()) {
            // The offset from leader to group in the current scene is carried over to the others.
            // If the leader is at 2 and the group at 5 along an axis, a scene with the leader at
            // 10 gets the group at 13. A leader whose matrix can't be inverted gives no offset, so
            // this is skipped.
            const Matrix4f relative = placement * inverse;
            for (const Scene* scene : project.Scenes) {
                if (scene != current) {
                    group->SetSceneStateTransformation(
                        *scene, relative * leader->GetSceneTransformation(scene), false);
                }
            }
            ObjectVisitor([&](Object& object) {
                // The walk begins at the group itself, which has just received its places and must
                // keep them.
                if (&object != group)
                    object.KeepRelativeToParent(object.GetSceneTransformation(), true);
            }).WalkNode(*group);
        }
    }
    DeselectAll(project);
    Select(*group);
    return group;
}

void AddSelectedToGroup(Project& project, Group& group) {
    MoveSelected(project, group);
    DeselectAll(project);
    Select(group);
}

void UngroupSelected(Project& project) {
    // Groups within them become top-level objects, and stay groups.
    for (Object* object : CollectSelected(project)) {
        auto* group = As<Group>(object);
        if (!group)
            continue;
        // Each release shortens the list, so index 0 is the next member until none is left.
        while (!group->Members.IsEmpty())
            Release(project, *group, 0);
        // Looked up only now, because the released members have changed the project's list.
        project.Objects.RemoveAt(project.Objects.IndexOf(group));
    }
}

void RemoveSelectedFromGroups(Project& project) {
    for (Object* object : project.Objects) {
        auto* group = As<Group>(object);
        if (!group || group->CountSelectedMembers() == group->Members.GetCount())
            continue;
        for (uint32_t index = 0; index < group->Members.GetCount();) {
            if (group->Members[index]->Selected)
                Release(project, *group, index);
            else
                ++index;
        }
    }
}

void DeleteSelected(Project& project) {
    DeleteSelectedOf(project.Objects);
}

}  // namespace Model::Base::Selection
