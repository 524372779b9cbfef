#include "Model/Base/Views/CameraPosition.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Views/CameraPose.h"

namespace Model::Base {

CameraPosition::CameraPosition(Project* project) : ProjectItem(project, NodeType::CameraPosition) {
    Transformation.Edit().SetTranslation({0.0f, 0.0f, 20.0f});
}

void CameraPosition::VisitFields(FieldVisitor&& fields) {
    const bool isNamed = fields.GetVersion() >= firstVersionWithCameraPositionCatalogs;
    if (isNamed) {
        fields.Visit(Name);
        fields.Visit(DMXControlSlot);
    }
    fields.Visit(Transformation);
    fields.Visit(FocalDistance);
    if (isNamed)
        fields.Visit(VerticalFieldOfView);
}

void CameraPosition::Serialize(ProjectSerializationContext& context,
                               Core::IO::StreamWriter& writer) {
    ProjectItem::Serialize(writer);
    VisitFields(FieldWriter(writer, context.Version));
}

std::unique_ptr<CameraPosition> CameraPosition::Deserialize(ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader,
                                                            Project* project) {
    auto position = std::make_unique<CameraPosition>(project);
    position->ProjectItem::Deserialize(context, reader, {});
    position->VisitFields(FieldReader(reader, context.Version));
    // A view that goes to the position must still show something.
    position->Transformation.Edit().ResetIfInvalid();
    position->FocalDistance.Edit() = CameraPose::RepairFocalDistance(position->FocalDistance);
    float& fieldOfView = position->VerticalFieldOfView.Edit();
    if (!(fieldOfView > 0.0f && fieldOfView < 180.0f))
        fieldOfView = 0.0f;
    return context.HasFailedWith(reader) ? nullptr : std::move(position);
}

}  // namespace Model::Base
