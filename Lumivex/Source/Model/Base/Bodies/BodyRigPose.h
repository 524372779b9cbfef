#pragma once

#include <cstdint>
#include <vector>

#include "Model/Base/Bodies/BodyAnimation.h"
#include "Model/Base/Bodies/BodyRig.h"

namespace Model::Base {

// Plays an animation on a rig. Both must outlive it.
class BodyRigPose {
public:
    BodyRigPose(const BodyRig& rig, const BodyAnimation& animation);

    // For any time in seconds; beyond its keys a sampler holds. True when a matrix has changed.
    bool Evaluate(float time);
    size_t GetNodeCount() const { return states.size(); }  // each is part of every evaluation

    // For joint j: at 2j what moves positions, at 2j + 1 what turns normals. At least one joint;
    // identities at first.
    std::vector<Core::Types::Composite::Matrix4f> Matrices;

private:
    struct JointState {
        const BodyRigNode* node;
        size_t parent;  // comes earlier; the root is its own
        // By BodyAnimation::Paths; null for what rests.
        const BodyAnimationSampler* samplers[3] = {};
        Core::Types::Composite::Matrix4f world;
    };

    void AddStates(const BodyRigNode& node, size_t parent);

    const BodyRig& rig;
    std::vector<JointState> states;
};

}  // namespace Model::Base
