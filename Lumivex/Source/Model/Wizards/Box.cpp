/*
 * Hands the three sizes to the builder's own box, so it needs no FaceBuilder, and connects the
 * wizard to visitors, records and model keys.
 */
#include "Model/Wizards/Box.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

void Box::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitBox(*this))
        Wizard::Accept(visitor);
}

void Box::VisitRecord(WizardRecord& record) {
    record.Visit(Width, U"Width");
    record.Visit(Height, U"Height");
    record.Visit(Depth, U"Depth");
    record.VisitMaterial(Surface);
    record.VisitOldestColor(Surface);
}

void Box::AddToKey(Base::BodyModelKey& key) const {
    // The same three sizes that BuildPart uses; boxes that differ in material alone get equal keys
    // here.
    key.Add(Width, Height, Depth);
}

void Box::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    builder.AddBox({Width, Height, Depth});
    builder.DetectEdges();
}

}  // namespace Model::Wizards
