#pragma once

#include <memory>

#include "Core/Types/Ref.h"
#include "Model/Base/Media/ImageStoredImageData.h"
#include "Model/Base/Objects/Object.h"

namespace Model::Base {

// A panorama that surrounds the scene and lights it.
class EnvironmentImage final : public Object {
public:
    explicit EnvironmentImage(Project* project);

    std::unique_ptr<Object> Clone(Project* target) const override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Accept(ProjectVisitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;  // its position

    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<EnvironmentImage> Deserialize(ProjectDeserializationContext& context,
                                                         Core::IO::StreamReader& reader,
                                                         Project* project);

    DocumentProperty<Core::Types::Ref<ImageStoredImageData>> PanoramicImage{this, 0x560001};
    DocumentProperty<float> Rotation{this, 0x560002};
    DocumentProperty<float> Intensity{this, 0x560003, 1.0f};
    DocumentProperty<float> LightingIntensity{this, 0x560004, 1.0f};
    DocumentProperty<float> Blur{this, 0x560005};

private:
    void VisitFields(FieldVisitor&& fields);
};

}  // namespace Model::Base
