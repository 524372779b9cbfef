/*
 * Declares a scene object whose properties reach files and copies through VisitRecord. The
 * functions of RecordedObject call that on the class itself, so it has to be public but need not
 * be virtual.
 */
#pragma once

#include <memory>

#include "Core/Types/Ref.h"
#include "Model/Base/Media/ImageStoredImageData.h"
#include "Model/Base/Records/RecordedObject.h"

namespace Model::Base {

// A panorama that surrounds the scene and lights it.
class EnvironmentImage final : public RecordedObject<EnvironmentImage> {
public:
    explicit EnvironmentImage(Project* project);

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;  // its position

    DocumentProperty<Core::Types::Ref<ImageStoredImageData>> PanoramicImage{this, 0x560001};
    DocumentProperty<float> Rotation{this, 0x560002};
    DocumentProperty<float> Intensity{this, 0x560003, 1.0f};
    // Takes the value of Intensity when a file is older than this property.
    DocumentProperty<float> LightingIntensity{this, 0x560004, 1.0f};
    DocumentProperty<float> Blur{this, 0x560005};
};

}  // namespace Model::Base
