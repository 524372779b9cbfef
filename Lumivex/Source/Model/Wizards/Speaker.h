#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A loudspeaker about its origin that faces +z.
class Speaker final : public Wizard {
public:
    explicit Speaker(Base::Project* project)
        : Wizard(project, Base::NodeType::Speaker, Kinds::Speaker) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Cabinet{this, 0x290001, assignable};
    Part Front{this, 0x290002, mappable};
    Property<float> BackWidth{this, 0x290003, 0.34f};
    Property<float> FrontWidth{this, 0x290004, 0.54f};
    Property<float> Height{this, 0x290005, 0.91f};
    Property<float> Depth{this, 0x290006, 0.76f};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
