/*
 * Draws the light that smoke scatters, at full, half or quarter resolution depending on the group
 * of lights, and adds it to the light of the frame. Update hands the atmosphere the smoke and the
 * phase that the drawing then uses. Render draws the reduced layers, adds quarter to half and half
 * to full, and then draws the full layer on top. With transparent bodies, the haze in front of
 * them is gathered in separate targets, which AddInFrontOfTransparency adds later, so it must
 * follow Render in the same frame.
 */
#include "UI/Gx/Viewport/Haze.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "UI/Gx/Lights/FillLightingRenderer.h"
#include "UI/Gx/Lights/LightPasses.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Shaders.h"
#include "UI/Gx/Viewport/ScenePass.h"
#include "UI/Gx/Viewport/ScreenPasses.h"

namespace UI::Gx {

namespace {

constexpr float phasePerSecond = 3, maxPhase = 30000;

}  // namespace

// The targets of one resolution
struct Haze::Layer {
    Resolution resolution;
    FrameSizes::Size size;
    TextureHandle haze, frontHaze, scratch;  // the second only with transparent bodies
    TextureHandle depth, depthCopy, transparentDepth;

    // The pass has depth bound as its own target while its shaders read depth too, so they get the
    // copy where the layer has one.
    const TextureHandle& GetReadableDepth() const { return depthCopy ? depthCopy : depth; }
};

// Draws lights into a layer.
class Haze::Pass : public ScenePass {
public:
    Pass(const FrameContext& frame, const Layer& layer, const RenderOutputDescriptor& output,
         const VolumetricParameters& haze,
         std::source_location recorder = std::source_location::current())
        : ScenePass(frame, output, layer.depth, layer.size, recorder),
          lights(frame.scene.GetLightSources(), frame.resources, *this) {
        // The slots are fixed: depth first and transparent depth third. The latter may be null.
        bound.textures = {layer.GetReadableDepth(), nullptr, layer.transparentDepth};
        lights.BindHaze(haze);
    }

    void DrawVolumetricFillLight(const FrameContext& frame) {
        if (!frame.camera.HasFillLight())
            return;
        frame.scene.GetFillLighting().BindClusters(*this, frame.camera.fillLevel);
        AddOverViewport(frame.resources.GetProgram(Shaders::VolumetricFillLightingFS,
                                                   {frame.view.transparencyPresent}));
    }

