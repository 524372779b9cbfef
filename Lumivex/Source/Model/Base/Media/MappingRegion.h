#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// The pixels of a video output that a screen shows, counted from its top left corner.
class MappingRegion final : public RecordedItem<MappingRegion> {
public:
    struct Rectangle {
        float left, top, right, bottom;
        bool operator==(const Rectangle&) const = default;
    };

    explicit MappingRegion(Project* project);

    // From 0 to 1 across the output. None for a region that is empty or reaches beyond it.
    std::optional<Rectangle> GetNormalizedRectangle() const;

    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Core::Types::String> Name{this, 0x4E0001, U""};
    DocumentProperty<int32_t> ResolutionWidth{this, 0x4E0002, 1920};
    DocumentProperty<int32_t> ResolutionHeight{this, 0x4E0003, 1080};
    DocumentProperty<int32_t> XOffset{this, 0x4E0004};
    DocumentProperty<int32_t> YOffset{this, 0x4E0005};
    DocumentProperty<int32_t> Width{this, 0x4E0006, 1920};
    DocumentProperty<int32_t> Height{this, 0x4E0007, 1080};
};

}  // namespace Model::Base
