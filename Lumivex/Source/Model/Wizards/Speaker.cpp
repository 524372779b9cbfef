#include "Model/Wizards/Speaker.h"

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

void Speaker::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitSpeaker(*this))
        Wizard::Accept(visitor);
}

void Speaker::VisitRecord(WizardRecord& record) {
    record.Visit(FrontWidth, U"FrontWidth");
    record.Visit(BackWidth, U"BackWidth");
    record.Visit(Height, U"Height");
    record.Visit(Depth, U"Depth");
    record.VisitMaterialOrColor(Cabinet, U"CabinetColor");
    record.VisitMaterialOrColor(Front, U"FrontColor");
}

void Speaker::AddToKey(Base::BodyModelKey& key) const {
    key.Add(BackWidth, FrontWidth, Height, Depth);
}

void Speaker::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    const Vector3f frontLeft{-FrontWidth / 2, 0, Depth / 2},
        frontRight{FrontWidth / 2, 0, Depth / 2};
    const Vector3f backLeft{-BackWidth / 2, 0, -Depth / 2}, backRight{BackWidth / 2, 0, -Depth / 2};
    const Vector3f up{0, Height / 2, 0};
    FaceBuilder faces(builder);
    // From the left to the right of whoever looks at it, with the origin of the texture in its
    // middle.
    const auto addUpright = [&](const Vector3f& left, const Vector3f& right) {
        const float u = (right - left).GetLength() / 2, v = up.y;
        faces.AddFlat({left + up, right + up, right - up, left - up},
                      {{{-u, v}, {u, v}, {u, -v}, {-u, -v}}});
    };
    if (&part == Front.Get())
        return addUpright(frontLeft, frontRight);
    faces.AddFlat({backLeft + up, backRight + up, frontRight + up, frontLeft + up}, [](Vector3f p) {
        return Vector2f{p.x, -p.z};
    });
    faces.AddFlat({frontLeft - up, frontRight - up, backRight - up, backLeft - up}, [](Vector3f p) {
        return Vector2f{p.x, p.z};
    });
    addUpright(backRight, backLeft);
    addUpright(backLeft, frontLeft);
    addUpright(frontRight, backRight);
    builder.DetectEdges();
}

}  // namespace Model::Wizards
