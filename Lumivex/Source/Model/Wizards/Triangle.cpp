/*
 * Builds a triangular slab from the lengths of its sides. BuildPart first makes the lengths fit,
 * then finds the angle at the left end by the law of cosines, centres the outline on the origin
 * and adds top, underside and three sides. The key holds the lengths as given, before they are
 * shortened.
 */
#include "Model/Wizards/Triangle.h"

#include <algorithm>
#include <cmath>

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

void Triangle::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitTriangle(*this))
        Wizard::Accept(visitor);
}

void Triangle::VisitRecord(WizardRecord& record) {
    record.Visit(LeftSide, U"LeftSide");
    record.Visit(RightSide, U"RightSide");
    record.Visit(BottomSide, U"BottomSide");
    record.Visit(Extrusion, U"Extrusion");
    record.VisitMaterial(Surface);
    record.VisitOldestColor(Surface);
}

void Triangle::AddToKey(Base::BodyModelKey& key) const {
    key.Add(LeftSide, RightSide, BottomSide, Extrusion);
}

void Triangle::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    float left = LeftSide, right = RightSide, bottom = BottomSide;
    // Of lengths that are not negative, at most one can exceed the sum of the others. A bottom of
    // 5 over 2 and 2 becomes 4, a flat triangle with the cosine (16 + 4 - 4) / 16 = 1.
    if (bottom > left + right)
        bottom = left + right;
    else if (left > bottom + right)
        left = bottom + right;
    else
        right = std::min(right, bottom + left);
    // The case of 1 avoids a division by zero and puts the apex on the line of the bottom side.
    const float cosine =
        bottom * left == 0 ? 1
                           : (bottom * bottom + left * left - right * right) / (2 * left * bottom);
    // Rounding can push the cosine of a flat triangle just past 1, where acos gives NaN.
    const float angle = std::acos(std::clamp(cosine, -1.0f, 1.0f));
    // Three sides of 2 give 60 degrees, x = 1, z = 0.87 and an apex at x = 0.
    const float x = bottom / 2, z = left * std::sin(angle) / 2;
    const Vector3f leftEnd{-x, 0, z}, rightEnd{x, 0, z}, apex{left * std::cos(angle) - x, 0, -z};
    const Vector3f up{0, Extrusion / 2, 0};

    FaceBuilder faces(builder);
    faces.AddFlatTriangle({leftEnd + up, apex + up, rightEnd + up},
                          {{{-bottom, 0}, {apex.x - x, 2 * z}, {0, 0}}});
    faces.AddFlatTriangle({rightEnd - up, apex - up, leftEnd - up},
                          {{{0, 0}, {x - apex.x, 2 * z}, {bottom, 0}}});
    // The calls go round the outline in one direction, so that the sides all face outwards.
    const auto addSide = [&](const Vector3f& from, const Vector3f& to, float length) {
        faces.AddFlat({from - up, from + up, to + up, to - up},
                      {{{0, 0}, {0, Extrusion}, {length, Extrusion}, {length, 0}}});
    };
    addSide(leftEnd, rightEnd, bottom);
    addSide(apex, leftEnd, left);
    addSide(rightEnd, apex, right);
}

}  // namespace Model::Wizards
