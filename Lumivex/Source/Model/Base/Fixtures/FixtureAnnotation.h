#pragma once

#include <cstdint>
#include <vector>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Model/Base/Drafting/Annotation.h"

namespace Model::Base {

struct AnnotationFields;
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

    // A frame with its text, in the plane of the label.
    struct Shape {
        enum class Forms { Box, Plate, Circle };

        Forms Form;
        Core::Types::Composite::Vector2f Minimum, Maximum;
        std::vector<Core::Types::String> Lines;
    };

    FixtureAnnotation(Fixture& fixture, Kinds kind);

    void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) override;
    void ResetPlotTransformation(TransformationTarget target, bool recordUndo) override;
    Core::Types::Composite::Matrix4f GetLabelOrientation(ViewClass view,
                                                         const Scene* scene) const override;
    Core::Types::Composite::Matrix4f GetSecondaryOrientation(ViewClass view,
                                                             const Scene* scene) const override;
    Core::Types::BoundingBox GetLabelBoundingBox(
        const ExtentQuery& query,
        const Core::Types::Composite::Matrix4f& labelMatrix) const override;

    // What it shows of the fixture's texts in the view and style of the query. Texts that are empty
    // take no room.
    std::vector<Shape> GetShapes(const AnnotationFields& fields, const ExtentQuery& query) const;

    const Kinds LabelKind;

private:
    const Fixture& GetFixture() const;
};

}  // namespace Model::Base
