#include "Model/Wizards/Polygon.h"

#include <cmath>
#include <vector>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

constexpr uint32_t firstVersionWithPolygons = 2021000011;

// Those that are built: of too many, some all the way round. Filling an outline takes time by the
// square of their number.
std::vector<Vector2f> GetCorners(const Polygon::Points& outline) {
    std::vector<Vector2f> corners;
    const uint64_t given = outline.GetCount(), built = LimitCount(outline.GetCount());
    for (uint64_t index = 0; index < built; ++index) {
        const Vector2f& point = outline[uint32_t(index * given / built)];
        if (std::isfinite(point.x) && std::isfinite(point.y))
            corners.push_back(point);
    }
    return corners;
}

bool IsClockwise(const std::vector<Vector2f>& corners) {
    double area = 0;
    for (size_t index = 2; index < corners.size(); ++index)
        area += (corners[index - 1] - corners[0]).Cross(corners[index] - corners[0]);
    return area < 0;
}

void AddSides(const std::vector<Vector2f>& corners, float height, Base::BodyModelBuilder& builder) {
    FaceBuilder faces(builder, IsClockwise(corners));
    const float y = height / 2;
    float u = 0;
    for (size_t index = 0; index < corners.size(); ++index) {
        const Vector2f &a = corners[index], &b = corners[(index + 1) % corners.size()];
        const float nextU = u - (b - a).GetLength();
        constexpr uint8_t uprightAtA = 0b1000;  // top and bottom draw the outline
        faces.AddFlat({{{a.x, -y, a.y}, {b.x, -y, b.y}, {b.x, y, b.y}, {a.x, y, a.y}}},
                      {{{u, 0}, {nextU, 0}, {nextU, height}, {u, height}}}, uprightAtA);
        u = nextU;
    }
}

}  // namespace

void Polygon::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitPolygon(*this))
        Wizard::Accept(visitor);
}

void Polygon::VisitRecord(WizardRecord& record) {
    record.VisitBuffer(Outline.Edit());
    record.Visit(Extrusion);
    record.VisitMaterial(Top);
    record.VisitMaterial(Bottom);
    record.VisitMaterial(Side);
}

void Polygon::AddToKey(Base::BodyModelKey& key) const {
    for (const Vector2f& point : Outline.Get())
        key.Add(point.x, point.y);
    key.Add(Extrusion);
}

void Polygon::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    const std::vector<Vector2f> corners = GetCorners(Outline);
    if (&part == Side.Get())
        AddSides(corners, Extrusion, builder);
    else if (&part == Top.Get())
        FaceBuilder(builder).AddLevel(corners, Extrusion / 2, true);
    else
        FaceBuilder(builder).AddLevel(corners, -Extrusion / 2, false);
}

bool Polygon::HasBody(const WizardPart& part) const {
    return &part == Top.Get() || Extrusion != 0;
}

bool Polygon::CanSerialize(const Base::ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithPolygons;
}

}  // namespace Model::Wizards
