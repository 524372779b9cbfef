/*
 * Records the draws by which groups of lights shade surfaces, show their lenses and light the
 * haze. A draw takes its lights from the light list bound for the group, and its program from the
 * group's category, the shadow filter and, for haze, the view. Surfaces go through Shade, which
 * leaves the geometry to a callback; lenses go through DrawApertures, which restores the caller's
 * state. BindHaze must come before the volumetric draws, as it binds their parameters and noise
 * and notes which program variant the smoke needs. Haze too costly for one draw is cut by
 * ForEachVolumetricJob into tiles and ranges of samples.
 */
#include "UI/Gx/Lights/LightPasses.h"

#include <algorithm>
#include <cmath>

#include "Model/Base/Fixtures/Rotations.h"
#include "UI/Gx/Lights/AtmosphericLight.h"
#include "UI/Gx/Lights/LaserBeams.h"
#include "UI/Gx/Lights/LightBeamInstance.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Platform::Graphics::Primitive;
using ApertureModes = LightSourceCategory::ApertureModes;
using Kinds = LightSourceCategory::Kinds;

struct LightPasses::SurfacePrograms {
    const ShaderProgram &beam, &omni;
    // If false, Shade passes over groups of lasers.
    bool forLasers = true;
};

namespace {

// The choices among the defines of Lights/Beam.glsl.
enum BeamVariant : size_t {
    // The values are handed to GetProgram as the choice of a define, so their order matters.
    maskedAperture,
    multiAperture,
    laserAperture,
    // Shares its value with the laser, which is free in the haze programs because lasers have
    // their own there.
    anyAperture = laserAperture
};

// Two triangles for each tile.
constexpr uint32_t tileVertices = 6 * LightClusters::tiles;
constexpr uint32_t tubeVerticesOfCell = 6 * 10;  // as ApertureTubeEmissiveVS has its sides

// Made at the first call and kept, so that later laser draws share one layout.
const Core::Types::Ref<VertexLayout>& GetLaserLayout() {
    static const Core::Types::Ref<VertexLayout> layout = [] {
        VertexElementDescriptor descriptor;
        descriptor.streams[0] = {
            {{.count = 4},
             {.count = 2,
              .semantic = Semantic::TexCoord,
              .offset = offsetof(LaserBeamVertex, otherEdge)},
             {.count = 3, .semantic = Semantic::Color, .offset = offsetof(LaserBeamVertex, color)}},
            sizeof(LaserBeamVertex)};
        return new VertexLayout(descriptor);
    }();
    return layout;
}

}  // namespace

// Calls `draw` once for each group that passes the test, so what the groups add has to be summed
// by the caller's blending. The vertex program is left as it was, and `draw` must keep the
// fragment program and the light list that are set here.
void LightPasses::Shade(const SurfacePrograms& programs, const std::function<void()>& draw) {
    const auto filter = size_t(lights.GetShadowFilter());
    for (const LightSourceGroup& group : lights.GetGroups()) {
        const LightSourceCategory& category = group.category;
        if (!group.HasEmittingLights() || (category.kind == Kinds::Laser && !programs.forLasers))
            continue;
        // The aperture mode is asked first: a laser gets its own variant only if it is masked.
        const BeamVariant variant = category.apertureMode != ApertureModes::Masked ? multiAperture
                                    : category.kind == Kinds::Laser                ? laserAperture
                                                                                   : maskedAperture;
        encoder.bound.fragmentProgram =
            category.IsOmni()
                ? resources.GetProgram(programs.omni, {category.kind == Kinds::PixelTube, filter})
                : resources.GetProgram(programs.beam, {variant, category.hasBarnDoors, filter});
        encoder.bound.lightList = group.lightList;
        draw();
    }
}

void LightPasses::DrawDeferredLights() {
    encoder.bound.vertexProgram = resources.GetProgram(Shaders::LightTilesVS);
    Shade({Shaders::DeferredBeamLightShadingFS, Shaders::DeferredOmniLightShadingFS},
          [&] { encoder.Draw(Primitive::Triangles, tileVertices); });
}

void LightPasses::ShadeTransparentBody(const std::function<void()>& draw) {
    Shade({Shaders::TransparentBeamShadingFS, Shaders::TransparentOmniShadingFS}, draw);
}

// Without lasers, which are drawn far brighter than they are.
void LightPasses::ShadeHeatmap(const std::function<void()>& draw) {
    Shade({Shaders::HeatmapBeamShadingFS, Shaders::HeatmapOmniShadingFS, false}, draw);
}

