/*
 * Draws a view either lit, with haze, post-processing and overlays, or as a plan, and answers
 * picks on the same scene and targets. Render chooses the path and notes it in isLit. The lit path
 * keeps a fixed order: targets first, then light lists, then the haze level chosen from both, then
 * the sizes that follow from it, and only then the haze and the scene. GPU times measured around
 * lit frames feed the choice of level, so one frame influences later ones. Views of one project
 * find each other through the scene and split the device's time by their pixels.
 */
#include "UI/Gx/Viewport/ViewportRenderer.h"

#include <algorithm>
#include <cmath>

#include "Application/Settings/Configuration.h"
#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/Bodies/BodyRenderer.h"
#include "UI/Gx/Device/Renderer.h"
#include "UI/Gx/Lights/EnvironmentLighting.h"
#include "UI/Gx/Lights/LightSources.h"
#include "UI/Gx/Resources/FullScreenPass.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/PickList.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Scene/ReflectionPlanes.h"
#include "UI/Gx/Shaders.h"
#include "UI/Gx/Viewport/Canvas.h"
#include "UI/Gx/Viewport/LitScene.h"
#include "UI/Gx/Viewport/Picking.h"
#include "UI/Gx/Viewport/ScreenPasses.h"
#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Gx {

using Application::Translator;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector2i;
using Model::RealTime::RealTimeManager;

namespace {

constexpr uint32_t sampleCount = 4;
// At a scale factor of 1.5 a view can still be multisampled; at 2.0 it no longer is.
constexpr float scaleTooFineToMultisample = 1.95f;
constexpr int32_t firstAnisotropicPreset = 4;
// Scales the label font to a size of 13: if labelFontSize were 26, this would be 0.5.
constexpr float textScale = 13.0f / RenderResources::labelFontSize;

// Colour and depth are attached to the same pass and must agree in their sample count, so one
// unsupported format rules out multisampling for the pair. It runs from the constructor, so a
// device that lacks support logs once per colour format and renderer, not in every frame.
bool CheckMultisampling(Renderer& renderer, Format color, const String& warning) {
    const bool works = renderer.SupportsMultisample(color, sampleCount) &&
                       renderer.SupportsMultisample(Format::Depth32, sampleCount);
    if (!works)
        Core::Log::Write(Core::Log::warning, U"UI::Gx::ViewportRenderer::Create", warning);
    return works;
}

bool IsEmpty(const RenderView& view) {
    return view.pixelRectangle.width <= 0 || view.pixelRectangle.height <= 0;
}

void CopyHdrImage(const FrameContext& frame, const TextureHandle& output) {
    const Region light(frame.targets.light, frame.sizes.requested);
    DrawFullScreenPass(frame.GetCommands(), frame.resources,
                       {.program = frame.resources.GetProgram(Shaders::HDROutputFS),
                        .inputs = {light.texture},
                        .target = output,
                        .parameters = AsParameters(RegionMapping(light))});
}

// What the haze takes in the view that the lists were updated for, in a unit of its own.
uint32_t GetVolumetricCost(const LightSources& lights) {
    // Weighs each light entry by the kind of its group: 100 entries of beams and 20 of omnis give
    // 100 * 3 + 20 * 5 = 400. Groups without emitting lights add nothing. The entries are those of
    // the last UpdateLightLists, so that call has to come first.
    constexpr uint32_t beamCost = 3, omniCost = 5;  // in one tile
    uint32_t cost = 0;
    for (const LightSourceGroup& group : lights.GetGroups()) {
        if (group.HasEmittingLights())
            cost += group.lightList->CountClusterLightEntries() *
                    (group.category.IsOmni() ? omniCost : beamCost);
    }
    return cost;
}

}  // namespace

