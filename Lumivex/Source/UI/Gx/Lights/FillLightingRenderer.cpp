/*
 * Boils the rig down to a few soft lights. Fixtures and panels add points, and beams and panels
 * add emitters that refer to a point by its index. Update clusters the points, places the clusters
 * and sums the light: lumens without a picture are added on the processor, the others are drawn
 * additively into a texture with one texel for each cluster. That texture is kept from frame to
 * frame while the emitters match those of the last one, which Clear sets aside.
 */
#include "UI/Gx/Lights/FillLightingRenderer.h"

#include <algorithm>
#include <cstring>
#include <numbers>

#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Optics/LightBeamState.h"
#include "Model/Base/Optics/LightSourceKind.h"
#include "UI/Gx/Bodies/BodyRenderInstance.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Lights/BeamArithmetic.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;
using Model::Base::BeamProfile;
using Model::Base::LightSourceKind;

namespace {

constexpr float throwDistance = 5;  // metres from a light to where it counts as landing
constexpr float texelsPerLumen = 0.0006138833f;  // so that a whole rig fits into half floats

// An image has the filters in it.
Vector3f GetFillColor(const FillBeam& beam) {
    if (beam.kind == LightSourceKind::Laser || beam.color == Vector3f())
        return {};
    const Vector3f filter =
        beam.images ? Vector3f{1, 1, 1} : ComputeBeamFilterColor(beam.state.Parameters);
    return {beam.color.x * filter.x, beam.color.y * filter.y, beam.color.z * filter.z};
}

// Behind a prism, the image holds smaller copies of the beam and of its profile.
float ComputePrismGain(const FillBeam& beam) {
    // The share of a square that a disc touching its sides covers, about 0.785.
    constexpr float discShare = std::numbers::pi_v<float> / 4;
    const BeamProfile& profile = beam.state.Parameters.WideProfile;
    const auto& drawn = beam.state.Photometry ? profile.TailImage : profile.CoreImage;
    if (!beam.images || !beam.state.HasSegmentedGobos() || !drawn || drawn->MeanLuminance <= 0)
        return 1;
    // The area grows with the square of the width. With a scale of 2 and a mean luminance of 0.5,
    // the gain is 4 * 0.785 / 0.5, or about 6.3.
    return beam.extentScale * beam.extentScale * std::max(discShare / drawn->MeanLuminance, 1.0f);
}

// In lumens. A beam that is zoomed in spills up to half as much.
float ComputeFillFlux(const FillBeam& beam) {
    const auto& parameters = beam.state.Parameters;
    const BeamProfile &narrow = parameters.NarrowProfile, &wide = parameters.WideProfile;
    // A difference of 40 or more between the cutoff angles counts as a full range. One of 20 gives
    // 0.5, so at a zoom of 1 the flux is multiplied by 1 - 0.5 / 2 = 0.75.
    const float zoomRange = std::min(wide.CutoffAngle - narrow.CutoffAngle, 40.0f) / 40;
    return parameters.GetZoomedAngle(&BeamProfile::Lumen) * parameters.IntensityScale *
           ComputePrismGain(beam) * (beam.kind == LightSourceKind::Glow ? 5 : 1) *
           (1 - zoomRange * parameters.Zoom / 2);
}

}  // namespace

FillLightingRenderer::FillLightingRenderer(RenderResources& resources)
    : resources(resources),
      averageColors(resources.renderer.CreateTexture(
          {.flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
           .format = Format::Rgba16Float,
           .width = FillClusters::maxCount,
           .height = 1,
           .name = "Cluster Average Color"})) {}

void FillLightingRenderer::Clear() {
    points.clear();
    // Update compares with the emitters of the last frame, so this may run only once a frame: a
    // second call would replace them with an empty list.
    emitters.swap(earlierEmitters);
    emitters.clear();
}

void FillLightingRenderer::AddFixture(const Model::Base::LightingFixture& fixture) {
    const auto& placement = fixture.GetSceneTransformation();
    const bool isMoving = fixture.GetEffectiveMotionFixture() || fixture.Parts.GetCount() > 1;
    // A still fixture is clustered by the spot 5 metres along its negative y axis. A moving one is
    // clustered by its own position, so that its aim does not change the points and force a new
    // clustering.
    const Vector3f ahead = placement.GetRow(1).Normalized() * (isMoving ? 0 : -throwDistance);
    AddPoint({placement.GetTranslation() + ahead, 1, isMoving});
}

void FillLightingRenderer::AddBeam(const FillBeam& beam) {
    const auto& transform = beam.state.Parameters.Transform;
    const Vector3f direction = transform.TransformVector(beam.state.Direction).Normalized();
    // The emitter belongs to the newest point, so one has to be there already: with none, the
    // index would wrap around. Its place follows the current direction, unlike the point of a
    // moving fixture.
    emitters.push_back(
        {.point = uint32_t(points.size() - 1),
         .place = transform.TransformPoint(beam.state.Center) + direction * throwDistance,
         .share = {.lumens = GetFillColor(beam) * ComputeFillFlux(beam), .slice = beam.slice},
         .picture = beam.images,
         .revision = beam.imageRevision});
}

