#pragma once

#include <cstdint>

#include "Model/Base/Drafting/Annotation.h"

namespace Model::Base {

class Symbol;

// Under a symbol, and always level: its coordinates, then its unit number and annotation. Either
// line may be missing.
class SymbolAnnotation final : public Annotation {
public:
    static constexpr uint32_t textChanged = 0x5CF001;
    static constexpr uint32_t coordinateTextChanged = 0x5CF002;

    explicit SymbolAnnotation(Base::Symbol& symbol);

    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;
    Core::Types::Composite::Vector3f GetAnchorOffset(const Plots::PlotStyle* style) const override;
    Core::Types::Composite::Matrix4f GetLabelOrientation(ViewClass view,
                                                         const Scene* scene) const override;
    std::vector<LabelShape> GetShapes(const ExtentQuery& query) const override;

    Core::Types::String GetLabelText() const;  // the second line

    Base::Symbol& Symbol;
};

}  // namespace Model::Base
