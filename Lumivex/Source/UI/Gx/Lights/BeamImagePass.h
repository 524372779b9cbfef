#pragma once

#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Lights/LightBeamTextureRenderer.h"

namespace Model::Base {
struct FrameState;
struct LightBeamRealTimeParameters;
}  // namespace Model::Base

namespace UI::Gx {

class ShaderProgram;

// Lays the cells, the picture and the frames of a beam over each other: its image before frost and
// prism. The image runs from -1 to 1, with y upwards.
class BeamImagePass {
public:
    BeamImagePass(RenderCommandEncoder& encoder, RenderResources& resources, TextureCache& textures,
                  const BeamImageContent& content, uint32_t size);

    // Onto black.
    void Draw(const Core::Types::Ref<VertexLayout>& laserLayout);

private:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    void DrawApertureCells();
    void DrawVideoImage();
    void DrawLaserImage(const Core::Types::Ref<VertexLayout>& layout);
    void DrawFrames();
    // `shift` is how far its wheel has moved it to the side.
    void DrawFrame(const Model::Base::FrameState& frame, float shift, float angle);
    void DrawAnimation(const Model::Base::FrameState& frame, float insertion, float approach,
                       float angle);
    void DrawGoboImage(const Model::Base::FrameState& frame, const Matrix4f& placement, float angle,
                       float radius, float surround);

    void SetMultiplyingBlend();
    template <typename Block>
    void DrawQuad(const ShaderProgram& program, const Matrix4f& placement, const Block& block);

    RenderCommandEncoder& encoder;
    RenderResources& resources;
    TextureCache& textures;
    const BeamImageContent& content;
    const Model::Base::LightBeamRealTimeParameters& parameters;
    const uint32_t size;  // texels
};

}  // namespace UI::Gx
