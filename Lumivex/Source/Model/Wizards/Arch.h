#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// The left half of an arch: a pillar that stands on y = 0, and the wall above the curve that rises
// from it to the crown at x = 0.
class Arch final : public Wizard {
public:
    explicit Arch(Base::Project* project) : Wizard(project, Base::NodeType::Arch, Kinds::Arch) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Surface{this, 0x200001, mappable, WizardPart::mainId};
    Property<float> OpeningWidth{this, 0x200002, 3.0f};
    Property<float> ExtraWidth{this, 0x200003, 0.5f};  // of the pillar
    Property<float> OpeningHeight{this, 0x200004, 5.0f};
    Property<float> ExtraHeight{this, 0x200005, 0.5f};  // of the band above the crown
    Property<float> ArchAngle{this, 0x200006, 90.0f};   // of the ellipse that the curve is cut from
    Property<float> Depth{this, 0x200007, 1.0f};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
