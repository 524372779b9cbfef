/*
 * Builds the room as one part for the floor and one for the four walls, all of which look inwards.
 * BuildPart is called with one of the two parts and tells them apart by address.
 */
#include "Model/Wizards/BlackBox.h"

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

void BlackBox::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitBlackBox(*this))
        Wizard::Accept(visitor);
}

void BlackBox::VisitRecord(WizardRecord& record) {
    record.Visit(Width, U"Width");
    record.Visit(Height, U"Height");
    record.Visit(Depth, U"Depth");
    record.VisitMaterialOrColor(Floor, U"FloorColor");
    record.VisitMaterialOrColor(Walls, U"WallColor");
}

void BlackBox::AddToKey(Base::BodyModelKey& key) const {
    key.Add(Width, Height, Depth);
}

void BlackBox::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    FaceBuilder faces(builder);
    const float x = Width / 2, y = Height, z = Depth / 2;
    // Whatever part is not the floor gets the walls. The floor's texture has its origin in the
    // middle of the room, as the body has.
    if (&part == Floor.Get()) {
        faces.AddFlat({{{x, 0, -z}, {x, 0, z}, {-x, 0, z}, {-x, 0, -z}}}, [](Vector3f p) {
            return Vector2f{p.x, -p.z};
        });
        return;
    }
    // From the left to the right of whoever looks at it.
    const auto addWall = [&](Vector2f left, Vector2f right, float length) {
        // The points are (x, z), so their y is a depth. The texture is centred along the wall and
        // starts at the floor: with the defaults u runs from -7.5 to 7.5 and v from 0 to 7.
        const float u = length / 2;
        faces.AddFlat({{{right.x, 0, right.y},
                        {left.x, 0, left.y},
                        {left.x, y, left.y},
                        {right.x, y, right.y}}},
                      {{{u, 0}, {-u, 0}, {-u, y}, {u, y}}});
    };
    addWall({x, z}, {-x, z}, Width);
    addWall({-x, -z}, {x, -z}, Width);
    addWall({-x, z}, {-x, -z}, Depth);
    addWall({x, -z}, {x, z}, Depth);
    builder.DetectEdges();
}

}  // namespace Model::Wizards
