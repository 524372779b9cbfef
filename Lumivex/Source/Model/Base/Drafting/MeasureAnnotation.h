#pragma once

#include <cstdint>
#include <optional>

#include "Model/Base/Drafting/Annotation.h"

namespace Model::Base {

class Measure;

// States a length or an angle, or names an end of a cable.
class MeasureAnnotation final : public Annotation {
public:
    static constexpr uint32_t textChanged = 0x5AF001;

    enum class Placements : int32_t { Segment, Start, End };

    explicit MeasureAnnotation(Base::Measure& measure, Placements placement = Placements::Segment);

    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;
    // It also moves the label to its segment or its end.
    Core::Types::Composite::Matrix4f GetLabelOrientation(ViewClass view,
                                                         const Scene* scene) const override;
    std::vector<LabelShape> GetShapes(const ExtentQuery& query) const override;

    Core::Types::String GetText() const;  // empty for a label that has no segment

    Base::Measure& Measure;
    const Placements Placement;

private:
    std::optional<uint32_t> FindSegment() const;  // the handle at which it begins
    Core::Types::String GetCableText() const;
    // The middle of the upper edge of a text that is so many metres wide, in the label.
    Core::Types::Composite::Vector2f GetTextOffset(float width,
                                                   const Plots::PlotStyle* style) const;
};

}  // namespace Model::Base
