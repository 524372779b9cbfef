/*
 * Runs a fragment program over a render target by drawing one triangle, with the options of the
 * pass turned into the state of an encoder made for this call.
 */
#include "UI/Gx/Resources/FullScreenPass.h"

#include <algorithm>

#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

void DrawFullScreenPass(CommandBuffer& commands, RenderResources& resources,
                        const FullScreenPass& pass, std::source_location recorder) {
    // Returns before the encoder is made, so without a program not even the clear takes place.
    if (!pass.program)
        return;
    RenderOutputDescriptor output;
    output.colors[0] = {.texture = pass.target,
                        .slice = pass.slice,
                        .mipLevel = pass.mipLevel,
                        .load = pass.clear ? LoadAction::Clear : LoadAction::Keep};
    output.depth = {.texture = pass.depthTarget, .load = LoadAction::Keep};
    RenderCommandEncoder encoder(commands, output, recorder);
    if (pass.view)
        encoder.SetViewTransform(*pass.view);
    if (pass.region)
        encoder.SetScissor({{0, 0, pass.region->x, pass.region->y}});
    if (pass.additive)
        encoder.SetAdditiveBlending();
    if (!pass.parameters.empty())
        encoder.bound.fragmentParameters3 =
            encoder.WriteParameters(pass.parameters.data(), uint32_t(pass.parameters.size()));
    encoder.bound.depthWrite = bool(pass.depthTarget);
    encoder.bound.vertexProgram =
        pass.vertexProgram ? pass.vertexProgram : resources.GetProgram(Shaders::ScreenspaceVS);
    encoder.bound.fragmentProgram = pass.program;
    std::ranges::copy(pass.inputs, encoder.bound.textures.begin());
    // No vertex buffer is bound, so the vertex program has to make the three corners from the
    // number of the vertex.
    encoder.Draw(Platform::Graphics::Primitive::Triangles, 3);
}

}  // namespace UI::Gx
