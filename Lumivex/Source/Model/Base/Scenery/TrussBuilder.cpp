/*
 * Turns the chords, braces and end pieces of a truss into cylinders and boxes in Mesh, with their
 * thickness taken from Shape. AddEndPieces pulls the corners in by GetEndInset, then closes the
 * end with a cross or goes around the four faces and gives each a tube, a brace or a bar with
 * plates. The corners have to come in order around the section, as each face joins one corner to
 * the next.
 */
#include "Model/Base/Scenery/TrussBuilder.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t chordSegments = 12, braceSegments = 8;
constexpr float plateThickness = 0.003f;
constexpr float plateShare = 0.15f;  // of the size of the section

// Relies on the order of TrussEndings: whatever lies from FlatBars to AllPlates gets bars.
bool HasBars(TrussEndings endings) {
    return endings >= TrussEndings::FlatBars && endings <= TrussEndings::AllPlates;
}

}  // namespace

// Diameters and segments in the argument are overwritten; ends, caps and cut angle stay the
// caller's.
void TrussBuilder::AddChord(Tube tube) {
    tube.fromDiameter = tube.toDiameter = Shape.TubeDiameter;
    tube.segments = chordSegments;
    Mesh.AddCylinder(tube);
}

void TrussBuilder::AddBrace(const Vector3f& from, const Vector3f& to) {
    Mesh.AddCylinder({.from = from,
                      .to = to,
                      .fromDiameter = Shape.BraceDiameter,
                      .toDiameter = Shape.BraceDiameter,
                      .noFromCap = true,
                      .noToCap = true,
                      .noFromRimEdge = true,
                      .noToRimEdge = true,
                      .segments = braceSegments});
}

float TrussBuilder::GetEndInset() const {
    if (Shape.Endings == TrussEndings::TubeRing)
        return Shape.TubeDiameter;
    // A bar is as deep as a brace is thick, so half of that brings its outer face level with the
    // end.
    return HasBars(Shape.Endings) ? Shape.BraceDiameter / 2 : GetFrameInset();
}

void TrussBuilder::AddEndPieces(std::array<Vector3f, 4> corners, const Vector3f& outwards) {
    for (Vector3f& corner : corners)
        corner -= outwards * GetEndInset();
    if (Shape.Endings == TrussEndings::Cross) {
        AddBrace(corners[0], corners[2]);
        AddBrace(corners[3], corners[1]);
        return;
    }
    for (int face = 0; face < 4; ++face) {
        const Vector3f &from = corners[face], &to = corners[(face + 1) % 4];
        if (Shape.Endings == TrussEndings::TubeRing)
            AddChord({.from = from, .to = to});
        else if (HasBars(Shape.Endings))
            AddBarAndPlates(face, from, to, outwards);
        else
            AddBrace(from, to);
    }
}

void TrussBuilder::AddBarAndPlates(int face, const Vector3f& from, const Vector3f& to,
                                   const Vector3f& outwards) {
    const float length = (to - from).GetLength();
    // Away from the inside, along the face, outwards: the metal has its streaks along the second.
    Matrix4f frame;
    // The order of the corners gives this axis its sign. Plates extend to its negative side, so
    // corners in the opposite order would put them outside the section.
    frame.SetRow(0, (to - from).Cross(outwards).Normalized());
    frame.SetRow(1, (to - from).Normalized());
    frame.SetRow(2, outwards);
    frame.SetTranslation(from);
    if (frame.Determinant() == 0)
        return;
    const auto addBox = [&](const Vector3f& size, const Vector3f& centre) {
        Mesh.SetTransform(Matrix4f::FromTranslation(centre) * frame);
        Mesh.AddBox(size);
        // Without the reset, whatever is added to the mesh later would be placed in this frame.
        Mesh.SetTransform({});
    };
    const float tube = Shape.TubeDiameter, brace = Shape.BraceDiameter;
    // It begins at the corner and is flush with the end of the piece.
    const auto addPlate = [&](float along, float across) {
        // With a brace of 0.02 the plate is centred at 0.0085 and its outer face lies at 0.01, the
        // same as that of the bar.
        addBox({across, along, plateThickness},
               {-across / 2, along / 2, (brace - plateThickness) / 2});
    };

    const TrussEndings endings = Shape.Endings;
    if (endings == TrussEndings::FlatBars) {
        addBox({0.8f * tube, length, brace}, {0, length / 2, 0});
        return;
    }
    addBox({tube / 2, length, brace}, {brace / 2, length / 2, 0});
    const bool isSide = face % 2 == 1;
    if (endings == TrussEndings::CornerPlates) {
        // Each face adds a plate at its first corner only, so the four faces together make one for
        // each corner. A section of 0.34 by 0.34 gives plates of 0.051.
        const float side = plateShare * std::min(Shape.SectionWidth, Shape.SectionHeight);
        addPlate(side, side);
    } else if (endings == TrussEndings::SidePlates) {
        if (isSide)
            addPlate(length, plateShare * Shape.SectionWidth);
    } else if (endings == TrussEndings::AllPlates || !isSide) {
        addPlate(length, plateShare * Shape.SectionHeight);
    }
}

}  // namespace Model::Base
