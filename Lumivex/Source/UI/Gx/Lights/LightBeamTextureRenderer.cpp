/*
 * Records the commands that fill one slice of a beam's intensity or image texture. The intensity
 * is a single quad that mixes two profile images by the zoom. The image is drawn straight into the
 * target when the beam has neither frost nor prism. Otherwise it goes through a pair of scratch
 * textures of the same size: the blur swings from the first to the second and back, and the prism
 * reads the first and writes the target. Beams of one size share that pair, so the passes of one
 * image must be recorded in full before those of the next.
 */
#include "UI/Gx/Lights/LightBeamTextureRenderer.h"

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <optional>

#include "Model/Base/Fixtures/Rotations.h"
#include "Model/Base/Optics/LightBeam.h"
#include "Model/Base/Optics/LightBeamState.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Lights/BeamArithmetic.h"
#include "UI/Gx/Lights/BeamImagePass.h"
#include "UI/Gx/Lights/LaserStrokes.h"
#include "UI/Gx/Resources/FullScreenPass.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Resources/TextureCache.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Model::Base::BeamProfile;
using Model::Base::FrameState;
using Model::Base::LightBeamState;
using Model::Base::LuminosityImage;
using Model::Base::radiansPerDegree;

namespace {

constexpr float fullFrostRadius = 0.08f;  // of the image's width

// As Apertures/AperturePrismFS.frag has it. The image runs from 0 to 1, with y downwards.
struct PrismParameters {
    static constexpr uint32_t maxFacets = 72;

    uint32_t count = 0;
    uint32_t hasProfile = 0;
    float copyTangent = 0, imageTangent = 0;  // of half their angles
    struct {
        Vector2f centre;
        // `unused` fills a facet up to four floats, the stride at which the shader reads the
        // array.
        float scale, unused;
    } facets[maxFacets] = {};
};

struct Prism {
    // Borrowed from the beam's parameters, which must outlive the prism.
    const Model::Base::GoboSegments& segments;
    float rotation;  // degrees
    float share;     // how far it has come in
};

// The first that is in the beam. Between two on a wheel, that which is further in.
std::optional<Prism> FindPrism(const Model::Base::LightBeamRealTimeParameters& parameters) {
    // A frame in a slot wins over the wheels, and counts as fully in and unturned.
    for (const FrameState& frame : parameters.SlotFrames) {
        if (frame.HasFacets())
            return Prism{*frame.Segments, 0, 1};
    }
    for (const auto& wheel : parameters.Wheels) {
        // With facets on both sides and a blend of 0.3, the current slot is taken with a share of
        // 0.7; from 0.5 on it is the next. If the next alone has facets, it is taken as soon as
        // the blend leaves 0, with that small share.
        const bool showsNext = wheel.Blend > 0 && wheel.NextSlot.HasFacets() &&
                               (wheel.Blend >= 0.5f || !wheel.Slot.HasFacets());
        if (showsNext)
            return Prism{*wheel.NextSlot.Segments, wheel.Rotation, wheel.Blend};
        if (wheel.Slot.HasFacets())
            return Prism{*wheel.Slot.Segments, wheel.Rotation, 1 - wheel.Blend};
    }
    return std::nullopt;
}

// They spread from the axis as the prism moves in, by as much as the beam widens.
PrismParameters LayOutFacets(const Prism& prism, const LightBeamState& state, float frost) {
    const float drawnAngle = ComputeDrawnAngle(state, frost);
    // Turns a facet's offset, measured against the field, into one against the drawn cone. A field
    // of 20° in a drawn 25° with the prism half in gives 20 / 25 × 0.5 = 0.4; an offset of 0.5
    // then puts the copy 0.2 from the centre, at an extent of 1.
    const float fieldShare =
        state.Parameters.GetZoomedAngle(&BeamProfile::FieldAngle) / drawnAngle * prism.share;
    const float extent = ComputeGoboExtentScale(state.Parameters, state.Photometry);
    // Facets beyond the shader's array are dropped.
    PrismParameters block{std::min(prism.segments.Entries.GetCount(), PrismParameters::maxFacets)};
    // The tangent has no bound towards 180° and is negative beyond it; the cap keeps it at or
    // below tan 89°, about 57.
    block.copyTangent = std::tan(std::min(drawnAngle, 178.0f) / 2 * radiansPerDegree);
    block.imageTangent = block.copyTangent * extent;
    constexpr float smallest = 0.05f;  // copy, which would be too bright for its texels
    for (uint32_t index = 0; index < block.count; ++index) {
        const auto& [offset, angle, scale] = prism.segments.Entries[index];
        // The facet's own angle is in radians already; the wheel's rotation alone is in degrees.
        const float direction = angle + prism.rotation * radiansPerDegree;
        const Vector2f outwards{std::cos(direction), std::sin(direction)};
        // At a share of 0 the copies lie on each other in the centre at full scale, so a prism
        // comes in without a jump. A facet of scale 0.4 that is half in is drawn at 0.7. The lower
        // limit holds before the division by the extent.
        block.facets[index] = {Vector2f{0.5f, 0.5f} + outwards * (fieldShare * offset / extent),
                               std::max(std::lerp(1.0f, scale, prism.share), smallest) / extent, 0};
    }
    return block;
}

VertexElementDescriptor DescribeLaserVertex() {
    VertexElementDescriptor descriptor;
    // Must follow the members of LaserVertex: two floats of position at its start, then the colour
    // at its own offset.
    descriptor.streams[0] = {
        {{.count = 2, .semantic = Semantic::Position},
         {.count = 4, .semantic = Semantic::Color, .offset = offsetof(LaserVertex, color)}},
        sizeof(LaserVertex)};
    return descriptor;
}

// Black when the pass begins.
RenderOutputDescriptor DescribeOutput(const TextureHandle& target, uint32_t slice) {
    RenderOutputDescriptor output;
    output.colors[0] = {.texture = target, .slice = slice};
    return output;
}

void GenerateMipmaps(CommandBuffer& commands, const TextureHandle& texture, uint32_t slice) {
    commands.commands.emplace_back(GenerateMipmapsCommand{texture, slice});
}

}  // namespace

