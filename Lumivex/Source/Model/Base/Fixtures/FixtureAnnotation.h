#pragma once

#include <cstdint>
#include <vector>

#include "Model/Base/Drafting/Annotation.h"

namespace Model::Base {

class Fixture;

// One of the labels of a fixture in plots.
class FixtureAnnotation final : public Annotation {
public:
    static constexpr uint32_t textChanged = 0x5FF001;

    enum class Kinds : uint8_t {
        Front,   // focus, filters and gobos, line by line
        Centre,  // the unit
        Tail,    // circuit, patch and channel, stacked; it does not turn with the symbol
    };

    FixtureAnnotation(Fixture& fixture, Kinds kind);

    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;
    void ResetPlotTransformation(TransformationTarget target, bool recordUndo) override;
    Core::Types::Composite::Matrix4f GetLabelOrientation(ViewClass view,
                                                         const Scene* scene) const override;
    Core::Types::Composite::Matrix4f GetSecondaryOrientation(ViewClass view,
                                                             const Scene* scene) const override;
    std::vector<LabelShape> GetShapes(const ExtentQuery& query) const override;

    const Kinds LabelKind;

private:
    const Fixture& GetFixture() const;
};

}  // namespace Model::Base
