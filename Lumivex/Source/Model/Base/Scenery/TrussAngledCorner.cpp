// Two legs that meet in a mitre. The first runs along +x; the second is the first, turned.

#include <cmath>
#include <span>

#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Scenery/TrussBuilder.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

struct Chord {
    float y, z;    // in half heights and half widths
    int mirrored;  // the chord at the opposite z
};
// From a chord in the end frame of a leg to one in the mitre.
struct Diagonal {
    int leg, from, to;
};

constexpr Chord squareChords[] = {{1, -1, 1}, {1, 1, 0}, {-1, 1, 3}, {-1, -1, 2}};
// Each diagonal of leg 0 has a partner on leg 1 that starts from the mirrored chord and ends at
// the same place: {0, 3, 0} goes with {1, 2, 0}, as chords 3 and 2 mirror each other. The last
// number counts in the order of the first leg for both.
constexpr Diagonal squareDiagonals[] = {{0, 3, 0}, {1, 2, 0}, {0, 0, 1},
                                        {0, 3, 2}, {1, 1, 1}, {1, 2, 2}};
constexpr Chord triangleChords[] = {{1, -1, 1}, {1, 1, 0}, {-1, 0, 2}};
constexpr Diagonal triangleDiagonals[] = {{0, 2, 0}, {1, 2, 0}, {0, 0, 1},
                                          {1, 1, 1}, {0, 2, 1}, {1, 2, 1}};

}  // namespace

void BuildAngledTrussCorner(TrussBuilder& truss) {
    const TrussShape& shape = truss.Shape;
    const bool isSquare = shape.Type == TrussType::SquareAngled;
    const auto chords = isSquare ? std::span<const Chord>(squareChords) : triangleChords;
    const int count = int(chords.size());
    const float mitreAngle = (180 - shape.GetBuiltAngle()) / 2;
    const float slope = std::tan(mitreAngle * radiansPerDegree);
    // SectionLength is measured along the outer side. At 90 degrees the mitre angle is 45 and the
    // slope 1, so a width of 0.34 and a length of 0.5 give a reach of 0.33: the outer side starts
    // at -0.17 and is 0.5 long.
    const float reach = shape.SectionLength - slope * shape.SectionWidth / 2;
    Matrix4f turns[2];
    turns[1].SetRotationY(-shape.GetBuiltAngle() * radiansPerDegree);

    const auto onLeg = [&](int leg, int chord, float x) {
        return turns[leg].TransformPoint(
            {x, chords[chord].y * shape.GetHalfHeight(), chords[chord].z * shape.GetHalfWidth()});
    };
    const auto atEnd = [&](int leg, int chord) { return onLeg(leg, chord, reach); };
    const auto inFrame = [&](int leg, int chord) {
        return onLeg(leg, chord, reach - truss.GetFrameInset());
    };
    // A chord at offset z meets the mitre where x is slope times z. The points are worked out on
    // the first leg and serve both.
    const auto inMitre = [&](int chord) {
        return onLeg(0, chord, slope * chords[chord].z * shape.GetHalfWidth());
    };

    for (const int leg : {0, 1}) {
        truss.Mesh.AddSnapLine(turns[leg].GetRow(0) * reach, turns[leg].GetRow(0));
        for (int chord = 0; chord < count; ++chord) {
            // The turn has exchanged the inner and the outer side.
            const Vector3f to = inMitre(leg == 0 ? chord : chords[chord].mirrored);
            truss.Mesh.AddSnapEdge(atEnd(leg, chord), to);
            // The cut ends of the two legs meet in the mitre, so they go without cap and rim edge;
            // the outer ends keep theirs.
            truss.AddChord({.from = atEnd(leg, chord),
                            .to = to,
                            .noToCap = true,
                            .noToRimEdge = true,
                            .toCutAngle = leg == 0 ? -mitreAngle : mitreAngle});
        }
    }
    for (int chord = 0; chord < count; ++chord)
        truss.AddBrace(inMitre(chord), inMitre((chord + 1) % count));
    // The conditional yields an array only while both tables have the same number of entries. The
    // chord tables differ in size and therefore go through a span.
    for (const auto& [leg, from, to] : isSquare ? squareDiagonals : triangleDiagonals)
        truss.AddBrace(inFrame(leg, from), inMitre(to));

    if (isSquare) {
        for (const int leg : {0, 1})
            truss.AddEndPieces({atEnd(leg, 0), atEnd(leg, 1), atEnd(leg, 2), atEnd(leg, 3)},
                               turns[leg].GetRow(0));
        return;
    }
    // Three chords do not fill the four corners that AddEndPieces takes, so each triangular end
    // gets a plain ring of braces.
    for (int chord = 0; chord < count; ++chord) {
        for (const int leg : {0, 1})
            truss.AddBrace(inFrame(leg, chord), inFrame(leg, (chord + 1) % count));
    }
}

}  // namespace Model::Base