// Starting simulationTime at the present time keeps the first lit frame from seeing all the time
// since zero as one step.
ViewportRenderer::ViewportRenderer(Model::Base::Project& project, RenderResources& resources)
    : resources(resources),
      scene(ProjectRenderer::Get(project, resources.renderer, resources)),
      canMultisample(
          CheckMultisampling(resources.renderer, Format::Bgra8Srgb, U"SDR MSAA not supported")),
      canMultisampleHdr(
          CheckMultisampling(resources.renderer, Format::Rgba16Float, U"HDR MSAA not supported")),
      targets(resources.renderer),
      postProcessing(resources),
      timing(resources.renderer),
      simulationTime(RealTimeManager::GetTimeOrZero()),
      textRenderer(resources, PrimitiveRenderer::Flavour::Scene) {
    scene.AddView(*this);
}

ViewportRenderer::~ViewportRenderer() {
    // GetTimeShare of the other views reads the targets of each view in the scene's list. This
    // body runs before the members are destroyed, so the view has left the list while its targets
    // still exist.
    scene.RemoveView(*this);
}

bool ViewportRenderer::Render(const TextureHandle& output, RenderView& view,
                              const RenderCamera& camera, const RenderOptions& options,
                              const OverlayCallback& overlay) {
    if (IsEmpty(view))
        return false;
    // The renderer is shared through the resources, so each call sets this anew for its own
    // preset; presets of 4 and up turn it on.
    resources.renderer.filterMaterialsAnisotropically =
        options.qualityPreset >= firstAnisotropicPreset;
    view.options = options;
    view.transparencyPresent = false;
    view.SetCamera(camera);
    FrameContext frame(resources, scene, targets, view, camera);
    // Set before the frame is drawn, because GetTimeShare counts only lit views and has to find
    // this one among them.
    isLit = view.IsLit();
    if (!view.IsLive())
        quality.Rest();
    if (!isLit)
        return RenderPlan(frame, output, overlay);

    // Kept to notice whether the targets are made anew during this frame.
    const uint32_t generation = targets.GetGeneration();
    timing.BeginFrame();
    const bool isDrawn = RenderLit(frame, output, overlay);
    InsertTimestamp(frame.GetCommands(), Timestamp::End);
    frame.Submit();
    // A frame that failed, is offline or had its targets remade says little about the usual cost,
    // so it is not marked as a valid measurement. EndFrame is still called for it, to close what
    // BeginFrame opened.
    timing.EndFrame(isDrawn && !options.IsOffline() && generation == targets.GetGeneration());
    return isDrawn;
}

// Returns false as soon as targets or a scene pass fail; Render then still submits what was
// recorded and ends the timing.
bool ViewportRenderer::RenderLit(FrameContext& frame, const TextureHandle& output,
                                 const OverlayCallback& overlay) {
    RenderView& view = frame.view;
    const RenderOptions& options = view.options;
    const float seconds = AdvanceClock();
    frameRate.CountFrame(Core::Clock::GetMilliseconds());
    PrepareScene(frame);
    InsertTimestamp(frame.GetCommands(), Timestamp::Prepared);

    const FrameSizes::Size internal = FrameSizes::GetInternalSize(view.GetPixelSize(), options);
    if (!UpdateNativeTargets(frame) ||
        !targets.UpdateInternal(frame.GetCommands(), {internal, options.IsOffline(), view.hdrOutput,
                                                      !scene.GetReflectionPlanes().empty()}))
        return false;
    // Must precede ChooseLevel, which takes the light cost from these lists, and must follow
    // UpdateInternal, since the level also depends on the internal size.
    scene.GetLightSources().UpdateLightLists(view.transform);  // the level heeds what is in view
    view.volumetricQuality = ChooseLevel(options);
    // Replaces the sizes of the last lit frame only now, because ChooseLevel has just passed their
    // width on as previousWidth.
    frame.sizes = sizes = FrameSizes::ForLevel(internal, view.volumetricQuality);
    haze.Update(frame, seconds);
    if (!(options.IsStaged() ? RenderStill(frame) : RenderLitScene(frame, haze)))
        return false;
    // An HDR image gets the plain light of the scene: returning here skips post-processing, the
    // heat map, the overlay and the statistics.
    if (view.purpose == RenderPurpose::HdrImage) {
        CopyHdrImage(frame, output);
        return true;
    }

    Canvas(frame, output)
        .DrawOver(
            [&](const TextureHandle& target) {
                postProcessing.Develop({frame.GetCommands(), targets, sizes, view, frame.camera},
                                       target, seconds);
                RenderHeatmap(frame, target);
            },
            [&](RenderCommandEncoder& encoder) {
                if (overlay)
                    overlay(encoder);
                DrawStatistics(encoder, view);
            });
    return true;
}

