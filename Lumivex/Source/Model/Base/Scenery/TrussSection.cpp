// Straight sections and arcs: chords along a centre line, a frame at each end, and braced faces.

#include <algorithm>
#include <cmath>
#include <vector>

#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Scenery/TrussBraceLayout.h"
#include "Model/Base/Scenery/TrussBuilder.h"

namespace Model::Base {

using Core::Types::Composite::Vector3f;

namespace {

// One piece for each 5 degrees begun.
constexpr float piecesPerDegree = 0.2f;
// Also the step that AddEnd takes into the section to find which way is out. A section long enough
// to get ends therefore has that point within it.
constexpr float minLengthWithEnds = 0.1f;

// From the centre line. In an arc z leads away from the centre of the circle.
struct Offset {
    float y = 0, z = 0;
};

// Chords go by their indices.
struct Profile {
    struct Face {
        int first, second;
        TrussShape::Face bracing;
    };
    // Their order matters for a square: AddEnd passes them on as a ring of corners.
    std::vector<Offset> chords;
    std::vector<Face> faces;
    // Counts from the front of faces, so faces that need no such brace must come last. A square
    // has 0, since AddEndPieces closes it.
    size_t framedFaces = 0;  // the first so many have a brace across each end
};

// Lays the chords out around the centre line. With a width of 0.34 and tubes of 0.05, w is 0.145.
// A plain tube falls to the default, one chord in the centre and no faces.
Profile GetProfile(const TrussShape& shape) {
    const float h = shape.GetHalfHeight(), w = shape.GetHalfWidth();
    const std::vector<Profile::Face> triangle = {
        {0, 1, shape.Sides}, {1, 2, shape.Top}, {2, 0, shape.Sides}};
    switch (shape.Type) {
        case TrussType::Ladder:
            // Takes only the count from the shape, as the pattern of a ladder is fixed. The same
            // goes for the faces of a double top.
            return {{{0, -w}, {0, w}}, {{0, 1, {TrussBracing::Diagonals, shape.Top.Count}}}, 1};
        case TrussType::Triangle:
            return {{{-h, 0}, {h, -w}, {h, w}}, triangle, 3};
        case TrussType::TriangleApexInwards:
            // Inwards is -z here, so the single chord lies at -w and the pair at w. The next case
            // swaps the signs.
            return {{{0, -w}, {-h, w}, {h, w}}, triangle, 3};
        case TrussType::TriangleApexOutwards:
            return {{{0, w}, {-h, -w}, {h, -w}}, triangle, 3};
        case TrussType::DoubleTop: {
            const float top = TrussBuilder::doubleTopOffset * shape.TubeDiameter;
            const TrussShape::Face side{TrussBracing::Diagonals, shape.Sides.Count};
            return {{{h, -top}, {h, top}, {-h, w}, {-h, -w}},
                    {{1, 2, side}, {3, 0, side}, {2, 3, {TrussBracing::Rungs, shape.Bottom.Count}}},
                    2};
        }
        case TrussType::Square:
            return {{{h, -w}, {h, w}, {-h, w}, {-h, -w}},
                    {{0, 1, shape.Top},
                     {1, 2, shape.Sides},
                     {2, 3, shape.Bottom},
                     {3, 0, shape.Sides}}};
        default:
            return {{{0, 0}}, {}};
    }
}

class Section {
public:
    explicit Section(TrussBuilder& truss)
        : truss(truss), shape(truss.Shape), profile(GetProfile(shape)), isArc(shape.IsArc()) {
        // A straight section keeps the initial values below: its full length, no angle and one
        // piece.
        if (!isArc)
            return;
        angle = shape.GetBuiltAngle();
        // A diameter of 6 over a profile 0.34 wide gives a radius of 2.83, and a quarter turn is
        // then about 4.45 long. IsArc has made sure that the radius is above 0.
        radius = (shape.CircleDiameter - shape.GetArcAllowance()) / 2;
        length = radius * angle * radiansPerDegree;
        // An angle of 12 gives 2.4 + 1, cut to 3 pieces of 4 degrees. The 1 keeps the count from
        // being 0.
        pieceCount = int(angle * piecesPerDegree + 1);
    }

    void Build() {
        AddSnapData();
        AddChords();
        if (length > minLengthWithEnds) {
            AddEnd(0, 1);
            AddEnd(length, -1);
        }
        for (const Profile::Face& face : profile.faces)
            AddFaceBracing(face);
    }

private:
    // The piece is the number of a joint: 0 is the start of the arc, on +x, and pieceCount its
    // end.
    Vector3f GetCorner(Offset offset, float piece) const {
        const float turn = piece * angle / pieceCount * radiansPerDegree;
        const float reach = radius + offset.z;
        return {reach * std::cos(turn), offset.y, reach * std::sin(turn)};
    }

    // The distance runs along the centre line. An arc is made of straight pieces, and so is this.
    Vector3f GetPoint(Offset offset, float distance) const {
        if (!isArc)
            return {distance - length / 2, offset.y, offset.z};
        // A length of 0 would otherwise divide by zero.
        const float pieces = length > 0 ? distance / length * pieceCount : 0;
        // The small addition lets a value that rounding left just short of a joint count as that
        // joint: 2.9999 becomes joint 3 with a share of -0.0001. A value of 2.5 lies halfway
        // between joints 2 and 3, on the straight piece rather than on the circle.
        const float whole = std::trunc(pieces + 0.001f), share = pieces - whole;
        return GetCorner(offset, whole) * (1 - share) + GetCorner(offset, whole + 1) * share;
    }
    Vector3f GetChordPoint(int chord, float distance) const {
        return GetPoint(profile.chords[chord], distance);
    }

