/*
 * Turns an animation and a time into skinning matrices. The constructor flattens the tree of nodes
 * into a list and ties the animation's samplers to its entries; Evaluate then walks that list once
 * per call, without recursion or lookups by identifier. The list holds parents before their
 * children, on which Evaluate relies. It also keeps pointers into the rig and the animation, so
 * neither may be changed while the pose is in use.
 */
#include "Model/Base/Bodies/BodyRigPose.h"

#include <algorithm>
#include <unordered_map>

namespace Model::Base {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Quaternion;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;

namespace {

// The values of the keys around a time, and how far it lies towards the second.
struct Stretch {
    Vector4f from, to;
    float share = 0;
};

// Needs at least one key and ascending times. With keys at 0, 1 and 3 and a time of 2, next is 2
// and the share (2 - 1) / (3 - 1) = 0.5. The divisor cannot be zero, even with duplicate keys, as
// times[next] lies beyond the time and times[next - 1] does not.
Stretch FindStretch(const BodyAnimationSampler& sampler, float time) {
    const auto& times = sampler.KeyTimes;
    // The negation sends NaN here too. For an earlier time next would be 0, and next - 1 would
    // wrap round.
    if (!(time >= times[0]))
        return {sampler.Values[0], sampler.Values[0]};
    const auto next = uint32_t(std::ranges::upper_bound(times, time) - times.begin());
    const Vector4f& from = sampler.Values[next - 1];
    if (next == times.GetCount() ||
        sampler.Interpolation == BodyAnimationSampler::Interpolations::Step)
        return {from, from};
    return {from, sampler.Values[next], (time - times[next - 1]) / (times[next] - times[next - 1])};
}

Vector3f Sample(const BodyAnimationSampler* sampler, float time, const Vector3f& rest) {
    if (!sampler)
        return rest;
    const auto [from, to, share] = FindStretch(*sampler, time);
    return (1 - share) * from.GetXyz() + share * to.GetXyz();
}

Quaternion Sample(const BodyAnimationSampler* sampler, float time, const Quaternion& rest) {
    if (!sampler)
        return rest;
    auto [from, to, share] = FindStretch(*sampler, time);
    if (from.GetXyz().Dot(to.GetXyz()) + from.w * to.w < 0)
        to = -to;  // the same rotation, by the short way
    return Quaternion::Slerp({from.x, from.y, from.z, from.w}, {to.x, to.y, to.z, to.w}, share);
}

Matrix4f GetScaling(float x, float y, float z) {
    return {{{x, 0, 0, 0}, {0, y, 0, 0}, {0, 0, z, 0}, {0, 0, 0, 1}}};
}

// The transposed inverse keeps normals perpendicular to a surface that is scaled unevenly: a scale
// of 2 along x becomes 0.5. The loops visit just the entries below the diagonal, since swapping
// each pair twice would undo the transposition.
Matrix4f GetNormalMatrix(Matrix4f matrix) {
    matrix.Invert();
    for (int row = 1; row < 4; ++row) {
        for (int column = 0; column < row; ++column)
            std::swap(matrix.m[row][column], matrix.m[column][row]);
    }
    return matrix;
}

}  // namespace

BodyRigPose::BodyRigPose(const BodyRig& rig, const BodyAnimation& animation)
    : Matrices(2), rig(rig) {
    // Must be complete before the addresses of states are taken below, as a growing vector moves
    // its elements.
    AddStates(rig.Root, 0);
    std::unordered_map<uint32_t, JointState*> nodes;
    for (JointState& state : states)
        nodes[state.node->Identifier] = &state;
    std::unordered_map<uint32_t, const BodyAnimationSampler*> samplers;
    for (const BodyAnimationSampler& sampler : animation.Samplers)
        samplers[sampler.Identifier] = sampler.IsUsable() ? &sampler : nullptr;
    for (const BodyAnimation::Channel& channel : animation.Channels) {
        // An unknown identifier yields null here, and the channel is skipped. An unknown or
        // unusable sampler yields null below, and that part of the node rests.
        JointState* const state = nodes[channel.NodeIdentifier];
        if (state && channel.Path <= BodyAnimation::Paths::Scale)
            state->samplers[uint32_t(channel.Path)] = samplers[channel.SamplerIdentifier];
    }
}

void BodyRigPose::AddStates(const BodyRigNode& node, size_t parent) {
    const size_t index = states.size();
    states.push_back({&node, parent});
    // Joint 5 needs 12 matrices, at 10 and 11 its own. Indices may come in any order, so the size
    // never shrinks.
    if (node.IsJoint)
        Matrices.resize(std::max(Matrices.size(), 2 * (size_t(node.JointIndex) + 1)));
    for (const BodyRigNode& child : node.Children)
        AddStates(child, index);
}

bool BodyRigPose::Evaluate(float time) {
    const Matrix4f toRig = GetScaling(1 / rig.Scale.x, 1 / rig.Scale.y, 1 / rig.Scale.z);
    const Matrix4f toModel = GetScaling(rig.Scale.x, rig.Scale.y, rig.Scale.z);
    bool hasChanged = false;
    for (JointState& state : states) {
        const BodyRigNode& node = *state.node;
        const auto [translation, rotation, scale] = state.samplers;
        state.world.Compose(Sample(translation, time, node.Translation),
                            Sample(rotation, time, node.Rotation), Sample(scale, time, node.Scale));
        // The root is its own parent and would otherwise be multiplied by itself.
        if (&node != &rig.Root)
            state.world.Multiply(states[state.parent].world);
        if (!node.IsJoint)
            continue;
        // Applied from left to right: from the model's units to the rig's, into the joint's space
        // at rest, out to its pose, and back to the model's units.
        const Matrix4f skinning = toRig * node.InverseBindMatrix * state.world * toModel;
        // A matrix that is not finite, as from a zero in the rig's scale, leaves the last good one
        // in place. An equal one saves the inversion and does not count as a change.
        if (!skinning.IsFinite() || skinning == Matrices[2 * node.JointIndex])
            continue;
        Matrices[2 * node.JointIndex] = skinning;
        Matrices[2 * node.JointIndex + 1] = GetNormalMatrix(skinning);
        hasChanged = true;
    }
    return hasChanged;
}

}  // namespace Model::Base