// The mean of some pictures that lie parts of a pixel apart: in a single one the tubes of trusses,
// and all else that is finer than a pixel, break into dots. They share the samples of the haze.
bool ViewportRenderer::RenderStill(FrameContext& frame) {
    // Each column and each row of a 4 by 4 grid within the pixel is used once, so edges near the
    // horizontal and the vertical both get four steps.
    constexpr Vector2f offsets[] = {
        {-0.125f, -0.375f}, {0.375f, -0.125f}, {-0.375f, 0.125f}, {0.125f, 0.375f}};
    constexpr int32_t count = std::size(offsets);
    const Vector2i size = sizes.requested;
    const Region light(targets.light, size);
    const Region mean(
        resources.renderer.CreateTexture(
            {.flags = TextureDescription::ShaderResource | TextureDescription::RenderTarget,
             .format = Format::Rgba32Float,
             .width = uint32_t(size.x),
             .height = uint32_t(size.y),
             .name = "Mean of a still"}),
        size);
    if (!mean.texture)
        return false;
    // Each picture is multiplied by 0.25 and nothing is added, so the sum of the four is already
    // their mean.
    constexpr float share = 1.0f / count;
    const struct {
        float multiply[4], add[4];
        RegionMapping region;
    } parameters{{share, share, share, share}, {}, {light, mean}};

    RenderView& view = frame.view;
    int32_t& samples = view.options.offlineVolumetricSamples;
    // Splits the samples over the pictures: 64 become 16 for each, and 3 become 1 rather than 0.
    // It changes the view's own copy of the options, which Render writes afresh each time.
    samples = std::max(samples / count, 1);
    const Matrix4f projection = view.transform.projection;
    for (int32_t i = 0; i < count; ++i) {
        // A pixel is 2 / size wide in normalized device coordinates, so an offset of 0.375 at a
        // width of 1920 moves the picture by 0.75 / 1920. Each turn starts from the saved
        // projection, so the offsets do not pile up.
        view.transform.projection =
            projection *
            Matrix4f::FromTranslation({2 * offsets[i].x / size.x, 2 * offsets[i].y / size.y, 0});
        // No time passes between the pictures, as RenderLit has already advanced the haze by the
        // frame's seconds. The last argument runs through 0, 0.25, 0.5 and 0.75, a different one
        // for each picture.
        haze.Update(frame, 0, i * share);
        if (!RenderLitScene(frame, haze))
            return false;
        // The first picture overwrites the new texture, whose content is undefined until then; the
        // other three are added to it.
        DrawFullScreenPass(frame.GetCommands(), resources,
                           {.program = resources.GetProgram(Shaders::BilinearInterpolationMADFS),
                            .inputs = {light.texture},
                            .target = mean.texture,
                            .parameters = AsParameters(parameters),
                            .additive = i > 0});
        frame.SubmitIfStaged();
    }
    view.transform.projection = projection;
    // Puts the mean where a single picture would have left its light, so that the HDR copy and
    // post-processing need not know of the difference.
    CopyScaled(frame.GetCommands(), resources, mean, light);
    return true;
}

bool ViewportRenderer::RenderPlan(FrameContext& frame, const TextureHandle& output,
                                  const OverlayCallback& overlay) {
    PrepareScene(frame);
    if (!UpdateNativeTargets(frame))
        return false;
    const Canvas canvas(frame, output);
    canvas.DrawPlan();
    canvas.Finish(frame.GetCommands(), overlay);
    return true;
}

