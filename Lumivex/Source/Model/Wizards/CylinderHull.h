#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A curved wall that stands on y = 0 and runs round the origin from +x towards +z.
class CylinderHull final : public Wizard {
public:
    explicit CylinderHull(Base::Project* project)
        : Wizard(project, Base::NodeType::CylinderHull, Kinds::CylinderHull) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Surface{this, 0x250001, mappable, WizardPart::mainId};
    Property<float> StartHeight{this, 0x250002, 2.0f};
    Property<float> EndHeight{this, 0x250003, 2.0f};
    Property<float> StartThickness{this, 0x250004, 0.5f};
    Property<float> EndThickness{this, 0x250005, 0.5f};
    Property<float> Rotation{this, 0x250006, 90.0f};
    Property<float> CenterRadius{this, 0x250007, 2.0f};  // to the middle of the wall
    Property<int32_t> Sections{this, 0x250008, 10};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
