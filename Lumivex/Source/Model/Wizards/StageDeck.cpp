/*
 * Describes a rostrum to the machinery of Wizard: which values a record holds, which of them shape
 * the bodies, and how the two parts are built. Wizard::BuildBodyModel takes the key from AddToKey
 * and calls BuildPart only for a part whose key has changed. Whatever BuildPart reads must
 * therefore go into AddToKey, or a change of it leaves the old mesh standing.
 */
#include "Model/Wizards/StageDeck.h"

#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Wizards/FaceBuilder.h"
#include "Model/Wizards/WizardRecord.h"

namespace Model::Wizards {

namespace {

constexpr float plateThickness = 0.01f;
constexpr float legInset = 0.04f, legDiameter = 0.06f;
constexpr uint32_t legSegments = 10;

}  // namespace

void StageDeck::Accept(Base::ProjectVisitor& visitor) {
    if (!visitor.VisitStageDeck(*this))
        Wizard::Accept(visitor);
}

void StageDeck::VisitRecord(WizardRecord& record) {
    record.Visit(DeckShape, U"DeckShape");
    record.Visit(DeckWidth, U"DeckWidth");
    record.Visit(DeckDepth, U"DeckDepth");
    record.Visit(DeckThickness, U"DeckThickness");
    record.VisitMaterial(Deck, U"DeckMaterial");
    record.VisitMaterialOrColor(Support, U"SupportColor");
    record.Visit(TotalHeight, U"TotalHeight");
    record.VisitOldestColor(Deck, U"DeckColor", {127, 127, 127});
    if (record.Has(Base::firstVersionWithWizardWeights))
        record.Visit(Weight);
}

// Weight and the materials stay out, so that decks which differ only in them share their meshes.
void StageDeck::AddToKey(Base::BodyModelKey& key) const {
    key.Add(DeckShape, DeckWidth, DeckDepth, DeckThickness, TotalHeight);
}

void StageDeck::BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const {
    if (DeckShape != DeckShapes::Rectangular)
        return;
    if (&part == Deck.Get()) {
        builder.AddBoxAt({0, TotalHeight - plateThickness / 2, 0},
                         {DeckWidth, plateThickness, DeckDepth});
    } else {
        // With the defaults the plate ends at 0.99 and this box is 0.09 thick, so its underside is
        // at 0.9, DeckThickness below the top.
        const float top = TotalHeight - plateThickness, thickness = DeckThickness - plateThickness;
        builder.AddBoxAt({0, top - thickness / 2, 0}, {DeckWidth, thickness, DeckDepth});
        const float x = DeckWidth / 2 - legInset, z = DeckDepth / 2 - legInset;
        // The legs run up through the box to the plate, which hides their upper ends, so these
        // need no cap. An inset of 0.04 and a radius of 0.03 leave 0.01 to the edge.
        for (const Vector3f& foot : {Vector3f{-x, 0, z}, {-x, 0, -z}, {x, 0, -z}, {x, 0, z}})
            builder.AddCylinder({.from = {foot.x, top, foot.z},
                                 .to = foot,
                                 .fromDiameter = legDiameter,
                                 .toDiameter = legDiameter,
                                 .noFromCap = true,
                                 .segments = legSegments});
    }
    builder.DetectEdges();
}

}  // namespace Model::Wizards
