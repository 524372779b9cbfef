#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A sheet about its origin that faces +z and hangs in folds.
class Curtain final : public Wizard {
public:
    explicit Curtain(Base::Project* project)
        : Wizard(project, Base::NodeType::Curtain, Kinds::Curtain) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Surface{this, 0x230001, mappable, WizardPart::mainId};
    Property<float> Width{this, 0x230002, 4.0f};
    Property<float> Height{this, 0x230003, 2.5f};
    Property<float> WaveLength{this, 0x230004, 0.3f};  // of one fold, forwards or backwards

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