LightBeamTextureRenderer::LightBeamTextureRenderer(RenderResources& resources,
                                                   TextureCache& textures)
    : resources(resources),
      textures(textures),
      laserLayout(new VertexLayout(DescribeLaserVertex())) {}

void LightBeamTextureRenderer::RenderBeamIntensity(CommandBuffer& commands,
                                                   const LightBeamState& state,
                                                   const TextureHandle& target, uint32_t slice) {
    // Opened before the profiles are looked up, so that the slice turns black even if nothing is
    // drawn below.
    RenderCommandEncoder encoder(commands, DescribeOutput(target, slice));
    const auto request = [&](const BeamProfile& profile, const char* name) -> TextureHandle {
        // Both ends of the zoom choose by the same condition, so a tail image is not mixed with a
        // core image.
        const auto& image = state.Photometry ? profile.TailImage : profile.CoreImage;
        if (!image)
            return nullptr;
        return textures.RequestTexture(encoder,
                                       {.identifier = image->Key,
                                        .width = LuminosityImage::Size,
                                        .height = LuminosityImage::Size,
                                        .pixels = image->Pixels.data(),
                                        .format = Format::R8,
                                        .mipmaps = false},
                                       name);
    };
    const auto& parameters = state.Parameters;
    const TextureHandle narrow = request(parameters.NarrowProfile, "Narrow Beam");
    const TextureHandle wide = request(parameters.WideProfile, "Wide Beam");
    // One image is not enough, since the shader mixes two.
    if (narrow && wide) {
        encoder.bound.vertexProgram = resources.GetProgram(Shaders::ApertureQuadVS);
        encoder.bound.fragmentProgram = resources.GetProgram(Shaders::ApertureIntensityFS);
        encoder.bound.textures = {narrow, wide};
        encoder.bound.fragmentParameters3 = encoder.WriteParameters(
            std::array{parameters.Zoom, parameters.FilamentAngle * radiansPerDegree});
        encoder.Draw(Platform::Graphics::Primitive::TriangleStrip, 4);
    }
    // Outside the condition, or the smaller levels of a black slice would still show what it held
    // before.
    encoder.GenerateMipmaps(target, slice);
}

