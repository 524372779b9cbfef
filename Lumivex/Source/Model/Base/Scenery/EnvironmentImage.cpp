/*
 * Keeps the record of a panorama, limits it to file versions that have such objects, and gives its
 * extent as a single point. VisitRecord serves writing, reading and copying alike, so its order is
 * the order of the file.
 */
#include "Model/Base/Scenery/EnvironmentImage.h"

#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

constexpr uint32_t firstVersionWithEnvironmentImages = 2023000011;
constexpr uint32_t firstVersionWithLightingIntensity = 2024000018;

EnvironmentImage::EnvironmentImage(Project* project)
    : RecordedObject(project, ObjectKind::EnvironmentImage, false, NodeType::EnvironmentImage) {}

void EnvironmentImage::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    record.VisitImage(PanoramicImage);
    record.Visit(Rotation);
    record.Visit(Intensity);
    // Older files hold only Intensity, which then stands in: version 2024000017 with Intensity 2.5
    // gives LightingIntensity 2.5. Intensity must therefore be visited first. Copies count as the
    // newest version and take the field itself.
    if (record.Has(firstVersionWithLightingIntensity))
        record.Visit(LightingIntensity);
    else if (record.SetsValues())
        LightingIntensity.Edit() = Intensity;
    record.Visit(Blur);
}

bool EnvironmentImage::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithEnvironmentImages;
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
