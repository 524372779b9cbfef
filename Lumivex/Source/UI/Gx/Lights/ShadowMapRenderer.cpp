#include "UI/Gx/Lights/ShadowMapRenderer.h"

#include "Core/Log.h"
#include "Core/Types/Frustum.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "UI/Gx/Bodies/BodyShadowCasters.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Lights/LightBeamInstance.h"
#include "UI/Gx/Lights/LightSphereInstance.h"
#include "UI/Gx/Resources/GaussianBlur.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::String;
using Core::Types::Composite::Vector3f;
using Model::Base::Object;

namespace {

constexpr String logName = U"UI::Gx::ShadowMapRenderer";

// Where each face of a cube looks, and what is up in it.
constexpr Vector3f cubeFaces[6][2] = {{{1, 0, 0}, {0, 1, 0}},  {{-1, 0, 0}, {0, 1, 0}},
                                      {{0, 1, 0}, {0, 0, -1}}, {{0, -1, 0}, {0, 0, 1}},
                                      {{0, 0, 1}, {0, 1, 0}},  {{0, 0, -1}, {0, 1, 0}}};

}  // namespace

bool ShadowMapRenderer::SetQualityPreset(int32_t preset) {
    const bool isFast = preset == 0 || preset == 1;
    const std::pair wanted(isFast ? ShadowFilter::Vsm : ShadowFilter::Msm32,
                           isFast                       ? 1u
                           : preset >= 3 && preset <= 5 ? 4u
                                                        : 2u);
    if (wanted == std::pair(filter, requestedSamples))
        return false;
    std::tie(filter, requestedSamples) = wanted;
    Core::Log::Write(Core::Log::information, logName,
                     String::FormatWithString(U"Using {0} shadow maps with {1} samples",
                                              isFast ? String(U"VSM") : String(U"32-bit MSM"))
                         .AppendUnsigned(requestedSamples)
                         .ToString());
    ChooseSampleCount();
    targetsBySize.clear();
    return true;
}

void ShadowMapRenderer::ChooseSampleCount() {
    const auto isSupported = [&] {
        return samples == 1 || (resources.renderer.SupportsMultisample(GetFormat(), samples) &&
                                resources.renderer.SupportsMultisample(Format::Depth32, samples));
    };
    samples = requestedSamples;
    if (isSupported())
        return;
    Core::Log::Write(Core::Log::warning, logName,
                     U"Device does not support multisample format, using fallback");
    samples = 4;
    if (isSupported())
        return;
    Core::Log::Write(Core::Log::warning, logName,
                     U"Device does not support multisample format, disabling");
    samples = 1;
}

const ShadowMapRenderer::Targets& ShadowMapRenderer::GetTargets(uint32_t size) {
    const auto [entry, isNew] = targetsBySize.try_emplace(size);
    if (!isNew)
        return entry->second;
    const auto create = [&](Format format, uint32_t sampleCount, const char* name) {
        const uint32_t readable = sampleCount == 1 ? TextureDescription::ShaderResource : 0u;
        return resources.renderer.CreateTexture(
            {.flags = TextureDescription::RenderTarget | readable,
             .format = format,
             .width = size,
             .height = size,
             .sampleCount = sampleCount,
             .name = name});
    };
    return entry->second = {samples > 1 ? create(GetFormat(), samples, "VSM Render") : nullptr,
                            create(Format::Depth32, samples, "Shadow Map Depth Buffer"),
                            create(GetFormat(), 1, "VSM Resolve"),
                            create(GetFormat(), 1, "VSM Processing")};
}

void ShadowMapRenderer::RenderBeamShadow(CommandBuffer& commands, const BodyShadowCasters& casters,
                                         const LightBeamInstance& light,
                                         const TextureHandle& array) {
    const auto& fixture = static_cast<const Model::Base::LightingFixture&>(light.fixture);
    const Object* const excluded[] = {&fixture, fixture.FrontMount.Get()};
    const Targets& targets = GetTargets(light.category.shadowSize);
    const int32_t radius = light.GetShadowBlurRadius();
    if (radius == 0)
        return RecordCasterPass(commands, casters, targets, array, light.slot,
                                light.GetShadowView(), false, excluded);
    RecordCasterPass(commands, casters, targets, targets.unblurred, 0, light.GetShadowView(), false,
                     excluded);
    ApplyGaussianBlur(commands, resources,
                      {.source = targets.unblurred,
                       .intermediate = targets.processing,
                       .destination = array,
                       .destinationSlice = light.slot,
                       .radius = radius,
                       .channels = GaussianBlur::Channels::Rgba});
}

void ShadowMapRenderer::RenderOmniShadow(CommandBuffer& commands, const BodyShadowCasters& casters,
                                         const LightSphereInstance& light,
                                         const TextureHandle& cubeArray) {
    const Object* const excluded[] = {&light.fixture};
    const Vector3f& position = light.GetRecord().position;
    const float near = std::min(0.1f, light.GetRecord().range / 2), far = light.GetRecord().range;
    // The faces of a cube map are as seen from outside, hence the turned x.
    ViewTransform view{.projection = {{{-1, 0, 0, 0},
                                       {0, 1, 0, 0},
                                       {0, 0, far / (near - far), -1},
                                       {0, 0, near * far / (near - far), 0}}},
                       .nearDistance = near,
                       .farDistance = far};
    for (uint32_t face = 0; face < 6; ++face) {
        view.view.SetLookAt(position, position + cubeFaces[face][0], cubeFaces[face][1]);
        RecordCasterPass(commands, casters, GetTargets(light.category.shadowSize), cubeArray,
                         6 * light.slot + face, view, true, excluded);
    }
}

void ShadowMapRenderer::RecordCasterPass(CommandBuffer& commands, const BodyShadowCasters& casters,
                                         const Targets& targets, const TextureHandle& target,
                                         uint32_t slice, const ViewTransform& view, bool isCubeFace,
                                         std::span<const Object* const> excluded) {
    RenderOutputDescriptor output;
    if (targets.multisampled)
        output.colors[0] = {.texture = targets.multisampled,
                            .resolveTexture = target,
                            .resolveSlice = slice,
                            .store = StoreAction::Resolve};
    else
        output.colors[0] = {.texture = target, .slice = slice};
    output.colors[0].clearColor = {1, 1, 1, 1};  // the moments of the greatest depth
    output.depth.texture = targets.depth;
    RenderCommandEncoder encoder(commands, output);
    encoder.SetViewTransform(view);
    const auto frustum = Core::Types::Frustum::FromMatrix(view.view * view.projection);
    casters.DrawShadowCasters(
        encoder,
        {.rigidVertexProgram = resources.GetProgram(Shaders::ShadowMapVS, {isCubeFace, false}),
         .skinnedVertexProgram = resources.GetProgram(Shaders::ShadowMapVS, {isCubeFace, true}),
         .fragmentProgram = resources.GetProgram(Shaders::RenderMomentsFS),
         .excluded = excluded,
         .faces = {&frustum, 1}});
}

}  // namespace UI::Gx