    LightPasses lights;
};

// Offline frames and lasers get every pixel. Otherwise the cell class decides: at preset 2 a class
// of 3 or more goes to the quarter layer and smaller ones to the half layer, while preset 4 asks
// for 5. A preset outside the table, also a negative one, which becomes huge as unsigned, means
// half.
Haze::Resolution Haze::GetResolution(const LightSourceGroup& group, const RenderOptions& options) {
    if (options.IsOffline() || group.category.kind == LightSourceCategory::Kinds::Laser)
        return Resolution::Full;
    constexpr uint32_t firstSmallClassByPreset[] = {2, 3, 3, 3, 5};
    const auto preset = uint32_t(options.qualityPreset);
    const bool isSmall = preset < std::size(firstSmallClassByPreset) &&
                         group.category.cellClass >= firstSmallClassByPreset[preset];
    return isSmall ? Resolution::Quarter : Resolution::Half;
}

// Tells whether a layer has anything to draw, by the same two tests that the drawing loops apply
// to each group. They must stay alike, or a layer would be skipped although it has lights.
bool Haze::HasLights(const FrameContext& frame, Resolution resolution) {
    return std::ranges::any_of(frame.scene.GetLightSources().GetGroups(),
                               [&](const LightSourceGroup& group) {
                                   return GetResolution(group, frame.view.options) == resolution &&
                                          group.HasEmittingLights();
                               });
}

// The full layer has the requested size, the others a half and a quarter of the volumetric one. If
// both sizes are 1280 by 720, that makes 640 by 360 and 320 by 180. The full layer has no scratch
// texture, as only the reduced ones are blurred.
Haze::Layer Haze::GetLayer(const FrameContext& frame, Resolution resolution) {
    const RenderTargets& t = frame.targets;
    Layer layer{.resolution = resolution,
                .size = frame.sizes.requested,
                .haze = t.light,
                .frontHaze = t.frontHaze,
                .depth = t.depth,
                .depthCopy = t.depthCopy,
                .transparentDepth = t.transparentDepth};
    if (resolution == Resolution::Half)
        layer = {.resolution = resolution,
                 .size = Divide(frame.sizes.volumetric, 2),
                 .haze = t.halfHaze,
                 .frontHaze = t.halfFrontHaze,
                 .scratch = t.halfScratch,
                 .depth = t.halfDepth,
                 .depthCopy = t.halfDepthCopy,
                 .transparentDepth = t.halfTransparentDepth};
    else if (resolution == Resolution::Quarter)
        layer = {.resolution = resolution,
                 .size = Divide(frame.sizes.volumetric, 4),
                 .haze = t.quarterHaze,
                 .frontHaze = t.quarterFrontHaze,
                 .scratch = t.quarterScratch,
                 .depth = t.quarterDepth,
                 .depthCopy = t.quarterDepthCopy,
                 .transparentDepth = t.quarterTransparentDepth};
    // A null texture here is how the other methods know that there is no haze in front to draw,
    // blur or add.
    if (!frame.view.transparencyPresent)
        layer.frontHaze = nullptr;
    return layer;
}

void Haze::Update(const FrameContext& frame, float seconds, float sampleShift) {
    // At an EffectRate of 1 the phase grows by 3 a second, so a live view starts again from 0
    // after 10000 seconds. An offline frame takes its phase from its time stamp alone and thus
    // does not depend on the frames before it. The negated comparison also catches NaN, which
    // would otherwise never leave the sum.
    const float rate = frame.scene.GetProject().RenderingSettings->EffectRate * phasePerSecond;
    if (frame.view.options.IsOffline())
        effectPhase = frame.view.timeStamp / 1000.0f * rate;
    else if (effectPhase += seconds * rate; !(effectPhase <= maxPhase))
        effectPhase = 0;
    atmosphere.Update(frame.scene.GetSmokeBoxes(), effectPhase, sampleShift, frame.view.options,
                      frame.view.volumetricQuality);
}

bool Haze::NeedsFullResolution(const FrameContext& frame) const {
    return frame.view.options.IsOffline() || HasLights(frame, Resolution::Full);
}

void Haze::Render(FrameContext& frame) const {
    if (!atmosphere.HasSmoke())
        return;
    // The transparent depth comes first, since the layers are shrunk from it and their passes read
    // it.
    if (frame.view.transparencyPresent)
        DrawTransparentDepth(frame);
    if (!frame.view.options.IsOffline())
        RenderReduced(frame);
    if (NeedsFullResolution(frame))
        RenderFullResolution(frame);
}

// The haze at quarter size is not missing here: RenderReduced has already added its front part to
// that of the half layer. The conditions match those in Render, so that only targets filled in
// this frame are read.
void Haze::AddInFrontOfTransparency(const FrameContext& frame) const {
    if (!atmosphere.HasSmoke())
        return;
    const Layer full = GetLayer(frame, Resolution::Full), half = GetLayer(frame, Resolution::Half);
    if (NeedsFullResolution(frame))
        CopyScaled(frame.GetCommands(), frame.resources, {full.frontHaze, full.size},
                   {full.haze, full.size}, CopyMode::Add);
    if (!frame.view.options.IsOffline())
        UpsampleBilateral(frame.GetCommands(), frame.resources, frame.view.transform,
                          {half.frontHaze, half.size}, {full.haze, full.size}, full.depth);
}

// At the largest size that the haze is drawn in
void Haze::DrawTransparentDepth(const FrameContext& frame) const {
    // A live frame without shining lasers draws no full layer, so half the size is enough.
    const Layer layer =
        GetLayer(frame, NeedsFullResolution(frame) ? Resolution::Full : Resolution::Half);
    RenderOutputDescriptor output;
    output.depth.texture = layer.transparentDepth;
    ScenePass pass(frame, output, nullptr, layer.size);
    frame.DrawScene(pass, PassKind::TransparentDepth);
}

void Haze::RenderReduced(const FrameContext& frame) const {
    const Layer full = GetLayer(frame, Resolution::Full), half = GetLayer(frame, Resolution::Half);
    const Layer quarter = GetLayer(frame, Resolution::Quarter);
    const auto addTo = [&](const Layer& larger, const Layer& layer, TextureHandle Layer::*target) {
        UpsampleBilateral(frame.GetCommands(), frame.resources, frame.view.transform,
                          {layer.*target, layer.size}, {larger.*target, larger.size}, larger.depth);
    };
    // The half layer is drawn even if no light belongs to it, because the quarter layer takes its
    // depth from it and is added to it. It must come first for a second reason: its pass starts
    // the haze anew and would wipe out what had been added.
    RenderLayer(frame, half, full);
    if (frame.camera.HasFillLight() || HasLights(frame, Resolution::Quarter)) {
        RenderLayer(frame, quarter, half);
        addTo(half, quarter, &Layer::haze);
        if (quarter.frontHaze)
            addTo(half, quarter, &Layer::frontHaze);
    }
    // The front haze of the half layer is not added here. It waits until the transparent bodies
    // are drawn, which would otherwise cover it.
    addTo(full, half, &Layer::haze);
}

// Takes the depths from the next larger layer, draws the groups that belong to this resolution,
// and blurs the result with regard to depth. The larger layer must therefore have its depth
// already.
void Haze::RenderLayer(const FrameContext& frame, const Layer& layer, const Layer& larger) const {
    if (frame.view.IsReflection())
        MarkReflectionPlanes(frame, layer.depth, layer.size);
    DownsampleDepth(frame.GetCommands(), frame.resources, {larger.depth, larger.size},
                    {layer.depth, layer.size}, layer.depthCopy);
    if (larger.transparentDepth)
        DownsampleDepth(frame.GetCommands(), frame.resources,
                        {larger.transparentDepth, larger.size},
                        {layer.transparentDepth, layer.size}, nullptr);

    RenderOutputDescriptor output;
    output.colors[0].texture = layer.haze;
    output.colors[1].texture = layer.frontHaze;
    Pass pass(frame, layer, output, atmosphere.GetParameters());
    // Fill light goes into one layer only, or it would count twice: this one in live frames, the
    // full one offline.
    if (layer.resolution == Resolution::Quarter)
        pass.DrawVolumetricFillLight(frame);
    for (const LightSourceGroup& group : frame.scene.GetLightSources().GetGroups()) {
        if (GetResolution(group, frame.view.options) == layer.resolution &&
            group.HasEmittingLights())
            pass.lights.DrawVolumetricLights(group, frame.view);
    }

    for (const TextureHandle& haze : {layer.haze, layer.frontHaze}) {
        if (haze)
            BlurBilateral(frame.GetCommands(), frame.resources, frame.view.transform,
                          {haze, layer.size}, layer.depth, layer.scratch);
    }
}

void Haze::RenderFullResolution(FrameContext& frame) const {
    const Layer layer = GetLayer(frame, Resolution::Full);
    // The haze target already holds the light of the frame and the reduced layers, so it is kept
    // and added to. The front target holds nothing of this frame yet.
    RenderOutputDescriptor output = KeepContents(layer.haze, nullptr);
    output.colors[1].texture = layer.frontHaze;
    // Each call opens a pass of its own and closes it before the submission, at which no encoder
    // may be open. Staged frames thus send their work in small portions.
    const auto draw = [&](const auto& record) {
        {
            Pass pass(frame, layer, output, atmosphere.GetParameters());
            record(pass.lights);
        }
        // From the second pass on, the front haze must survive as well. The lambda shares output
        // by reference, so this holds for all later passes.
        output.colors[1].load = LoadAction::Keep;
        frame.SubmitIfStaged();
    };
    const RenderView& view = frame.view;
    draw([](LightPasses&) {});  // clears the second target
    if (view.options.IsOffline())
        Pass(frame, layer, output, atmosphere.GetParameters()).DrawVolumetricFillLight(frame);
    // In a live frame only lasers pass this test, as the other groups were drawn in the reduced
    // layers. Offline all groups with shining lights do, and a staged frame splits those that are
    // not lasers further into jobs.
    for (const LightSourceGroup& group : frame.scene.GetLightSources().GetGroups()) {
        if (GetResolution(group, view.options) != Resolution::Full || !group.HasEmittingLights())
            continue;
        if (group.category.kind == LightSourceCategory::Kinds::Laser)
            draw([&](LightPasses& lights) { lights.DrawVolumetricLasers(group, view); });
        else if (!view.options.IsStaged())
            draw([&](LightPasses& lights) { lights.DrawVolumetricLights(group, view); });
        else
            LightPasses::ForEachVolumetricJob(
                group, view, layer.size, [&](const VolumetricJob& job) {
                    draw([&](LightPasses& lights) {
                        lights.DrawVolumetricLights(group, view, &job);
                    });
                });
    }
}

}  // namespace UI::Gx
