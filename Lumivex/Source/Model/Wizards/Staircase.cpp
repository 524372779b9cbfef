/*
 * Builds a straight or winding flight of stairs step by step. BuildPart walks from the foot to the
 * top in equal fractions, and GetStation turns each fraction into two floor points and a height; a
 * step is what lies between two neighbouring stations. The corners of a straight flight are listed
 * clockwise as seen from outside, and new faces must keep to that.
 */
#include "Model/Wizards/Staircase.h"

#include <cmath>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

constexpr uint32_t firstVersionWithByteForSides = 220000009;

// Where one step ends and the next begins.
struct Station {
    Vector3f left, right;  // on the floor; the inner and the outer end of a winding stair
    Vector3f up;           // from there to the tread that ends here
    float leftU = 0, rightU = 0;
};

// The fraction runs from 0 at the foot to 1 at the top. Half of the widening goes to either side,
// so the middle line keeps its place: from StartWidth 2 to EndWidth 3 with CenterRadius 0.5, the
// radii go from 0.5 and 2.5 to 0 and 3.
Station GetStation(const Staircase& stairs, float fraction) {
    const float widening = (stairs.EndWidth - stairs.StartWidth) / 2 * fraction;
    const Vector3f up{0, stairs.Height * fraction, 0};
    if (stairs.Rotation == 0) {
        const float x = stairs.StartWidth / 2 + widening, z = stairs.Length * (0.5f - fraction);
        return {{-x, 0, z}, {x, 0, z}, up};
    }
    const double angle = stairs.Rotation * radiansPerDegree * fraction;
    const Vector3f outwards{float(std::cos(angle)), 0, float(std::sin(angle))};
    return {outwards * (stairs.CenterRadius - widening),
            outwards * (stairs.CenterRadius + stairs.StartWidth + widening), up};
}

// A riser, or the end of the stairs.
void AddAcross(FaceBuilder& faces, const Vector3f& from, const Vector3f& to, const Vector3f& low,
               const Vector3f& high) {
    const float u = (to - from).GetLength() / 2;
    faces.AddFlat({from + low, from + high, to + high, to + low},
                  {{{-u, low.y}, {-u, high.y}, {u, high.y}, {u, low.y}}});
}

// All of a step but its tread.
void AddSolid(FaceBuilder& faces, const Station& a, const Station& b) {
    const float y = b.up.y;
    faces.AddFlat({a.right, b.right, b.left, a.left}, [](Vector3f p) {
        return Vector2f{p.x, p.z};
    });
    // The riser starts at the tread before, as what is below that lies inside the stairs.
    AddAcross(faces, a.left, a.right, a.up, b.up);
    faces.AddFlat({b.left, b.left + b.up, a.left + b.up, a.left},
                  {{{b.leftU, 0}, {b.leftU, y}, {a.leftU, y}, {a.leftU, 0}}});
    faces.AddFlat({b.right, a.right, a.right + b.up, b.right + b.up},
                  {{{b.rightU, 0}, {a.rightU, 0}, {a.rightU, y}, {b.rightU, y}}});
}

}  // namespace

void Staircase::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitStaircase(*this))
        Wizard::Accept(visitor);
}

void Staircase::VisitRecord(WizardRecord& record) {
    record.Visit(Height, U"Height");
    record.Visit(StartWidth, U"StartWidth");
    record.Visit(EndWidth, U"EndWidth");
    record.Visit(Length, U"Length");
    record.Visit(Rotation, U"Rotation");
    record.Visit(CenterRadius, U"CenterRadius");
    record.Visit(Sections, U"Sections");
    if (record.Has(firstVersionWithByteForSides)) {
        record.Visit(Sides, U"Sides");
    } else {
        // Older records hold a 32-bit number here. The local starts with the present value for a
        // record that only takes it; one that sets values turns any nonzero number into true.
        uint32_t sides = Sides;
        record.Visit(sides);
        if (record.SetsValues())
            Sides.Edit() = sides != 0;
    }
    record.VisitMaterialOrColor(Surface, U"Color");
}

void Staircase::AddToKey(Base::BodyModelKey& key) const {
    key.Add(Height, StartWidth, EndWidth, Length, Rotation, CenterRadius, Sections, Sides);
}

void Staircase::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    const uint32_t steps = LimitCount(Sections);
    if (steps == 0)
        return;
    // Turning towards +z, the inner end of a step is the right one.
    FaceBuilder faces(builder, Rotation > 0);
    Station a = GetStation(*this, 0);
    for (uint32_t step = 1; step <= steps; ++step) {
        Station b = GetStation(*this, float(step) / steps);
        // Lengths add up along the floor, so that the texture of the sides runs on from step to
        // step.
        b.leftU = a.leftU + (b.left - a.left).GetLength();
        b.rightU = a.rightU + (b.right - a.right).GetLength();
        // The tread has the height of the step's far end: 15 steps over a Height of 3 put the
        // first at 0.2 and the last at 3.
        faces.AddFlat({a.left + b.up, b.left + b.up, b.right + b.up, a.right + b.up},
                      [](Vector3f p) {
                          return Vector2f{p.x, -p.z};
                      });
        if (Sides)
            AddSolid(faces, a, b);
        a = b;
    }
    // After the loop a is the last station. Its ends are swapped as against a riser, so that this
    // face looks the other way, and it reaches down to the floor.
    if (Sides)
        AddAcross(faces, a.right, a.left, {}, a.up);
    builder.DetectEdges();
}

}  // namespace Model::Wizards
