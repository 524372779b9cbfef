#pragma once

#include <memory>

#include "Model/Base/Records/RecordedObject.h"
#include "Model/Base/Scenery/HorizontalPlane.h"

namespace Model::Base {

// Shows the light that falls on it, as lines and colours for focusing.
class FocusPlane final : public RecordedObject<FocusPlane, HorizontalPlane> {
public:
    explicit FocusPlane(Project* project);

    void NotifyPropertyChanged(PropertyChange change) override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;

    DocumentProperty<float> WidthSpacing{this, 0x4C0003,
                                         1.0f};  // metres between the lines of its grid
    DocumentProperty<float> DepthSpacing{this, 0x4C0004, 1.0f};
};

}  // namespace Model::Base