void LightPasses::DrawApertureGBuffer() {
    DrawApertures(false);
}

void LightPasses::DrawApertureEmissive() {
    DrawApertures(true);
}

// One draw for each group: the vertex programs make the shapes from its cells.
void LightPasses::DrawApertures(bool emissive) {
    // A copy, as `bound` below is a reference to the live record. The last line puts it back, with
    // the programs and the light list.
    const DrawRecord earlier = encoder.bound;
    encoder.ResetState();
    DrawRecord& bound = encoder.bound;
    // The reset cleared the stencil as well, which the caller's pass still needs.
    bound.stencil = earlier.stencil;
    bound.stencilReference = earlier.stencilReference;
    bound.depthCompare = DepthCompare::LessOrEqual;
    bound.depthBias = -8;  // in front of the glass, too
    bound.slopeScaledDepthBias = -2;
    if (emissive)
        encoder.SetAdditiveBlending();
    for (const LightSourceGroup& group : lights.GetGroups()) {
        // Dark lenses belong in the G-buffer, but add nothing to the emissive pass. The test is
        // `isLit` rather than `emits`, since a lens may glow without throwing light.
        if (!group.lightList || group.cellCount == 0 ||
            (emissive && std::ranges::none_of(group.members, &LightInstance::isLit)))
            continue;
        bound.lightList = group.lightList;
        // Spheres and tubes have no part in the G-buffer pass; they are drawn when emissive.
        if (!group.category.IsOmni()) {
            bound.vertexProgram = resources.GetProgram(Shaders::ApertureVS);
            bound.fragmentProgram = emissive ? resources.GetProgram(Shaders::ApertureEmissiveFS)
                                             : resources.GetProgram(Shaders::ApertureGBufferFS);
            // Two triangles for each cell: a group with 7 cells draws 42 vertices.
            encoder.Draw(Primitive::Triangles, 6 * group.cellCount);
        } else if (emissive) {
            bound.vertexProgram = resources.GetProgram(Shaders::ApertureTubeEmissiveVS);
            bound.fragmentProgram = resources.GetProgram(Shaders::ApertureTubeEmissiveFS);
            encoder.Draw(Primitive::Triangles, tubeVerticesOfCell * group.cellCount);
        }
    }
    bound = earlier;
}

void LightPasses::BindHaze(const VolumetricParameters& haze) {
    // Kept for DrawVolumetricLights, which chooses its program by it.
    hasSeveralSmokeBoxes = haze.SmokeCount > 1;
    // The haze stays in this block for the whole pass; what differs between draws goes into
    // `fragmentParameters4`.
    encoder.bound.fragmentParameters3 = encoder.WriteParameters(haze);
    encoder.bound.textures[1] = resources.GetVolumetricNoise();
    encoder.bound.textures[7] = resources.GetBlueNoise();
    encoder.SetAdditiveBlending();
}

void LightPasses::DrawVolumetricLights(const LightSourceGroup& group, const RenderView& view,
                                       const VolumetricJob* job) {
    const LightSourceCategory& category = group.category;
    const auto filter = size_t(lights.GetShadowFilter());
    const bool transparency = view.transparencyPresent;
    // Long cells are always resolved. Compact ones are only in offline views that don't ask to
    // merge them; otherwise they take the `anyAperture` variant.
    const bool resolvesCells = category.apertureMode == ApertureModes::Long ||
                               (view.options.IsOffline() && !view.options.mergeCellsOffline);
    const BeamVariant variant = category.apertureMode == ApertureModes::Masked ? maskedAperture
                                : resolvesCells                                ? multiAperture
                                                                               : anyAperture;
    DrawRecord& bound = encoder.bound;
    bound.vertexProgram = resources.GetProgram(Shaders::LightTilesVS);
    bound.fragmentProgram =
        category.IsOmni()
            ? resources.GetProgram(
                  Shaders::VolumetricOmniLightingFS,
                  {transparency, category.kind == Kinds::PixelTube, hasSeveralSmokeBoxes, filter})
            : resources.GetProgram(
                  Shaders::VolumetricBeamLightingFS,
                  {transparency, variant, category.hasBarnDoors, hasSeveralSmokeBoxes, filter});
    bound.lightList = group.lightList;
    // Without a job the range is open, from sample 0 with no practical end.
    const std::array samples =
        job ? std::array{job->firstSample, job->sampleCount} : std::array{0, INT32_MAX};
    bound.fragmentParameters4 = encoder.WriteParameters(samples);
    if (job)
        encoder.SetScissor(job->area);
    encoder.Draw(Primitive::Triangles, tileVertices);
}

