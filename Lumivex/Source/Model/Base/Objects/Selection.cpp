#include "Model/Base/Objects/Selection.h"

#include <algorithm>
#include <memory>
#include <unordered_map>
#include <utility>

#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/Group.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Operations/CloneSelectionOperation.h"
#include "Model/Operations/GetCenterOperation.h"

namespace Model::Base::Selection {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr float radiansPerDegree = 0.017453294f;

// Null for the project and for the views, which hold objects but are none.
Object* GetParentObject(const Object& object) {
    return dynamic_cast<Object*>(object.GetParent());
}

bool IsSelected(const Object* object) {
    return object && object->Selected;
}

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
    for (uint32_t index = 0; index < project.Objects.GetCount();) {
        Object* const object = project.Objects[index];
        if (object->Selected && object != &group && !group.IsDescendantOf(object))
            project.Objects.MoveTo(index, group.Members);
        else
            ++index;
    }
}

// Each outermost object once, with its nearest hit.
void ReplaceByTopLevel(std::vector<ObjectEntry>& hits) {
    std::unordered_map<Object*, size_t> indices;
    std::vector<ObjectEntry> merged;
    for (const ObjectEntry& hit : hits) {
        Object* top = hit.object;
        while (Object* parent = top->Kind == ObjectKind::Camera ? nullptr : GetParentObject(*top))
            top = parent;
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

// Takes a member out of its group. What the group decided for it, it now decides for itself.
void Release(Project& project, Group& group, uint32_t index) {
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
    object.SetSelected(select && (force || !IsTakenOnlyByForce(object)), false);
}

void ExistsVisitor::Visit(Object& object) {
    const uint32_t selected = object.Selected ? 1 : 0;
    const uint32_t isFocusPlane = object.Kind == ObjectKind::FocusPlane ? 1 : 0;
    Selected += selected;
    SelectedTopLevel += Depth == 0 ? selected : 0;
    SelectedFocusPlanes += selected & isFocusPlane;
    FocusPlanes += isFocusPlane;
}

void CopyToHighlightVisitor::Visit(Object& object) {
    if (object.Highlighted != object.Selected)
        object.Highlighted.SetWithoutUndo(object.Selected);
}

void DeselectAll(Project& project) {
    SetVisitor(false, true).Walk(project);
}

void Select(Object& object) {
    SetVisitor(true, true).WalkNode(object);
}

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
            if (hits.size() == 1 && hits[0].object->Selected)
                return false;
            DeselectAll(project);
            break;
        case PickMode::StepIn:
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

Group* GroupSelected(Project& project) {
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
    made->IncludeInScenes.SetWithoutUndo(leader != nullptr);
    Group* const group = project.Objects.Add(std::move(made));
    MoveSelected(project, *group);
    group->CentreOnMembers();

    if (const Scene* current = project.CurrentScene.Get(); current && leader) {
        group->SetSceneHidden(leader->GetSceneHidden(), false);
        const Matrix4f placement = group->GetSceneTransformation();
        Matrix4f inverse = leader->GetSceneTransformation();
        if (inverse.Invert()) {
            const Matrix4f relative = placement * inverse;
            for (const Scene* scene : project.Scenes) {
                if (scene != current) {
                    group->SetSceneStateTransformation(
                        *scene, relative * leader->GetSceneTransformation(scene), false);
                }
            }
            ObjectVisitor([&](Object& object) {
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
        while (!group->Members.IsEmpty())
            Release(project, *group, 0);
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

Matrix4f GetDuplicateMatrix(const Vector3f& offset, const Vector3f& rotation,
                            const Vector3f& pivot) {
    if (rotation == Vector3f())  // spares the positions the rounding of the way to the pivot
        return Matrix4f::FromTranslation(offset);
    Matrix4f turn;
    turn.SetEulerRotation(Vector3f{rotation.x, -rotation.y, -rotation.z} * radiansPerDegree);
    return Matrix4f::FromTranslation(-pivot) * turn * Matrix4f::FromTranslation(pivot + offset);
}

void Duplicate(Project& project, const Vector3f& offset, const Vector3f& rotation,
               const Vector3f& pivot, uint32_t count) {
    namespace Clone = Operations::CloneSelectionOperation;
    const std::vector<Object*> originals = CollectSelected(project);
    for (Object* original : originals)
        SetVisitor(false, true).WalkNode(*original);
    for (uint32_t copyNumber = 1; copyNumber <= count; ++copyNumber) {
        const auto k = static_cast<float>(copyNumber);
        Clone::Execute(originals, &project, project, Clone::LayerMode::None,
                       Clone::SelectionMode::Select,
                       GetDuplicateMatrix(offset * k, rotation * k, pivot));
    }
}

void DeleteSelected(Project& project) {
    DeleteSelectedOf(project.Objects);
}

}  // namespace Model::Base::Selection
