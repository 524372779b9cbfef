/*
 * Builds the half arch out of quads and connects the wizard to visitors, records and model keys.
 * BuildPart passes one FaceBuilder first through the flat faces of the band and the pillar, then
 * through the curve, and detects edges once all faces are in. Both helpers derive the same outer
 * edge and half depth from the properties, so that their faces can meet; a change to the layout in
 * one has to be made in the other.
 */
#include "Model/Wizards/Arch.h"

#include <cmath>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

constexpr double degreesPerSegment = 9;

// What closes the shape above the crown and beside the curve.
void AddBandAndPillar(const Arch& arch, FaceBuilder& faces) {
    // With the default sizes inner is -3, outer -3.5, crown 5 and top 5.5, and z runs from -0.5 to
    // 0.5.
    const float inner = -arch.OpeningWidth, outer = inner - arch.ExtraWidth;
    const float crown = arch.OpeningHeight, top = crown + arch.ExtraHeight, z = arch.Depth / 2;
    const auto fromAbove = [&](Vector3f p) { return Vector2f{p.x - outer, z - p.z}; };
    faces.AddFlat({{{outer, top, z}, {outer, top, -z}, {0, top, -z}, {0, top, z}}}, fromAbove);
    faces.AddFlat({{{outer, top, -z}, {outer, top, z}, {outer, 0, z}, {outer, 0, -z}}},
                  [&](Vector3f p) {
                      return Vector2f{p.z + z, p.y};
                  });
    faces.AddFlat({{{outer, 0, -z}, {outer, 0, z}, {inner, 0, z}, {inner, 0, -z}}}, fromAbove);
    // The end at x = 0, from the crown to the top; it looks towards +x.
    faces.AddFlat({{{0, crown, -z}, {0, crown, z}, {0, top, z}, {0, top, -z}}}, [&](Vector3f p) {
        return Vector2f{z - p.z, p.y - crown};
    });
    // Front and back of the band start at the crown. The wall below that height is left to
    // AddCurve, which has to follow the curve.
    faces.AddFlat({{{outer, crown, z}, {outer, top, z}, {0, top, z}, {0, crown, z}}},
                  [&](Vector3f p) {
                      return Vector2f{p.x - outer, p.y};
                  });
    faces.AddFlat({{{outer, top, -z}, {outer, crown, -z}, {0, crown, -z}, {0, top, -z}}},
                  [](Vector3f p) {
                      return Vector2f{-p.x, p.y};
                  });
}

// The underside, and the wall in front of it and behind it.
void AddCurve(const Arch& arch, FaceBuilder& faces) {
    struct Rib {
        float x, y;
        Vector3f normal;
        float distance = 0;  // along the curve
    };
    // LimitCount cuts off the fraction, so the half rounds to the nearest count: 90 degrees give
    // 10.5 and thus 10 segments. Below 4.5 degrees there is no segment, and only band and pillar
    // are built.
    const uint32_t segments = LimitCount(arch.ArchAngle / degreesPerSegment + 0.5);
    const double sweep = arch.ArchAngle * radiansPerDegree;
    // At 180 degrees the sine is almost 0, and dividing by it would throw the ribs far away; the
    // size itself then serves as the radius.
    const auto divide = [](double size, double by) {
        return std::abs(by) < 1e-6 ? size : size / by;
    };
    // Solved from where the curve has to end: for 60 degrees and the default opening the radii are
    // 3 / 0.5 = 6 and 5 / 0.866 = 5.77, so the last rib lies at x = 6 * 0.5 - 3 = 0 and y = 5.77 *
    // 0.866 = 5.
    const double radiusX = divide(arch.OpeningWidth, 1 - std::cos(sweep));
    const double radiusY = divide(arch.OpeningHeight, std::sin(sweep));
    const auto getRib = [&](double angle) {
        const double cosine = std::cos(angle), sine = std::sin(angle);
        return Rib{float(radiusX * (1 - cosine) - arch.OpeningWidth),
                   float(radiusY * sine),
                   {float(cosine), float(-sine), 0}};
    };
    const float outer = -arch.OpeningWidth - arch.ExtraWidth, z = arch.Depth / 2;
    const auto under = [&](const Rib& rib, float atZ) {
        return FaceBuilder::Vertex{
            {rib.x, rib.y, atZ}, rib.normal, {0, 0, -1, 1}, {z - atZ, rib.distance}};
    };
    Rib a = getRib(0);
    for (uint32_t segment = 1; segment <= segments; ++segment) {
        Rib b = getRib(sweep * segment / segments);
        // The sum of the chords, so that the texture runs on from segment to segment without a
        // jump.
        b.distance = a.distance + std::hypot(b.x - a.x, b.y - a.y);
        faces.AddSmooth({under(b, z), under(b, -z), under(a, -z), under(a, z)});
        faces.AddFlat({{{b.x, b.y, -z}, {outer, b.y, -z}, {outer, a.y, -z}, {a.x, a.y, -z}}},
                      [&](Vector3f p) {
                          return Vector2f{outer - p.x, p.y};
                      });
        faces.AddFlat({{{a.x, a.y, z}, {outer, a.y, z}, {outer, b.y, z}, {b.x, b.y, z}}},
                      [&](Vector3f p) {
                          return Vector2f{p.x - outer, p.y};
                      });
        a = b;
    }
}

}  // namespace

void Arch::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitArch(*this))
        Wizard::Accept(visitor);
}

void Arch::VisitRecord(WizardRecord& record) {
    record.Visit(OpeningWidth, U"OpeningWidth");
    record.Visit(ExtraWidth, U"ExtraWidth");
    record.Visit(OpeningHeight, U"OpeningHeight");
    record.Visit(ExtraHeight, U"ExtraHeight");
    record.Visit(ArchAngle, U"ArchAngle");
    record.Visit(Depth, U"Depth");
    record.VisitMaterial(Surface);
    record.VisitOldestColor(Surface);
}

// Takes the six measurements that BuildPart reads. One that shaped the arch but was missing here
// would give different arches the same key.
void Arch::AddToKey(Base::BodyModelKey& key) const {
    key.Add(OpeningWidth, ExtraWidth, OpeningHeight, ExtraHeight, ArchAngle, Depth);
}

void Arch::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    FaceBuilder faces(builder);
    AddBandAndPillar(*this, faces);
    AddCurve(*this, faces);
    builder.DetectEdges();
}

}  // namespace Model::Wizards