    void AddSnapData() {
        // The snap lines point out of the section. An arc starts on +x and runs towards +z, so out
        // of its start is -z; at the end of a quarter turn it is -x.
        const float turn = angle * radiansPerDegree;
        truss.Mesh.AddSnapLine(GetPoint({}, 0), isArc ? Vector3f{0, 0, -1} : Vector3f{-1, 0, 0});
        truss.Mesh.AddSnapLine(
            GetPoint({}, length),
            isArc ? Vector3f{-std::sin(turn), 0, std::cos(turn)} : Vector3f{1, 0, 0});
        if (!isArc)
            return;
        // The origin of an arc is far from it. Its label stands here.
        const float middle = pieceCount > 1 ? length * (pieceCount / 2) / pieceCount : length / 2;
        // The integer division above chooses a joint, with 19 pieces the ninth. The mean of the
        // chords then lies within the profile, for a Triangle h / 3 above the centre line.
        Vector3f sum;
        for (const Offset& chord : profile.chords)
            sum += GetPoint(chord, middle);
        truss.Mesh.SetSnapPoint(sum / float(profile.chords.size()));
    }

    void AddChords() {
        // Half the turn from one piece to the next, so that neighbours meet in a common plane:
        // pieces of 4 degrees are cut by 2 at each end. A straight section gets 0.
        const float mitre = angle / pieceCount / 2;
        for (int piece = 0; piece < pieceCount; ++piece) {
            // Inner joints have neither caps nor outlines, so the pieces look like one bent tube.
            const bool hasPrevious = piece > 0, hasNext = piece + 1 < pieceCount;
            for (const Offset& chord : profile.chords) {
                const Vector3f from = isArc ? GetCorner(chord, piece) : GetPoint(chord, 0);
                const Vector3f to = isArc ? GetCorner(chord, piece + 1) : GetPoint(chord, length);
                truss.Mesh.AddSnapEdge(from, to);
                truss.AddChord({.from = from,
                                .to = to,
                                .noFromCap = hasPrevious,
                                .noToCap = hasNext,
                                .noFromRimEdge = hasPrevious,
                                .noToRimEdge = hasNext,
                                .fromCutAngle = -mitre,
                                .toCutAngle = mitre});
            }
        }
    }

    // `inwards` is the sign of the way from that end into the section.
    void AddEnd(float end, float inwards) {
        // Parallel to the end, also in an arc.
        for (size_t index = 0; index < profile.framedFaces; ++index) {
            const Profile::Face& face = profile.faces[index];
            // Only the first point is moved in along its chord; the second follows from the
            // direction across the end. Taking both at the same distance would tilt the brace in
            // an arc, where the chords turn.
            const Vector3f from = GetChordPoint(face.first, end + inwards * truss.GetFrameInset());
            truss.AddBrace(from,
                           from + GetChordPoint(face.second, end) - GetChordPoint(face.first, end));
        }
        if (shape.Type != TrussType::Square)
            return;
        // Along an arc the profile appears mirrored.
        const bool isReversed = (inwards > 0) != isArc;
        std::array<Vector3f, 4> corners;
        // AddEndPieces wants the inside along outwards x (next corner - corner). At the start of a
        // straight section the ring is reversed: from chord 3 to chord 2 is +z, outwards is -x,
        // and their product is +y, up from the bottom chords.
        for (int chord = 0; chord < 4; ++chord)
            corners[isReversed ? 3 - chord : chord] = GetChordPoint(chord, end);
        const Vector3f inside =
            GetChordPoint(isReversed ? 3 : 0, end + inwards * minLengthWithEnds);
        truss.AddEndPieces(corners, (corners[0] - inside).Normalized());
    }

    void AddFaceBracing(const Profile::Face& face) {
        // Reaches to the inner edge of the end frame: with tubes of 0.05 and braces of 0.02 the
        // frame's middle is 0.06 in and its edge 0.07. A section of 2 leaves 1.86 for the layout.
        const float margin = shape.BraceDiameter + shape.TubeDiameter;
        TrussBraceLayout layout(shape, face.bracing, length - 2 * margin);
        int from = face.second, to = face.first;
        for (int32_t index = 0; index < layout.GetCount(); ++index) {
            const TrussBraceLayout::Brace brace = layout.GetNext();
            truss.AddBrace(GetChordPoint(from, margin + brace.from),
                           GetChordPoint(to, margin + brace.to));
            // The next brace starts from the chord where this one ended, which makes the zigzag.
            std::swap(from, to);
        }
    }

    TrussBuilder& truss;
    const TrussShape& shape;
    const Profile profile;
    const bool isArc;
    // For an arc, the constructor replaces this with the length along the circle.
    float length = shape.SectionLength;  // of the centre line
    float angle = 0, radius = 0;
    int pieceCount = 1;
};

}  // namespace

void BuildTrussSection(TrussBuilder& truss) {
    Section(truss).Build();
}

}  // namespace Model::Base