// A changed quality preset has to invalidate the lights before Prepare runs. Particle quads are
// built after it, and only for live views.
void ViewportRenderer::PrepareScene(const FrameContext& frame) {
    const RenderView& view = frame.view;
    if (view.IsLit() && scene.GetLightSources().SetQualityPreset(view.options.qualityPreset))
        scene.InvalidateLights();
    scene.Prepare(view.IsLive());
    if (!view.IsLive())
        return;
    RenderCommandEncoder uploads(frame.GetCommands(), {});
    scene.GetBodyRenderer().BuildParticleQuads(uploads, view);
}

bool ViewportRenderer::UpdateNativeTargets(const FrameContext& frame) {
    const RenderView& view = frame.view;
    const bool multisampled = view.multisampling && view.scaleFactor < scaleTooFineToMultisample &&
                              (view.hdrOutput ? canMultisampleHdr : canMultisample);
    return targets.UpdateNative(frame.GetCommands(),
                                {view.GetPixelSize(), multisampled, view.hdrOutput});
}

float ViewportRenderer::AdvanceClock() {
    const uint32_t now = RealTimeManager::GetTimeOrZero();
    // Unsigned subtraction stays right when the millisecond counter wraps: from 0xFFFFFFF0 to 0x10
    // it gives 32, thus 0.032 seconds.
    return (now - std::exchange(simulationTime, now)) / 1000.0f;
}

float ViewportRenderer::ChooseLevel(const RenderOptions& options) {
    // Fixed or offline quality takes the full level and leaves the adaptive state untouched.
    if (!options.adaptiveQuality || options.IsOffline())
        return 1;
    quality.Update({.preset = options.qualityPreset,
                    .ceiling = GetCeiling(),
                    .gpuTime = timing.GetSlowestRecentFrame(),
                    .timeShare = GetTimeShare(),
                    .lightCost = GetVolumetricCost(scene.GetLightSources()),
                    .previousWidth = sizes.requested.x});
    return quality.GetLevel();
}

// Depends on the internal targets, so within a lit frame it holds good only after UpdateInternal.
float ViewportRenderer::GetCeiling() const {
    return float(targets.GetInternalSize().y) / FrameSizes::maxHeight;
}

// Lit views share the device by their pixels.
double ViewportRenderer::GetTimeShare() const {
    const auto getPixels = [](const ViewportRenderer& view) {
        return double(view.targets.GetInternalSize().x) * view.targets.GetInternalSize().y;
    };
    double sum = 0, count = 0;
    bool areAllKnown = true;
    for (const ViewportRenderer* view : scene.GetViews()) {
        if (!view->isLit)
            continue;
        sum += getPixels(*view);
        areAllKnown &= getPixels(*view) > 0;
        ++count;
    }
    // Two lit views of 1920 x 1080 and 960 x 1080 get 2/3 and 1/3. A view that has not made its
    // targets yet has no pixels, and then all share equally, say 1/3 each for three. The count is
    // at least 1, as the calling view is in the list and lit.
    return areAllKnown ? getPixels(*this) / sum : 1 / count;
}

