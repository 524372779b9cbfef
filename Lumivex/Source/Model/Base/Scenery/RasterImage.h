#pragma once

#include <memory>

#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Media/ImageStoredImageData.h"
#include "Model/Base/Records/RecordedObject.h"

namespace Model::Base {

// A picture, such as the plan of a site, laid flat from the object's position along +x and -z. Its
// body is the bare rectangle, in the units of the drawing and scaled to metres.
class RasterImage final : public RecordedObject<RasterImage> {
public:
    explicit RasterImage(Project* project);

    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    void Describe(const Core::Types::String& category, uint32_t indent) const override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;
    void CollectTriangles(TriangleCollector& collector) const override;  // the picture alone

    DocumentProperty<float> DrawingUnit{this, 0x570001, 1.0f};  // metres
    DocumentProperty<Core::Types::String> DrawingName{this, 0x570002, U""};
    DocumentProperty<Core::Types::String> DrawingBlockName{this, 0x570003, U""};
    DocumentProperty<float> Width{this, 0x570004, 5.0f};  // in drawing units
    DocumentProperty<float> Height{this, 0x570005, 5.0f};
    DocumentProperty<Core::Types::Ref<ImageStoredImageData>> Image{this, 0x570007};
    DocumentNodeProperty<Base::Body> Body{this, 0x570008};  // there always is one

private:
    void BuildBodyModel();
};

}  // namespace Model::Base
