#include "Model/Wizards/Proscenium.h"

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

void Proscenium::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitProscenium(*this))
        Wizard::Accept(visitor);
}

void Proscenium::VisitRecord(WizardRecord& record) {
    record.Visit(StageWidth, U"StageWidth");
    record.Visit(StageDepth, U"StageDepth");
    record.Visit(StageHeight, U"StageHeight");
    record.Visit(ThrustWidth, U"ThrustWidth");
    record.Visit(ThrustDepth, U"ThrustDepth");
    record.Visit(ThrustHeight, U"ThrustHeight");
    record.Visit(ApronWidth, U"ApronWidth");
    record.Visit(ApronDepth, U"ApronDepth");
    record.VisitMaterialOrColor(Floor, U"FloorColor");
    record.VisitMaterialOrColor(Walls, U"WallColor");
}

void Proscenium::AddToKey(Base::BodyModelKey& key) const {
    key.Add(StageWidth, StageDepth, StageHeight, ThrustWidth, ThrustDepth, ThrustHeight, ApronWidth,
            ApronDepth);
}

void Proscenium::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    FaceBuilder faces(builder);
    const float outer = StageWidth / 2, inner = ThrustWidth / 2, wall = -ThrustDepth;
    if (&part == Floor.Get()) {
        const float back = wall - StageDepth, apron = ApronWidth / 2;
        const Vector2f outline[] = {{-outer, wall},      {-outer, back},       {outer, back},
                                    {outer, wall},       {inner, wall},        {inner, 0},
                                    {apron, ApronDepth}, {-apron, ApronDepth}, {-inner, 0},
                                    {-inner, wall}};
        return faces.AddLevel(outline, 0, true);
    }
    const float top = StageHeight, lintel = ThrustHeight;
    const auto fromStage = [](Vector3f p) { return Vector2f{-p.x, p.y}; };
    faces.AddFlat(
        {{{-inner, lintel, wall}, {-outer, top, wall}, {-outer, 0, wall}, {-inner, 0, wall}}},
        fromStage);
    faces.AddFlat({{{inner, 0, wall}, {outer, 0, wall}, {outer, top, wall}, {inner, lintel, wall}}},
                  fromStage);
    faces.AddFlat(
        {{{inner, lintel, wall}, {outer, top, wall}, {-outer, top, wall}, {-inner, lintel, wall}}},
        fromStage);
    // The reveals of the opening.
    faces.AddFlat(
        {{{-inner, 0, wall}, {-inner, 0, 0}, {-inner, lintel, 0}, {-inner, lintel, wall}}},
        [](Vector3f p) {
            return Vector2f{-p.z, p.y};
        });
    faces.AddFlat({{{inner, lintel, wall}, {inner, lintel, 0}, {inner, 0, 0}, {inner, 0, wall}}},
                  [](Vector3f p) {
                      return Vector2f{p.z, p.y};
                  });
    faces.AddFlat(
        {{{-inner, lintel, wall}, {-inner, lintel, 0}, {inner, lintel, 0}, {inner, lintel, wall}}},
        [](Vector3f p) {
            return Vector2f{p.x, p.z};
        });
    builder.DetectEdges();
}

}  // namespace Model::Wizards
