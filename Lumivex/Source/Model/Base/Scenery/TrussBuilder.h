#pragma once

#include <array>

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Scenery/TrussShape.h"

namespace Model::Base {

// The members that all trusses are made of, at the diameters of one shape.
class TrussBuilder {
public:
    using Vector3f = Core::Types::Composite::Vector3f;
    using Tube = BodyModelBuilder::Cylinder;

    // From the centre line to either top chord of a double top, in diameters of a tube.
    static constexpr float doubleTopOffset = 0.7f;

    TrussBuilder(const TrussShape& shape, BodyModelBuilder& mesh) : Shape(shape), Mesh(mesh) {}

    // The tube says where it is and how it ends.
    void AddChord(Tube tube);
    // Its ends are hidden in the chords.
    void AddBrace(const Vector3f& from, const Vector3f& to);

    // From the end of a piece to the middle of a brace that closes it.
    float GetFrameInset() const { return Shape.BraceDiameter / 2 + Shape.TubeDiameter; }
    float GetEndInset() const;  // the same for the Endings of the shape
    // Closes four chords. Their ends come in such an order that the inside lies along
    // outwards x (next corner - corner).
    void AddEndPieces(std::array<Vector3f, 4> corners, const Vector3f& outwards);

    const TrussShape& Shape;
    BodyModelBuilder& Mesh;

private:
    void AddBarAndPlates(int face, const Vector3f& from, const Vector3f& to,
                         const Vector3f& outwards);
};

// In TrussSection.cpp, TrussJunction.cpp and TrussAngledCorner.cpp.
void BuildTrussSection(TrussBuilder& truss);
void BuildTrussJunction(TrussBuilder& truss);  // nothing for an unknown type
void BuildAngledTrussCorner(TrussBuilder& truss);

}  // namespace Model::Base
