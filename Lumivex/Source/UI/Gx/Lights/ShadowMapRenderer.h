#pragma once

#include <cstdint>
#include <span>

#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace UI::Gx {

class BodyShadowCasters;
class LightBeamInstance;
class LightSphereInstance;
class RenderResources;

// The shadow maps hold moments of the depth, so that they can be blurred and filtered. The order is
// that of the shaders' defines.
enum class ShadowFilter { Vsm, Msm32 };

// Draws what stands in a light into that light's map of a shadow array. A pass costs more than the
// texels of a small map, and a small target keeps most of a device idle. So the maps lie side by
// side, in an atlas and then in the layers of the array:
//
//   casters -> depth, multisampled -> moments -> blurred along rows -> along columns, into layers
//
//   +---+---+---+---+
//   | 0 | 1 | 2 | 3 |   The maps of the lights in slots 0 to 15, when they have a quarter of the
//   +---+---+---+---+   layer's size. The next layer begins with slot 16.
//   | 4 | 5 |  ...      A cube has its faces for layers.
class ShadowMapRenderer {
public:
    static constexpr uint32_t layerSize = 512;  // texels, as the largest map has them
    // A layer has as many rows.
    static constexpr uint32_t GetColumns(uint32_t mapSize) { return layerSize / mapSize; }

    explicit ShadowMapRenderer(RenderResources& resources) : resources(resources) {}

    // True when that is a change, after which all maps must be drawn again.
    bool SetQualityPreset(int32_t preset);
    ShadowFilter GetFilter() const { return filter; }
    Format GetFormat() const {
        return filter == ShadowFilter::Vsm ? Format::Rg32Float : Format::Rgba32Float;
    }

    // The lights are of the group whose array that is.
    void RenderBeamShadows(CommandBuffer& commands, const BodyShadowCasters& casters,
                           std::span<const LightBeamInstance* const> lights,
                           const TextureHandle& array);
    void RenderOmniShadow(CommandBuffer& commands, const BodyShadowCasters& casters,
                          const LightSphereInstance& light, const TextureHandle& cubeArray);

private:
    struct Atlas;

    void ChooseSampleCount();
    bool CreateTargets();  // unless they are there
    void Render(CommandBuffer& commands, const BodyShadowCasters& casters, const Atlas& atlas,
                const TextureHandle& array);
    void RecordCasterPass(CommandBuffer& commands, const BodyShadowCasters& casters,
                          const Atlas& atlas);
    void BlurIntoLayers(CommandBuffer& commands, const Atlas& atlas, const TextureHandle& source,
                        const TextureHandle& array);

    RenderResources& resources;
    ShadowFilter filter = ShadowFilter::Vsm;
    uint32_t requestedSamples = 1, samples = 1;
    TextureHandle depth, moments, processing;
};

}  // namespace UI::Gx
