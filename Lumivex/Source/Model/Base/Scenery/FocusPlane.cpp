#include "Model/Base/Scenery/FocusPlane.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

FocusPlane::FocusPlane(Project* project)
    : HorizontalPlane(project, ObjectKind::FocusPlane, NodeType::FocusPlane, 5, 0x048042B1) {}

std::unique_ptr<Object> FocusPlane::Clone(Project* target) const {
    auto copy = std::make_unique<FocusPlane>(target);
    copy->Assign(*this, AssignForClone);
    copy->VisitFields(FieldCopier(*copy, *this));
    return copy;
}

void FocusPlane::VisitFields(FieldVisitor&& fields) {
    VisitSize(fields);
    fields.Visit(WidthSpacing);
    fields.Visit(DepthSpacing);
}

bool FocusPlane::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithFocusPlanes;
}

void FocusPlane::SerializeRecord(ProjectSerializationContext& context,
                                 Core::IO::StreamWriter& writer) {
    Object::SerializeRecord(context, writer);
    VisitFields(FieldWriter(writer, context.Version));
}

std::unique_ptr<FocusPlane> FocusPlane::Deserialize(ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader,
                                                    Project* project) {
    auto plane = std::make_unique<FocusPlane>(project);
    plane->Object::Deserialize(context, reader);
    plane->VisitFields(FieldReader(reader, context.Version));
    return context.HasFailedWith(reader) ? nullptr : std::move(plane);
}

void FocusPlane::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitFocusPlane(*this))
        HorizontalPlane::Accept(visitor);
}

}  // namespace Model::Base
