#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "UI/Gx/Device/RenderObjects.h"

namespace Model::Base {
class LightBeam;
struct LightBeamState;
}  // namespace Model::Base

namespace UI::Gx {

class CommandBuffer;
class RenderResources;
class TextureCache;

// Only beams of one cell have an image. The others throw a cone for each cell.
struct BeamImageContent {
    const Model::Base::LightBeam& beam;
    const Model::Base::LightBeamState& state;
};

// Draws the two images that the light passes read of a beam, as one sees them who looks along it,
// with its normal upwards. The cone that is drawn touches their sides. Angles turn clockwise.
//
//   intensity   the profiles of both ends of the zoom, mixed; a texel holds √L
//   image       lens, iris and blades, or the video or laser picture, in linear ACEScg
//                 × gobos and filters  ->  frost, a blur  ->  prism, a copy for each facet
//
// Both fill one slice of a square target, and renew its mipmaps. Main thread only.
class LightBeamTextureRenderer {
public:
    LightBeamTextureRenderer(RenderResources& resources, TextureCache& textures);

    void RenderBeamIntensity(CommandBuffer& commands, const Model::Base::LightBeamState& state,
                             const TextureHandle& target, uint32_t slice);  // black without optics
    void RenderBeamImage(CommandBuffer& commands, const BeamImageContent& content,
                         const TextureHandle& target, uint32_t slice);

private:
    using ProcessingTargets = std::array<TextureHandle, 2>;

    const ProcessingTargets& GetProcessingTargets(uint32_t size);

    RenderResources& resources;
    TextureCache& textures;
    const Core::Types::Ref<VertexLayout> laserLayout;
    std::map<uint32_t, ProcessingTargets> processingTargets;  // by size
};

}  // namespace UI::Gx