void LightPasses::DrawVolumetricLasers(const LightSourceGroup& group, const RenderView& view) {
    DrawRecord& bound = encoder.bound;
    bound.vertexProgram = resources.GetProgram(Shaders::VolumetricLaserLightingVS);
    bound.fragmentProgram =
        resources.GetProgram(Shaders::VolumetricLaserLightingFS,
                             {view.transparencyPresent, size_t(lights.GetShadowFilter())});
    bound.lightList = group.lightList;
    for (const LightInstance* light : group.members) {
        // The cast is unchecked, so this may be called only for groups whose members are
        // LightBeamInstance.
        const Model::Base::LightBeamState& state =
            static_cast<const LightBeamInstance*>(light)->GetState();
        if (!light->emits || !state.LaserFrame)
            continue;
        // The angle is a divisor below; the lower limit keeps the quotient finite for a beam that
        // is closed to nothing.
        const float angle =
            std::max(state.Parameters.GetZoomedAngle(&Model::Base::BeamProfile::CutoffAngle), 0.1f);
        LaserGeometry geometry =
            BuildLaserBeams(*state.LaserFrame, state.Parameters.Media,
                            laserBeamWidth / (angle * Model::Base::radiansPerDegree),
                            view.laserFlicker, view.timeStamp);
        if (geometry.vertices.empty())
            continue;
        // Moves the vertices away. The two counts stay in `geometry` and are still read below.
        encoder.SetImmediateVertices(std::move(geometry.vertices), GetLaserLayout());
        const auto draw = [&](bool areRays, uint32_t count, uint32_t first) {
            const struct {
                // The whole group's list is bound, so the slot tells the shader which of its
                // lights these vertices belong to.
                uint32_t slot, isRay;
                float beamWidth;
            } parameters{light->slot, areRays, laserBeamWidth};
            bound.fragmentParameters4 = encoder.WriteParameters(parameters);
            if (count > 0)
                encoder.Draw(Primitive::Triangles, count, first);
        };
        draw(true, geometry.rayVertices, 0);
        // The sheets lie behind the rays in the same buffer: after 600 ray vertices, they start at
        // vertex 600.
        draw(false, geometry.sheetVertices, geometry.rayVertices);
    }
    // Lets go of the last light's vertices, so that later draws don't find them bound.
    bound.immediate = {};
}

void LightPasses::ForEachVolumetricJob(const LightSourceGroup& group, const RenderView& view,
                                       Core::Types::Composite::Vector2i size,
                                       const std::function<void(const VolumetricJob&)>& function) {
    // If each light reached every pixel, a job would still take the device well under a second.
    constexpr double maxEmittersOfSample = 8;  // as Haze/Sampling.glsl has it
    const double jobCost = view.options.offlineQualityLevel == 0 ? 2e9 : 8e9;
    const double emitters = group.category.cellClass > 1 ? maxEmittersOfSample : 1;
    // What one job may hold, as pixels times samples. Two lights with several cells at level 0
    // leave 2e9 / (2 × 8) = 1.25e8. A group without emitting lights counts as one, against a
    // division by zero.
    const double room = jobCost / (std::max(group.CountEmittingLights(), 1u) * emitters);
    const int32_t total = std::max(view.options.offlineVolumetricSamples, 1);
    // Prefers whole images with fewer samples. At 1920 × 1080 that room allows 60 samples; with
    // 256 in total they make five batches. At least 8 are taken, or the total if it is smaller,
    // which also keeps the lower bound of the clamp from passing the upper.
    const auto samples =
        int32_t(std::clamp(room / size.x / size.y, std::min(8.0, double(total)), double(total)));
    // The room left for pixels, as a square: 1.25e8 / 60 gives a side of 1443, so 1920 × 1080
    // takes two tiles. With 100 such lights the samples stay at 8 and the side shrinks to 559
    // instead.
    const auto tileSize = int32_t(std::sqrt(room / samples));
    for (int32_t y = 0; y < size.y; y += tileSize) {
        for (int32_t x = 0; x < size.x; x += tileSize) {
            // A tile gets its batches one after another before the next begins. Tiles at the right
            // and lower edges are cut to the image.
            for (int32_t first = 0; first < total; first += samples)
                function({{x, y, std::min(tileSize, size.x - x), std::min(tileSize, size.y - y)},
                          first,
                          samples});
        }
    }
}

}  // namespace UI::Gx
