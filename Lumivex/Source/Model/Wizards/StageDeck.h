#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A rostrum whose four legs stand on y = 0, round the origin.
class StageDeck final : public Wizard {
public:
    enum class DeckShapes : uint32_t { Rectangular };  // any other has no body

    explicit StageDeck(Base::Project* project)
        : Wizard(project, Base::NodeType::StageDeck, Kinds::StageDeck) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Deck{this, 0x2B0001, mappable};       // the plate that one walks on
    Part Support{this, 0x2B0002, assignable};  // all below it
    Property<DeckShapes> DeckShape{this, 0x2B0003};
    Property<float> DeckWidth{this, 0x2B0004, 2.0f};
    Property<float> DeckDepth{this, 0x2B0005, 1.0f};
    Property<float> DeckThickness{this, 0x2B0006, 0.1f};  // with the plate
    Property<float> TotalHeight{this, 0x2B0007, 1.0f};
    Property<float> Weight{this, 0x2B0008, 30.0f};  // kilograms

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
