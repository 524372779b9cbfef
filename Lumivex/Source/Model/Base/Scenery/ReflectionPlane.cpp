#include "Model/Base/Scenery/ReflectionPlane.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

constexpr uint32_t firstVersionWithReflectionPlanes = 2020000013;

ReflectionPlane::ReflectionPlane(Project* project)
    : HorizontalPlane(project, ObjectKind::ReflectionPlane, NodeType::ReflectionPlane, 3,
                      0xD1ACE8DB) {}

std::unique_ptr<Object> ReflectionPlane::Clone(Project* target) const {
    auto copy = std::make_unique<ReflectionPlane>(target);
    copy->Assign(*this, AssignForClone);
    copy->VisitFields(FieldCopier(*copy, *this));
    return copy;
}

void ReflectionPlane::VisitFields(FieldVisitor&& fields) {
    VisitSize(fields);
}

bool ReflectionPlane::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithReflectionPlanes;
}

void ReflectionPlane::SerializeRecord(ProjectSerializationContext& context,
                                      Core::IO::StreamWriter& writer) {
    Object::SerializeRecord(context, writer);
    VisitFields(FieldWriter(writer, context.Version));
}

std::unique_ptr<ReflectionPlane> ReflectionPlane::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project) {
    auto plane = std::make_unique<ReflectionPlane>(project);
    plane->Object::Deserialize(context, reader);
    plane->VisitFields(FieldReader(reader, context.Version));
    return context.HasFailedWith(reader) ? nullptr : std::move(plane);
}

void ReflectionPlane::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitReflectionPlane(*this))
        HorizontalPlane::Accept(visitor);
}

}  // namespace Model::Base
