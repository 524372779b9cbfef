#include "Model/Base/Scenery/EnvironmentImage.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

constexpr uint32_t firstVersionWithEnvironmentImages = 2023000011;
constexpr uint32_t firstVersionWithLightingIntensity = 2024000018;

EnvironmentImage::EnvironmentImage(Project* project)
    : Object(project, ObjectKind::EnvironmentImage, false, NodeType::EnvironmentImage) {}

std::unique_ptr<Object> EnvironmentImage::Clone(Project* target) const {
    auto copy = std::make_unique<EnvironmentImage>(target);
    copy->Assign(*this, AssignForClone);
    copy->VisitFields(FieldCopier(*copy, *this));
    copy->PanoramicImage.Edit() = ImageStoredImageData::Create(
        PanoramicImage.Get(), target ? target->GetImageStore() : nullptr);
    return copy;
}

void EnvironmentImage::VisitFields(FieldVisitor&& fields) {
    fields.Visit(Rotation);
    fields.Visit(Intensity);
    if (fields.GetVersion() >= firstVersionWithLightingIntensity)
        fields.Visit(LightingIntensity);
    else if (fields.IsReading())
        LightingIntensity.Edit() = Intensity;
    fields.Visit(Blur);
}

bool EnvironmentImage::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithEnvironmentImages;
}

void EnvironmentImage::SerializeRecord(ProjectSerializationContext& context,
                                       Core::IO::StreamWriter& writer) {
    Object::SerializeRecord(context, writer);
    writer.WriteUInt8(bool(PanoramicImage.Get()));
    if (PanoramicImage.Get())
        PanoramicImage.Get()->Serialize(context, writer);
    VisitFields(FieldWriter(writer, context.Version));
}

std::unique_ptr<EnvironmentImage> EnvironmentImage::Deserialize(
    ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project) {
    auto image = std::make_unique<EnvironmentImage>(project);
    image->Object::Deserialize(context, reader);
    if (reader.ReadUInt8() != 0)
        image->PanoramicImage.Edit() = ImageStoredImageData::Deserialize(
            context, reader, project ? project->GetImageStore() : nullptr);
    image->VisitFields(FieldReader(reader, context.Version));
    return context.HasFailedWith(reader) ? nullptr : std::move(image);
}

void EnvironmentImage::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitEnvironmentImage(*this))
        Object::Accept(visitor);
}

Core::Types::BoundingBox EnvironmentImage::GetExtent(const ExtentQuery& query) const {
    Core::Types::BoundingBox extent;
    extent.IncludePoint((GetSceneTransformation() * query.ViewMatrix).GetTranslation());
    return extent;
}

}  // namespace Model::Base
