#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A room without a ceiling, seen from within. The origin is the middle of its floor.
class BlackBox final : public Wizard {
public:
    explicit BlackBox(Base::Project* project)
        : Wizard(project, Base::NodeType::BlackBox, Kinds::BlackBox) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Floor{this, 0x210001, mappable};
    Part Walls{this, 0x210002, assignable};
    Property<float> Width{this, 0x210003, 15.0f};
    Property<float> Height{this, 0x210004, 7.0f};
    Property<float> Depth{this, 0x210005, 15.0f};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
