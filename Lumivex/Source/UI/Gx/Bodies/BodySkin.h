#pragma once

#include <cstdint>
#include <optional>

#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Bodies/BodyRigPose.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace UI::Gx {

class RenderCommandEncoder;
class Renderer;

// The pose of one rigged body, and the buffer from which vertex programs read it. It rests until it
// is given an animation.
class BodySkin {
public:
    BodySkin(Renderer& renderer, const Model::Base::BodyModel& model);  // which has a rig

    // An index that the model lacks lets it rest.
    void SetAnimation(uint32_t index, float newSpeed);
    void Evaluate(double seconds);               // only computes, so a worker may call it
    bool Upload(RenderCommandEncoder& encoder);  // false when the pose is as it was

    const BufferHandle& GetBuffer() const { return buffer; }
    uint32_t GetRevision() const { return revision; }  // counts the uploads

private:
    const Core::Types::Ref<const Model::Base::BodyModel> model;
    std::optional<Model::Base::BodyRigPose> pose;
    bool isPlaying = false;
    float duration = 0;
    float speed = 1;
    std::optional<double> evaluatedPhase;
    bool hasChanged = false;
    BufferHandle buffer;
    uint32_t revision = 0;
};

}  // namespace UI::Gx
