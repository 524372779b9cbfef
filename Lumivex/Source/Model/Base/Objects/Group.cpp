/*
 * Holds objects as members and extends to them what is done to the group: copies, descriptions,
 * visits, records, and changes of motion, visibility or scene mode. Two extents exist: GetExtent
 * follows the group's own transformation, GetMembersExtent what the members cover. Files from
 * before group records, and block trees, lack the group's own settings; CompleteOldGroup derives
 * them, and the centring waits until the group is attached.
 */
#include "Model/Base/Objects/Group.h"

#include <algorithm>
#include <cmath>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

constexpr uint32_t firstVersionWithGroupLabels = 2022000013;
constexpr uint32_t firstVersionWithDrawingNames = 2024000007;

Group::Group(Project* project) : Object(project, ObjectKind::Group, true, NodeType::Group) {
    // Made at once, as the methods below use the annotation without testing for null.
    Annotation.Set(std::make_unique<Base::Annotation>(NodeType::GroupAnnotation, *this,
                                                      Base::Annotation::Layout()),
                   false);
}

void Group::NotifyPropertyChanged(PropertyChange change) {
    if (IsAttached() && change.id == contentAttached && centreOnAttach) {
        // Cleared before the centring, so that a notification caused by the new transformation
        // does not start it again.
        centreOnAttach = false;
        CentreOnMembers();
    }
    Object::NotifyPropertyChanged(change);
    if (!IsAttached())
        return;
    // A movement of the group, or of what carries it, reaches the members as motionFixtureChanged.
    // A nested group treats that as its own and passes it further down. Members with a motion
    // fixture of their own are left out.
    const bool concernsCarried =
        change.id == motionFixtureChanged || change.id == MotionTransformation.GetId();
    if (!concernsCarried && change.id != sceneModeChanged && change.id != visibilityChanged)
        return;
    for (Object* member : Members) {
        if (!concernsCarried)
            member->NotifyPropertyChanged(change);
        else if (!member->MotionFixture)
            member->NotifyPropertyChanged(change.WithId(motionFixtureChanged));
    }
}

std::unique_ptr<Object> Group::Clone(Project* target) const {
    auto copy = std::make_unique<Group>(target);
    copy->Assign(*this, AssignForClone);
    for (const Object* member : Members) {
        // A member that yields no copy is left out, and the rest are still copied.
        if (auto memberCopy = member->Clone(target))
            copy->Members.AddWithoutUndo(std::move(memberCopy));
    }
    return copy;
}

void Group::Describe(const String& category, uint32_t indent) const {
    Object::Describe(category, indent);
    if (!DrawingName->IsEmpty())
        DescribeValue(category, indent, U"Drawing Name", DrawingName);
    if (!DrawingBlockName->IsEmpty())
        DescribeValue(category, indent, U"Drawing Block Name", DrawingBlockName);
    for (const Object* member : Members)
        member->Describe(category, indent + 2);
}

// The visitor enters the group after the base has begun and leaves it before the base ends, so the
// calls nest properly around the members.
void Group::BeginAccept(ProjectVisitor& visitor) {
    Object::BeginAccept(visitor);
    visitor.EnterGroup(*this);
}

void Group::Accept(ProjectVisitor& visitor) {
    // A visitor that returns true has dealt with the group; otherwise it is visited as a plain
    // object.
    if (!visitor.VisitGroup(*this))
        Object::Accept(visitor);
}

void Group::AcceptParts(ProjectVisitor& visitor, bool matches) {
    // Members are visited whether or not the group itself matches.
    for (Object* member : Members)
        member->AcceptVisitor(visitor);
    Object::AcceptParts(visitor, matches);
}

void Group::ForEachLabel(const LabelFunction& function) const {
    function(*Annotation.Get());
}

void Group::EndAccept(ProjectVisitor& visitor) {
    visitor.LeaveGroup(*this);
    Object::EndAccept(visitor);
}

void Group::WalkParts(Visitor& visitor) {
    // Kept in a local, so that the depth comes back to its former value even if a visitor changes
    // the selection on the way. Both depths apply to the members alone and are restored before the
    // group's other parts are walked.
    const int32_t selected = Selected ? 1 : 0;
    ++visitor.GroupDepth;
    visitor.SelectedGroupDepth += selected;
    for (Object* member : Members)
        visitor.WalkNode(*member);
    visitor.SelectedGroupDepth -= selected;
    --visitor.GroupDepth;
    Object::WalkParts(visitor);
}

void Group::Assign(const Object& source, uint32_t flags) {
    Object::Assign(source, flags);
    // An object of another kind can still pass on what all objects share.
    if (source.Kind != ObjectKind::Group)
        return;
    const auto& group = static_cast<const Group&>(source);
    if (flags & AssignSettings) {
        DrawingName.SetWithoutUndo(group.DrawingName);
        DrawingBlockName.SetWithoutUndo(group.DrawingBlockName);
    }
    Annotation->Assign(*group.Annotation.Get(), AssignForClone);
}

