#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// An upright column or cone about its origin.
class Cylinder final : public Wizard {
public:
    explicit Cylinder(Base::Project* project)
        : Wizard(project, Base::NodeType::Cylinder, Kinds::Cylinder) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Surface{this, 0x240001, mappable, WizardPart::mainId};
    Property<float> StartDiameter{this, 0x240002, 1.0f};  // at the bottom
    Property<float> EndDiameter{this, 0x240003, 1.0f};
    Property<float> Length{this, 0x240004, 2.0f};
    Property<int32_t> Sections{this, 0x240005, 10};
    Property<float> Ovality{this, 0x240006};  // from 0, round, to 1, flat
    Property<float> CutAway{this, 0x240007};  // the fraction of a turn that is missing

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
