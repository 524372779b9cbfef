/*
 * Declares a box with three sizes and a single mappable part.
 */
#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A box about its origin.
class Box final : public Wizard {
public:
    explicit Box(Base::Project* project) : Wizard(project, Base::NodeType::Box, Kinds::Box) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    // As the only part it takes the whole body, which is why BuildPart ignores its part argument.
    Part Surface{this, 0x220001, mappable, WizardPart::mainId};
    // Half of each size lies on either side of the origin: 2 reaches from -1 to 1.
    Property<float> Width{this, 0x220002, 2.0f};
    Property<float> Height{this, 0x220003, 2.0f};
    Property<float> Depth{this, 0x220004, 2.0f};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