BoundingBox Group::GetExtent(const ExtentQuery& query) const {
    const Matrix4f matrix = GetExtentTransformation(query);
    const Vector3f centre = matrix.GetTranslation();
    // Half the sum of the axes leads from the centre to a corner of the transformed unit cube.
    // With scales of 2, 4 and 6 around (10, 0, 0) the box goes from (9, -2, -3) to (11, 2, 3). An
    // axis that points backwards does no harm, as the box sorts the points it includes.
    const Vector3f half = (matrix.GetRow(0) + matrix.GetRow(1) + matrix.GetRow(2)) * 0.5f;
    BoundingBox box;
    box.IncludePoint(centre - half);
    box.IncludePoint(centre + half);
    return box;
}

uint32_t Group::CountSelectedMembers() const {
    uint32_t count = 0;
    for (const Object* member : Members)
        count += member->Selected ? 1 : 0;
    return count;
}

BoundingBox Group::GetMembersExtent() const {
    BoundingBox box;
    for (const Object* member : Members) {
        const auto* group = As<Group>(member);
        // A nested group counts by its members, down to the last level, and not by its own
        // transformation.
        box.Include(group ? group->GetMembersExtent() : member->GetExtent({.PointsOnly = true}));
    }
    return box;
}

void Group::CentreOnMembers() {
    const BoundingBox box = GetMembersExtent();
    // Without a valid extent, as for an empty group, the centre is the origin.
    const Vector3f centre = box.valid ? (box.minimum + box.maximum) * 0.5f : Vector3f();
    SetSceneTransformation(Matrix4f::FromTranslation(centre), false);
}

bool Group::CanSerialize(const ProjectSerializationContext& context) const {
    // A group is written only if at least one member can be, so an empty one is left out of the
    // file. Nested groups answer by the same rule.
    return Members.Find([&](const Object& member) { return member.CanSerialize(context); });
}

void Group::SerializeRecord(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    Object::SerializeRecord(context, writer);
    // Has to equal the number of member records that follow, since Deserialize reads exactly that
    // many before the label.
    uint32_t count = 0;
    for (const Object* member : Members)
        count += member->CanSerialize(context) ? 1 : 0;
    writer.WriteUInt32(count);
    for (Object* member : Members)
        member->Serialize(context, writer);
    if (context.Version >= firstVersionWithGroupLabels)
        Annotation->SerializeRecord(context, writer);
    if (context.Version >= firstVersionWithDrawingNames) {
        writer.WriteString(DrawingName);
        writer.WriteString(DrawingBlockName);
    }
}

// For files from before firstVersionWithGroupRecords.
void Group::CompleteOldGroup() {
    // Old files have no such setting for the group; one included member is enough to include it.
    IncludeInScenes.Edit() =
        Members.Find([](const Object& member) { return member.IncludeInScenes.Get(); }) != nullptr;
    centreOnAttach = true;
}

std::unique_ptr<Group> Group::Deserialize(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader, Project* project) {
    auto group = std::make_unique<Group>(project);
    // An old record starts directly with the number of members, without the settings of the
    // object.
    const bool isOld = context.Version < firstVersionWithGroupRecords;
    if (!isOld)
        group->Object::Deserialize(context, reader);
    // Testing for failure at each step keeps a damaged count from running on past the end of the
    // data. A member that comes back null without a failure is skipped.
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left) {
        if (auto member = context.DeserializeObject(reader, project))
            group->Members.AddWithoutUndo(std::move(member));
    }
    if (isOld)
        group->CompleteOldGroup();
    if (context.Version >= firstVersionWithGroupLabels)
        group->Annotation->Deserialize(context, reader);
    if (context.Version >= firstVersionWithDrawingNames) {
        group->DrawingName.Edit() = reader.ReadString();
        group->DrawingBlockName.Edit() = reader.ReadString();
    }
    return context.HasFailedWith(reader) ? nullptr : std::move(group);
}

std::unique_ptr<Group> Group::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& element,
                                                   Project* project) {
    const auto& children = element.GetChildren();
    // Only the first child is looked at to tell a group from other elements. One without children
    // passes as an empty group, and a refusal here does not mark the context as failed.
    if (element.GetName() != U"Selectable" ||
        (!children.empty() && children.front()->GetName() != U"Selectable"))
        return nullptr;
    auto group = std::make_unique<Group>(project);
    for (const auto& child : children) {
        if (auto member = context.DeserializeObjectBlockTree(*child, project))
            group->Members.AddWithoutUndo(std::move(member));
        if (context.HasFailed())
            return nullptr;
    }
    group->CompleteOldGroup();
    return group;
}

}  // namespace Model::Base
