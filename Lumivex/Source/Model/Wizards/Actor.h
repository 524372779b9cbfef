/*
 * Describes a human figure by its height, hair, poses and shoes, and by parts that carry the
 * materials. Eyes and lips have fixed materials, while the other parts are assignable. ActorFigure
 * turns the settings into shapes, one part per call.
 */
#pragma once

#include "Model/Wizards/Wizard.h"

namespace Model::Wizards {

// A human figure that stands on its origin and faces +z. A pose does not lower it.
class Actor final : public Wizard {
public:
    // Other values are no hair, limbs that hang down, and no feet.
    enum class HairStyles : uint32_t { Bald, Short, Long };
    // The values are indexes into armPoses, so a new pose needs a row at the same place: Resting
    // is 8 and takes the ninth.
    enum class ArmPoses : uint32_t {
        Straight,
        Out,
        Balett,
        Forward,
        Walking,
        Singing,
        Holding,
        Climbing,
        Resting
    };
    // Indexes into legPoses in the same way; Sitting is 2 and takes the third row.
    enum class LegPoses : uint32_t { Straight, Balett, Sitting, Walking, Climbing, Resting };
    enum class ShoeStyles : uint32_t { Plain, HighHeel };

    explicit Actor(Base::Project* project) : Wizard(project, Base::NodeType::Actor, Kinds::Actor) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Part Hair{this, 0x1F0001, assignable};
    Part Skin{this, 0x1F0002, assignable};
    Part Eyes{this, 0x1F0003, {.Color = {0xE9, 0xE2, 0xE2}, .Roughness = 0.85f}};
    Part Lips{this, 0x1F0004, {.Color = {0xD5, 0x7B, 0x6F}, .Roughness = 0.6f}};
    Part Shirt{this, 0x1F0005, assignable};
    Part Pants{this, 0x1F0006, assignable};
    Part Shoes{this, 0x1F0007, assignable};
    // At 1.75 the heads and hands come out at the size they were made in.
    Property<float> Height{this, 0x1F0008, 1.75f};
    Property<HairStyles> HairStyle{this, 0x1F0009, HairStyles::Short};
    Property<bool> Moustache{this, 0x1F000A};
    Property<bool> Beard{this, 0x1F000B};
    Property<ArmPoses> ArmsPose{this, 0x1F000C, ArmPoses::Walking};
    Property<LegPoses> LegsPose{this, 0x1F000D, LegPoses::Walking};
    Property<ShoeStyles> ShoeType{this, 0x1F000E};

private:
    void VisitRecord(WizardRecord& record) override;
    void AddToKey(Base::BodyModelKey& key) const override;
    void BuildPart(const WizardPart& part, Base::BodyModelBuilder& builder) const override;
};

}  // namespace Model::Wizards
