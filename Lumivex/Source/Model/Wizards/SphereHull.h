#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A shell cut from an ellipsoid about its origin: a dome, a bowl or a band. It runs from +z towards
// -x, and from the top downwards.
class SphereHull final : public Wizard {
public:
    explicit SphereHull(Base::Project* project)
        : Wizard(project, Base::NodeType::SphereHull, Kinds::SphereHull) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Surface{this, 0x2A0001, mappable, WizardPart::mainId};
    Property<float> Height{this, 0x2A0002, 2.0f};  // these three of the whole ellipsoid
    Property<float> Width{this, 0x2A0003, 2.0f};
    Property<float> Depth{this, 0x2A0004, 2.0f};
    Property<float> Thickness{this, 0x2A0005, 0.01f};  // twice that of the wall
    Property<float> Rotation{this, 0x2A0006, 90.0f};   // 360 and -360 close the ring
    Property<float> HeightRotation{this, 0x2A0007, 90.0f};
    Property<float> HeightRotationOffset{this, 0x2A0008};  // from the pole to the upper rim
    Property<int32_t> RotationSections{this, 0x2A0009, 15};
    Property<int32_t> HeightRotationSections{this, 0x2A000A, 15};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
