#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A flight of stairs that stands on y = 0. A straight one climbs towards -z and has the origin
// below its middle; a winding one begins at +x and turns round the origin towards +z.
class Staircase final : public Wizard {
public:
    explicit Staircase(Base::Project* project)
        : Wizard(project, Base::NodeType::Staircase, Kinds::Staircase) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Surface{this, 0x2C0001, assignable, WizardPart::mainId};
    Property<float> Height{this, 0x2C0002, 3.0f};
    Property<float> StartWidth{this, 0x2C0003, 2.0f};
    Property<float> EndWidth{this, 0x2C0004, 2.0f};
    Property<float> Length{this, 0x2C0005, 5.0f};        // when it is straight
    Property<float> Rotation{this, 0x2C0006};            // 0 is straight
    Property<float> CenterRadius{this, 0x2C0007, 0.5f};  // to the inner end of the first step
    Property<int32_t> Sections{this, 0x2C0008, 15};      // steps
    Property<bool> Sides{this, 0x2C0009, true};          // solid; else the treads alone

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
