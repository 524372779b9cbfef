/*
 * Translates the properties into the builder's cylinder and connects the wizard to visitors,
 * records and model keys.
 */
#include "Model/Wizards/Cylinder.h"

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

void Cylinder::Accept(Base::ProjectVisitor& visitor) {
    // A visitor that returns false is passed on to the general handling of wizards.
    if (!visitor.VisitCylinder(*this))
        Wizard::Accept(visitor);
}

void Cylinder::VisitRecord(WizardRecord& record) {
    record.Visit(StartDiameter, U"StartDiameter");
    record.Visit(EndDiameter, U"EndDiameter");
    record.Visit(Length, U"Length");
    record.Visit(Sections, U"Sections");
    record.Visit(Ovality, U"Ovality");
    record.Visit(CutAway, U"CutAway");
    record.VisitMaterial(Surface);
    record.VisitOldestColor(Surface);
}

void Cylinder::AddToKey(Base::BodyModelKey& key) const {
    // All six values that BuildPart reads; another that shapes the column has to be added here
    // too.
    key.Add(StartDiameter, EndDiameter, Length, Sections, Ovality, CutAway);
}

void Cylinder::BuildPart(const WizardPart&, Base::BodyModelBuilder& builder) const {
    // The axis is centred on the origin, so a length of 2 runs from y = -1 to 1. LimitCount turns
    // a negative number of sections into 0 and caps a huge one at 10,000.
    builder.AddCylinder({.from = {0, -Length / 2, 0},
                         .to = {0, Length / 2, 0},
                         .fromDiameter = StartDiameter,
                         .toDiameter = EndDiameter,
                         .openFraction = CutAway,
                         .flattening = Ovality,
                         .segments = LimitCount(Sections),
                         .closeOpenSides = true});
    builder.DetectEdges();
}

}  // namespace Model::Wizards
