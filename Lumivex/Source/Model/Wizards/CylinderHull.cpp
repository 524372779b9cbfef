/*
 * Sweeps a cross-section of the wall round the origin and joins each cut to the next with four
 * quads: top, inner face, outer face and bottom. BuildPart closes the start with a cap, carries
 * the last Station through the loop, and closes the end with the Station that is left over. Height
 * and thickness change linearly on the way.
 */
#include "Model/Wizards/CylinderHull.h"

#include <cmath>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

// A cut through the wall.
struct Station {
    Vector3f inner, outer;  // on the floor
    Vector3f up;            // from there to the top
    Vector3f outwards;
    // Its w is the side on which v grows. The outer face is seen from the other side, so GetOuter
    // reverses the direction but keeps w.
    Vector4f onwards;  // the tangent of the inner face
    float innerU = 0, outerU = 0;

    FaceBuilder::Vertex GetInner(bool atTop) const {
        return {atTop ? inner + up : inner, -outwards, onwards, {innerU, atTop ? up.y : 0}};
    }
    FaceBuilder::Vertex GetOuter(bool atTop) const {
        return {atTop ? outer + up : outer,
                outwards,
                Vector4f::From(-onwards.GetXyz(), onwards.w),
                {outerU, atTop ? up.y : 0}};
    }
};

// The fraction runs from 0 at the start to 1 at the end. With the defaults, 0.5 lies at 45
// degrees, with the inner face at radius 1.75 and the outer one at 2.25.
Station GetStation(const CylinderHull& hull, double fraction) {
    const double angle = hull.Rotation * radiansPerDegree * fraction;
    const Vector3f outwards{float(std::cos(angle)), 0, float(std::sin(angle))};
    const Vector4f towardsZ{-outwards.z, 0, outwards.x, 1};
    const float half =
        std::lerp(hull.StartThickness.Get(), hull.EndThickness.Get(), float(fraction)) / 2;
    return {.inner = outwards * (hull.CenterRadius - half),
            .outer = outwards * (hull.CenterRadius + half),
            .up = {0, std::lerp(hull.StartHeight.Get(), hull.EndHeight.Get(), float(fraction)), 0},
            .outwards = outwards,
            .onwards = hull.Rotation < 0 ? -towardsZ : towardsZ};
}

// The cap looks at whoever has `from` on the left and `to` on the right. The two ends look in
// opposite directions, so BuildPart swaps inner and outer between them.
void AddCap(FaceBuilder& faces, const Vector3f& from, const Vector3f& to, const Vector3f& up) {
    const float width = (to - from).GetLength(), height = std::abs(up.y);
    faces.AddFlat({from, from + up, to + up, to},
                  {{{0, 0}, {0, height}, {width, height}, {width, 0}}});
}

}  // namespace

void CylinderHull::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitCylinderHull(*this))
        Wizard::Accept(visitor);
}

void CylinderHull::VisitRecord(WizardRecord& record) {
    record.Visit(StartHeight, U"StartHeight");
    record.Visit(EndHeight, U"EndHeight");
    record.Visit(StartThickness, U"StartThickness");
    record.Visit(EndThickness, U"EndThickness");
    record.Visit(Rotation, U"Rotation");
    record.Visit(CenterRadius, U"CenterRadius");
    record.Visit(Sections, U"Sections");
    record.VisitMaterial(Surface);
    record.VisitOldestColor(Surface);
}

void CylinderHull::AddToKey(Base::BodyModelKey& key) const {
    key.Add(StartHeight, EndHeight, StartThickness, EndThickness, Rotation, CenterRadius, Sections);
}

void CylinderHull::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    const uint32_t sections = LimitCount(Sections);
    if (sections == 0)
        return;
    // A negative rotation sweeps the other way and would turn the faces inside out, so the builder
    // reverses them.
    FaceBuilder faces(builder, Rotation < 0);
    Station a = GetStation(*this, 0);
    AddCap(faces, a.outer, a.inner, a.up);
    for (uint32_t section = 1; section <= sections; ++section) {
        // Dividing as double keeps the fraction, and the last section reaches exactly 1.
        Station b = GetStation(*this, double(section) / sections);
        b.innerU = a.innerU + (b.inner - a.inner).GetLength();
        // Falls while innerU rises, because the outer tangent points back towards the start.
        b.outerU = a.outerU - (b.outer - a.outer).GetLength();
        faces.AddFlat({a.outer + a.up, b.outer + b.up, b.inner + b.up, a.inner + a.up},
                      [](Vector3f p) {
                          return Vector2f{-p.x, p.z};
                      });
        faces.AddSmooth({a.GetInner(false), a.GetInner(true), b.GetInner(true), b.GetInner(false)});
        faces.AddSmooth({b.GetOuter(false), b.GetOuter(true), a.GetOuter(true), a.GetOuter(false)});
        faces.AddFlat({a.inner, b.inner, b.outer, a.outer}, [](Vector3f p) {
            return Vector2f{p.x, p.z};
        });
        a = b;
    }
    AddCap(faces, a.inner, a.outer, a.up);
    builder.DetectEdges();
}

}  // namespace Model::Wizards
