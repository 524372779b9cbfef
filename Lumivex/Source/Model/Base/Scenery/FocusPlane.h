#pragma once

#include <memory>

#include "Model/Base/Scenery/HorizontalPlane.h"

namespace Model::Base {

// Shows the light that falls on it, as lines and colours for focusing.
class FocusPlane final : public HorizontalPlane {
public:
    explicit FocusPlane(Project* project);

    std::unique_ptr<Object> Clone(Project* target) const override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Accept(ProjectVisitor& visitor) override;

    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<FocusPlane> Deserialize(ProjectDeserializationContext& context,
                                                   Core::IO::StreamReader& reader,
                                                   Project* project);

    DocumentProperty<float> WidthSpacing{this, 0x4C0003,
                                         1.0f};  // metres between the lines of its grid
    DocumentProperty<float> DepthSpacing{this, 0x4C0004, 1.0f};

private:
    void VisitFields(FieldVisitor&& fields);
};

}  // namespace Model::Base
