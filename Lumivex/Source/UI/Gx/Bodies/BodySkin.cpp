/*
 * Plays the animation of one rigged body and keeps its matrices in a buffer. SetAnimation chooses
 * what to play, Evaluate computes the pose for a time, and Upload sends it on if it has changed.
 * The buffer lags behind the pose until Upload runs.
 */
#include "UI/Gx/Bodies/BodySkin.h"

#include <cmath>

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

using Model::Base::BodyAnimation;
using Model::Base::BodyRigPose;

namespace {

const BodyAnimation resting;

uint32_t GetByteCount(const BodyRigPose& pose) {
    return uint32_t(pose.Matrices.size() * sizeof pose.Matrices[0]);
}

}  // namespace

BodySkin::BodySkin(Renderer& renderer, const Model::Base::BodyModel& model)
    : model(&model), pose(std::in_place, *model.Rig, resting) {
    buffer =
        renderer.CreateBuffer(GetByteCount(*pose), pose->Matrices.data(), "Skinning transforms");
}

// Clearing the phase makes the next Evaluate compute, even if it lands on the same phase as
// before.
void BodySkin::SetAnimation(uint32_t index, float newSpeed) {
    const bool exists = index < model->Animations.size();
    pose.emplace(*model->Rig, exists ? model->Animations[index] : resting);
    duration = exists ? model->Animations[index].GetDuration() : 0;
    speed = newSpeed;
    isPlaying = exists;
    evaluatedPhase.reset();
    hasChanged = true;
}

void BodySkin::Evaluate(double seconds) {
    // Wraps the time into the animation: with a duration of 2, -0.5 becomes 1.5. A duration of 0
    // yields NaN, which turns into phase 0.
    double phase = std::fmod(seconds * speed, duration);
    if (!std::isfinite(phase))
        phase = 0;
    else if (phase < 0)  // played backwards
        phase += duration;
    if (isPlaying && std::exchange(evaluatedPhase, phase) != phase)
        hasChanged |= pose->Evaluate(float(phase));
}

bool BodySkin::Upload(RenderCommandEncoder& encoder) {
    if (!std::exchange(hasChanged, false))
        return false;
    encoder.SetBufferData(buffer, pose->Matrices.data(), GetByteCount(*pose));
    // Shadow hashes include this number, so it must rise with each new pose.
    ++revision;
    return true;
}

}  // namespace UI::Gx