// Adds its own point, with a weight of at least 0.01, so that a dark panel still counts when the
// clusters are shared out.
void FillLightingRenderer::AddPanel(const BodyRenderInstance& panel) {
    const PanelEmission emission = panel.GetPanelEmission();
    const Model::Base::Object& object = *panel.description.object;
    const bool isMoving = object.GetEffectiveMotionFixture();
    const Vector3f place = panel.bounds.centre + emission.direction * throwDistance;
    // One that moves is clustered by where it rests, and so not anew in every frame.
    AddPoint({isMoving ? object.GetSceneTransformation().GetTranslation() : place,
              std::max(emission.weight, 0.01f), isMoving});
    // A brightness of 100 gives about 1257 lumens. A panel that gives no light still adds its
    // emitter, with 0.
    const float lumens = emission.picture && panel.affectsLight
                             ? 4 * std::numbers::pi_v<float> * emission.brightness
                             : 0;
    // The region size also tells panels from beams later: above 0, IsPanel holds.
    emitters.push_back({.point = uint32_t(points.size() - 1),
                        .place = place,
                        .share = {.lumens = {lumens, lumens, lumens},
                                  .region = emission.region,
                                  .regionSize = emission.regionSize},
                        .picture = emission.picture});
}

void FillLightingRenderer::Update(CommandBuffer& commands) {
    // The comparison includes the order, so adding the same points in another order clusters them
    // anew.
    if (points != clusteredPoints) {
        clustering = FillClusters(points);
        clusteredPoints = points;
    }
    clusters = {};
    UpdateClusterPositions();
    // Has to come before the comparison below, as it sets the cluster in each share, which both
    // LooksLike and the draws use.
    AddKnownColors();
    // A single panel causes a redraw in every frame, as LooksLike is false for it.
    if (!hasTexels || !std::ranges::equal(emitters, earlierEmitters, &Emitter::LooksLike))
        RenderClusterColors(commands);
}

void FillLightingRenderer::UpdateClusterPositions() {
    std::array<uint32_t, FillClusters::maxCount> moving{};
    for (const Emitter& emitter : emitters) {
        // One place that is not finite would spoil the mean of its whole cluster.
        if (!points[emitter.point].isMoving || !emitter.place.IsFinite())
            continue;
        const uint32_t index = clustering.clusterOfPoint[emitter.point];
        clusters[index].position += emitter.place;
        ++moving[index];
    }
    for (size_t index = 0; index < clustering.centres.size(); ++index) {
        Vector3f& position = clusters[index].position;
        // Moving beams that land at x = 2 and x = 6 put their cluster at 4. One without such
        // emitters keeps the centre from the clustering.
        position = moving[index] > 0 ? position / float(moving[index]) : clustering.centres[index];
    }
}

void FillLightingRenderer::AddKnownColors() {
    for (Emitter& emitter : emitters) {
        Share& share = emitter.share;
        share.cluster = clustering.clusterOfPoint[emitter.point];
        // A value that is not finite would spread through the sum of the cluster, and a NaN would
        // also never equal that of the last frame.
        if (!share.lumens.IsFinite())
            share.lumens = {};
        if (!emitter.picture)
            clusters[share.cluster].lumens += share.lumens;
    }
}

// Neighbours with their images in one array become one draw.
void FillLightingRenderer::RenderClusterColors(CommandBuffer& commands) {
    hasTexels = true;
    RenderOutputDescriptor output;
    output.colors[0].texture = averageColors;
    RenderCommandEncoder encoder(commands, output);
    encoder.SetAllowInstancing(true);
    encoder.SetUserDataSize(sizeof(Share));
    // Emitters of one cluster share a texel, so their light has to add up there.
    encoder.SetAdditiveBlending();
    encoder.bound.vertexProgram = resources.GetProgram(Shaders::FillLightClusterVS);
    const Program* const ofPanel = resources.GetProgram(Shaders::FillLightClusterBodyFS);
    const Program* const ofBeam = resources.GetProgram(Shaders::FillLightClusterLightSourceFS);
    for (const Emitter& emitter : emitters) {
        if (!emitter.picture || emitter.share.lumens == Vector3f())
            continue;
        Share share = emitter.share;
        // Scales a copy, so the emitter keeps its lumens. 10000 of them become about 6.1, and
        // BindClusters passes on the inverse for the way back.
        share.lumens = share.lumens * texelsPerLumen;
        std::memcpy(encoder.userData.data(), &share, sizeof share);
        encoder.bound.fragmentProgram = emitter.IsPanel() ? ofPanel : ofBeam;
        encoder.bound.textures[0] = emitter.picture;
        encoder.Draw(Platform::Graphics::Primitive::TriangleStrip, 4);
    }
}

void FillLightingRenderer::BindClusters(RenderCommandEncoder& encoder, float fillLevel) const {
    const struct {
        uint32_t count;
        float level, lumensPerTexel;
        decltype(FillLightingRenderer::clusters) clusters;
    } block{uint32_t(clustering.centres.size()), fillLevel, 1 / texelsPerLumen, clusters};
    // The three values at the front take 12 bytes, and the alignment of the clusters pads them to
    // 16. Each cluster holds two vectors aligned to 16 bytes, hence 32.
    static_assert(sizeof block == 16 + 32 * FillClusters::maxCount);
    encoder.bound.textures[5] = averageColors;
    encoder.bound.fragmentParameters4 = encoder.WriteParameters(block);
}

}  // namespace UI::Gx
