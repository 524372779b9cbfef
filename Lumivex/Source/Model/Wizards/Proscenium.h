#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// The floor of a theatre's stage and the wall with its opening. From above:
//
//   +-----------------+
//   |      stage      |
//   ====+         +====     the wall, which faces the stage
//       | thrust  |
//       +----o----+         the origin
//        \ apron /     +z
//         +-----+
class Proscenium final : public Wizard {
public:
    explicit Proscenium(Base::Project* project)
        : Wizard(project, Base::NodeType::Proscenium, Kinds::Proscenium) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Floor{this, 0x280001, mappable};
    Part Walls{this, 0x280002, assignable};
    Property<float> StageWidth{this, 0x280003, 20.0f};
    Property<float> StageDepth{this, 0x280004, 20.0f};
    Property<float> StageHeight{this, 0x280005, 8.0f};
    Property<float> ThrustWidth{this, 0x280006, 16.0f};  // these three are the opening
    Property<float> ThrustDepth{this, 0x280007, 2.0f};
    Property<float> ThrustHeight{this, 0x280008, 6.0f};
    Property<float> ApronWidth{this, 0x280009, 12.0f};  // at its front
    Property<float> ApronDepth{this, 0x28000A, 4.0f};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
