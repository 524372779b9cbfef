#pragma once

#include <array>

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/ModelResources.h"

namespace Model::Wizards {

class Actor;

// Assembles an actor: trunk and limbs are tubes; head, hands and shoes are models of the program,
// and are left out where those have not been loaded. All is laid out for the right side (-x) of a
// figure of height 1, then posed, mirrored for the left, and scaled.
class ActorFigure {
public:
    ActorFigure(const Actor& actor, Base::BodyModelBuilder& builder);

    void AddHair();
    void AddSkin();
    void AddEyes();
    void AddLips();
    void AddShirt();
    void AddPants();
    void AddShoes();

private:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Resource = Core::Types::Ref<const Base::BodyModel> Base::ModelResources::*;
    enum Side { Right, Left };
    // From rest to the pose, for the upper part of a limb, the lower one, and the hand or foot.
    using Limb = std::array<Matrix4f, 3>;

    Limb GetArm(Side side) const;
    Limb GetLeg(Side side) const;
    void AddResource(Resource resource, const Matrix4f& placement);
    void AddToHead(Resource resource);
    void AddToFoot(Resource resource, Side side);

    const Actor& actor;
    Base::BodyModelBuilder& builder;
    Matrix4f toBody;  // from the figure of height 1
};

}  // namespace Model::Wizards
