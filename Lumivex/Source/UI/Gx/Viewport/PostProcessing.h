#pragma once

#include "UI/Gx/Viewport/FrameSizes.h"
#include "UI/Gx/Viewport/RenderTargets.h"

namespace UI::Gx {

struct RenderCamera;
class RenderResources;
struct RenderView;

// What a camera does to the light of a frame, and the exposure that it has got used to:
//
//   light -> bloom -> exposure, white balance, tone scale -> toned -> FXAA -> scaled to the view
class PostProcessing {
public:
    struct Frame {
        CommandBuffer& commands;
        const RenderTargets& targets;
        const FrameSizes& sizes;
        const RenderView& view;
        const RenderCamera& camera;
    };

    explicit PostProcessing(RenderResources& resources);

    // Fills the destination, which has the size of the view. The seconds since the last frame move
    // the automatic exposure; a still starts it afresh.
    void Develop(const Frame& frame, const TextureHandle& destination, float seconds);

private:
    void ApplyBloom(const Frame& frame);
    void AdaptLuminance(const Frame& frame, float seconds);
    void ApplyExposureAndToneMapping(const Frame& frame);
    void ResolveToOutput(const Frame& frame, const TextureHandle& destination);

    RenderResources& resources;
    TextureHandle adaptedLuminance, previousLuminance;  // one texel each
    bool isAdapted = false;
};

}  // namespace UI::Gx