void LightBeamTextureRenderer::RenderBeamImage(CommandBuffer& commands,
                                               const BeamImageContent& content,
                                               const TextureHandle& target, uint32_t slice) {
    const uint32_t size = target->device->GetDescription().width;
    const float frost = ComputeBeamFrost(content.state.Parameters);
    const std::optional<Prism> prism = FindPrism(content.state.Parameters);
    // These are copies of the handles. They stay null without frost or prism, and then no scratch
    // textures are made.
    const auto [first, second] =
        frost > 0 || prism ? GetProcessingTargets(size) : ProcessingTargets();
    // If either texture is missing, the plain image goes into the target, and frost and prism are
    // left out.
    const bool isProcessed = first && second;

    RenderCommandEncoder encoder(
        commands, isProcessed ? DescribeOutput(first, 0) : DescribeOutput(target, slice));
    BeamImagePass(encoder, resources, textures, content, size).Draw(laserLayout);

    // The scratch textures have a single slice, so the caller's slice counts only for the target.
    const auto process = [&](const ShaderProgram& program, const auto& block,
                             const TextureHandle& from, const TextureHandle& to,
                             const TextureHandle& profile = nullptr) {
        DrawFullScreenPass(commands, resources,
                           {.program = resources.GetProgram(program),
                            .inputs = {from, profile},
                            .target = to,
                            .slice = to == target ? slice : 0,
                            .parameters = AsParameters(block)});
    };
    if (isProcessed && frost > 0) {
        // The radius is in texels: a frost of 0.5 on an image 512 wide gives 0.5 × 0.08 × 512 =
        // 20.48, so the blur looks alike at any size.
        const float radius = frost * fullFrostRadius * size, texel = 1.0f / size;
        // The blur runs along x, then along y. With a prism to follow, the second pass returns to
        // the first texture, where the prism finds its input with or without frost.
        process(Shaders::ApertureFrostFS, std::array{texel, 0.0f, radius}, first, second);
        process(Shaders::ApertureFrostFS, std::array{0.0f, texel, radius}, second,
                prism ? first : target);
    }
    if (isProcessed && prism) {
        // Has to come after the last write to this texture, or the smaller levels would show the
        // image before the blur.
        GenerateMipmaps(commands, first, 0);
        PrismParameters facets = LayOutFacets(*prism, content.state, frost);
        facets.hasProfile = content.beam.Kind != Model::Base::LightSourceKind::Laser;
        // The blur no longer needs the second texture, so it takes the intensity here. For a laser
        // it keeps whatever earlier passes left, and `hasProfile` is 0 to tell the shader so.
        if (facets.hasProfile)
            RenderBeamIntensity(commands, content.state, second, 0);
        process(Shaders::AperturePrismFS, facets, first, target, second);
    }
    GenerateMipmaps(commands, target, slice);
}

const LightBeamTextureRenderer::ProcessingTargets& LightBeamTextureRenderer::GetProcessingTargets(
    uint32_t size) {
    // A new entry starts with two null handles. It stays in the map even if no texture could be
    // made, so a size is tried once. References into a std::map survive later insertions.
    const auto [entry, isNew] = processingTargets.try_emplace(size);
    if (isNew) {
        using enum TextureDescription::Flags;
        // A prism shrinks what it reads, and so needs the mipmaps.
        for (TextureHandle& texture : entry->second)
            texture =
                resources.renderer.CreateTexture({.flags = ShaderResource | RenderTarget | Mipmaps,
                                                  .format = Format::R11G11B10Float,
                                                  .width = size,
                                                  .height = size,
                                                  .mipLevels = 0,
                                                  .name = "Beam Processing"});
    }
    return entry->second;
}

}  // namespace UI::Gx