void ViewportRenderer::DrawStatistics(RenderCommandEncoder& encoder, const RenderView& view) {
    Support::PrimitiveBuffer::DrawState state;
    state.transform = view.GetPixelProjection();
    // Forces full opacity, whatever alpha the configured value has: 0x00FFFFFF becomes 0xFFFFFFFF.
    state.color =
        Color::FromArgb(0xFF000000 | view.configuration->DrawingInformationColor.GetValue());
    const auto write = [&](const String& text, float y) {
        resources.GetLabelFont().DrawTextRightAligned(
            texts, state, text, {view.logicalRectangle.width - 5.0f, y}, textScale);
    };
    const int32_t rate = frameRate.GetFramesPerSecond();
    const bool isAdaptive = view.options.adaptiveQuality;
    // Capped so that the percentage is relative to what this size can reach: with a ceiling of
    // 0.5, a level of 1 counts as 0.5 and shows as 100%.
    const float level = std::min(view.volumetricQuality, GetCeiling());
    if (view.statisticsShown)
        write(String::FormatWithInt(U"{0} x {1}, {2} FPS, {3}% {4}", sizes.requested.x)
                  .AppendInt(sizes.requested.y)
                  .AppendInt(rate)
                  .AppendInt(std::lround(level / GetCeiling() * 100))
                  .AddArgument(Translator::Translate(U"Navigator", U"Quality"))
                  .ToString(),
              5);
    if (view.warningsShown)
        write(FindWarning(view), 20);
    if (view.compactStatisticsShown) {
        state.color = Color::FromArgb(0xFF9BFF00);
        // Level and ceiling are shown in fiftieths: 0.6 and 0.8 read "30 / 40 det". Without
        // adaptive quality the format has a place for the rate alone, and the other two numbers do
        // not appear.
        write(
            String::FormatWithInt(isAdaptive ? String(U"{0} fps, {1} / {2} det") : U"{0} fps", rate)
                .AppendInt(std::lround(level * 50))
                .AppendInt(std::lround(GetCeiling() * 50))
                .ToString(),
            5);
    }
    encoder.BeginDrawList();
    textRenderer.Render(encoder, texts, view.outputColorMode);
}

// The first limit that the project passes; null for none.
String ViewportRenderer::FindWarning(const RenderView& view) const {
    if (haze.HasTooManySmokeBoxes())
        return Translator::Translate(U"Navigator", U"TooManySmokeObjects");
    if (scene.GetEnvironmentLighting().CountVisibleLights(view) > 1)
        return Translator::Translate(U"Navigator", U"TooManyHDRIs");
    if (scene.GetReflectionPlanes().size() > maxReflectionPlanes)
        return Translator::Translate(U"Navigator", U"TooManyReflectionPlanes");
    const Model::Base::FilterSet* liveFilter = scene.GetActiveLayerSet();
    // With no active layer set, a default Uuid stands in, so a view whose identifier is also the
    // default one gets no warning.
    if (view.filterIdentifier != (liveFilter ? liveFilter->Identifier : Core::Types::Uuid()))
        return Translator::Translate(U"Navigator", U"TooManyLiveFilters");
    return nullptr;
}

void ViewportRenderer::PickAtPoint(RenderView& view, const RenderCamera& camera, Pixel pixel,
                                   PickList& list) {
    FrameContext frame(resources, scene, targets, view, camera);
    if (BeginPick(frame, &list))
        Picking::PickAtPoint(frame, pixel);
}

void ViewportRenderer::PickInRectangle(RenderView& view, const RenderCamera& camera, Pixel from,
                                       Pixel to, PickList& list) {
    FrameContext frame(resources, scene, targets, view, camera);
    if (BeginPick(frame, &list))
        Picking::PickInRectangle(frame, from, to);
}

std::optional<Core::Types::Composite::Vector3f> ViewportRenderer::PickAtPixel(
    RenderView& view, const RenderCamera& camera, Pixel pixel) {
    FrameContext frame(resources, scene, targets, view, camera);
    if (!BeginPick(frame, nullptr))
        return {};
    // Unlike the two picks above, this one takes logical pixels: at a scale of 1.5, 101 becomes
    // 151.5 and is cut to 151.
    return Picking::PickAtPixel(
        frame, {int32_t(pixel.x * view.scaleFactor), int32_t(pixel.y * view.scaleFactor)});
}

// Empties the list before anything can fail, so a caller never reads the result of an earlier
// pick. A null list is also stored in the view, which replaces the one from a pick before.
bool ViewportRenderer::BeginPick(const FrameContext& frame, PickList* list) {
    if (list)
        *list = {};
    if (IsEmpty(frame.view))
        return false;
    frame.view.pickList = list;
    frame.view.SetCamera(frame.camera);
    scene.Prepare(false);
    return targets.UpdatePicking(frame.GetCommands(), frame.view.GetPixelSize());
}

}  // namespace UI::Gx
