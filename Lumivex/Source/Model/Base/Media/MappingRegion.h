#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class FieldVisitor;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// The pixels of a video output that a screen shows, counted from its top left corner.
class MappingRegion final : public ProjectItem {
public:
    struct Rectangle {
        float left, top, right, bottom;
        bool operator==(const Rectangle&) const = default;
    };

    explicit MappingRegion(Project* project);

    // From 0 to 1 across the output. None for a region that is empty or reaches beyond it.
    std::optional<Rectangle> GetNormalizedRectangle() const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<MappingRegion> Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader,
                                                      Project* project);

    DocumentProperty<Core::Types::String> Name{this, 0x4E0001, U""};
    DocumentProperty<int32_t> ResolutionWidth{this, 0x4E0002, 1920};
    DocumentProperty<int32_t> ResolutionHeight{this, 0x4E0003, 1080};
    DocumentProperty<int32_t> XOffset{this, 0x4E0004};
    DocumentProperty<int32_t> YOffset{this, 0x4E0005};
    DocumentProperty<int32_t> Width{this, 0x4E0006, 1920};
    DocumentProperty<int32_t> Height{this, 0x4E0007, 1080};

private:
    void VisitFields(FieldVisitor&& fields);
};

}  // namespace Model::Base
