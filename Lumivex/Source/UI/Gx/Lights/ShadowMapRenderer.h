#pragma once

#include <map>
#include <span>

#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace Model::Base {
class Object;
}

namespace UI::Gx {

class BodyShadowCasters;
class LightBeamInstance;
class LightSphereInstance;
class RenderResources;

// The shadow maps hold moments of the depth, so that they can be blurred and filtered. The order is
// that of the shaders' defines.
enum class ShadowFilter { Vsm, Msm32 };

// Draws what stands in a light into that light's layer of a shadow array.
class ShadowMapRenderer {
public:
    explicit ShadowMapRenderer(RenderResources& resources) : resources(resources) {}

    // True when that is a change, after which all maps must be drawn again.
    bool SetQualityPreset(int32_t preset);
    ShadowFilter GetFilter() const { return filter; }
    Format GetFormat() const {
        return filter == ShadowFilter::Vsm ? Format::Rg32Float : Format::Rgba32Float;
    }

    void RenderBeamShadow(CommandBuffer& commands, const BodyShadowCasters& casters,
                          const LightBeamInstance& light, const TextureHandle& array);
    void RenderOmniShadow(CommandBuffer& commands, const BodyShadowCasters& casters,
                          const LightSphereInstance& light, const TextureHandle& cubeArray);

private:
    struct Targets {
        TextureHandle multisampled;  // null with one sample
        TextureHandle depth, unblurred, processing;
    };

    const Targets& GetTargets(uint32_t size);
    void ChooseSampleCount();
    void RecordCasterPass(CommandBuffer& commands, const BodyShadowCasters& casters,
                          const Targets& targets, const TextureHandle& target, uint32_t slice,
                          const ViewTransform& view, bool isCubeFace,
                          std::span<const Model::Base::Object* const> excluded);

    RenderResources& resources;
    ShadowFilter filter = ShadowFilter::Vsm;
    uint32_t requestedSamples = 1, samples = 1;
    std::map<uint32_t, Targets> targetsBySize;
};

}  // namespace UI::Gx
