#pragma once

#include <cstdint>

#include "Model/Base/Drafting/Annotation.h"

namespace Model::Base {

class Truss;

// "12, Downstage, S P100, 2m @5.83m", as far as the truss has these and shows them.
class TrussAnnotation final : public Annotation {
public:
    static constexpr uint32_t textChanged = 0x59F001;

    explicit TrussAnnotation(Base::Truss& truss);

    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;
    // It also moves the label from the origin of an arc onto the arc.
    Core::Types::Composite::Matrix4f GetLabelOrientation(ViewClass view,
                                                         const Scene* scene) const override;
    std::vector<LabelShape> GetShapes(const ExtentQuery& query) const override;

    Core::Types::String GetLabelText() const;

    Base::Truss& Truss;

private:
    bool IsShown(PropertyChange change) const;  // whether that property of the truss is in the text
};

}  // namespace Model::Base
