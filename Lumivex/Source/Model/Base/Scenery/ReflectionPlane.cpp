/*
 * Gives a mirroring floor its own node type, record and visitor call, while its size and the rest
 * of its behaviour come from the horizontal plane.
 */
#include "Model/Base/Scenery/ReflectionPlane.h"

#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

constexpr uint32_t firstVersionWithReflectionPlanes = 2020000013;

ReflectionPlane::ReflectionPlane(Project* project)
    : RecordedObject(project, ObjectKind::ReflectionPlane, NodeType::ReflectionPlane, 3,
                     0xD1ACE8DB) {}

void ReflectionPlane::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    // The size follows the object's own fields. Reading and writing both pass through here, so
    // this order is the layout in the file.
    VisitSize(record);
}

bool ReflectionPlane::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithReflectionPlanes;
}

void ReflectionPlane::Accept(ProjectVisitor& visitor) {
    // A visitor that answers false gets the plane again as a plain horizontal one.
    if (!visitor.VisitReflectionPlane(*this))
        HorizontalPlane::Accept(visitor);
}

}  // namespace Model::Base
