#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A level triangular platform about its origin, whose apex points to -z. A side that is too long to
// meet the others is built shorter.
class Triangle final : public Wizard {
public:
    explicit Triangle(Base::Project* project)
        : Wizard(project, Base::NodeType::Triangle, Kinds::Triangle) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Surface{this, 0x2D0001, mappable, WizardPart::mainId};
    Property<float> LeftSide{this, 0x2D0002, 2.0f};
    Property<float> RightSide{this, 0x2D0003, 2.0f};
    Property<float> BottomSide{this, 0x2D0004, 2.0f};
    Property<float> Extrusion{this, 0x2D0005, 1.0f};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
