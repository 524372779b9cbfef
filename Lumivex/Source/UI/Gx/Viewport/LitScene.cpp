/*
 * Lights the scene by deferred shading and gathers the result in the target `light`. Each view
 * writes its surfaces to the G-buffer, adds up the light that falls on them, then adds emission,
 * haze and transparent bodies. The same path runs once for each shown reflection plane with a
 * mirrored view, and then for the picture. All of these runs share one set of targets, so the
 * mirrored images are copied from `light` to `reflections` before the picture clears it. The
 * heatmap is a separate step that borrows `reflections`, so it has to come after the picture.
 */
#include "UI/Gx/Viewport/LitScene.h"

#include <algorithm>

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Views/RenderingSettings.h"
#include "UI/Gx/Bodies/BodyRenderer.h"
#include "UI/Gx/Lights/EnvironmentLighting.h"
#include "UI/Gx/Lights/FillLightingRenderer.h"
#include "UI/Gx/Lights/LightPasses.h"
#include "UI/Gx/Resources/FullScreenPass.h"
#include "UI/Gx/Resources/GaussianBlur.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Scene/ReflectionPlanes.h"
#include "UI/Gx/Shaders.h"
#include "UI/Gx/Viewport/FrameTiming.h"
#include "UI/Gx/Viewport/Haze.h"
#include "UI/Gx/Viewport/ScenePass.h"
#include "UI/Gx/Viewport/ScreenPasses.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2i;
using Core::Types::Composite::Vector3f;

namespace {

// The blur reaches about 7 * 4 = 28 pixels of the full picture.
constexpr int32_t frostRadius = 7;  // texels of a quarter of the size

// RenderDeferredFrame also runs for each reflection plane. Without the test, its timestamps would
// be inserted several times in one frame.
void MarkTime(const FrameContext& frame, Timestamp timestamp) {
    if (!frame.view.IsReflection())
        InsertTimestamp(frame.GetCommands(), timestamp);
}

// Writes the surfaces that the later full-screen passes read. The emissive target is attached only
// when some body emits; AddEmission asks the same question, so it does not read a target that this
// view left unwritten. The two tests must stay alike.
void RenderGBuffer(const FrameContext& frame) {
    const RenderTargets& targets = frame.targets;
    const bool hasEmission = frame.scene.GetBodyRenderer().HasEmissiveInstances();
    RenderOutputDescriptor output;
    output.colors[0].texture = targets.baseColor;
    output.colors[1].texture = targets.normals;
    output.colors[2].texture = targets.surface;
    output.colors[3].texture = hasEmission ? targets.emissive : nullptr;
    output.depth.texture = targets.depth;
    ScenePass pass(frame, output, targets.depth, frame.sizes.requested);
    frame.DrawScene(pass, PassKind::GBuffer);
    if (hasEmission)
        frame.DrawScene(pass, PassKind::GBufferEmissive);
    // The apertures go into the same pass, so that they and the bodies share one depth buffer.
    LightPasses(frame.scene.GetLightSources(), frame.resources, pass).DrawApertureGBuffer();
}

// Into the target `occlusion`, at half the size.
void RenderAmbientOcclusion(const FrameContext& frame) {
    const RenderTargets& targets = frame.targets;
    const Vector2i half = Divide(frame.sizes.requested, 2);
    DownsampleDepth(frame.GetCommands(), frame.resources, {targets.depth, frame.sizes.requested},
                    {targets.halfDepth, half}, targets.halfDepthCopy, DepthChoice::First);
    // Normals are picked, not averaged: a mean across an edge would belong to neither of the two
    // surfaces.
    DrawFullScreenPass(frame.GetCommands(), frame.resources,
                       {.program = frame.resources.GetProgram(Shaders::PointInterpolationFS),
                        .inputs = {targets.normals},
                        .target = targets.halfNormals,
                        .region = half});
    // The three draws share their first two inputs, the reduced depth and normals, so both must be
    // finished before the first draw. Only the source, the target and the direction change.
    const auto draw = [&](const ShaderProgram& program, const TextureHandle& source,
                          const TextureHandle& target, Vector2i direction) {
        DrawFullScreenPass(frame.GetCommands(), frame.resources,
                           {.program = frame.resources.GetProgram(program),
                            .inputs = {targets.GetReadableHalfDepth(), targets.halfNormals, source},
                            .target = target,
                            .region = half,
                            .parameters = AsParameters(std::array{half, direction}),
                            .view = &frame.view.transform});
    };
    // The raw occlusion is filtered along x into the scratch target and along y back again,
    // because a texture cannot be read while it is being written. With two filter passes the
    // result ends in `occlusion`, where RenderLighting looks for it.
    draw(Shaders::SSAOFS, nullptr, targets.occlusion, {});
    draw(Shaders::SSAOProcessingFS, targets.occlusion, targets.occlusionScratch, {1, 0});
    draw(Shaders::SSAOProcessingFS, targets.occlusionScratch, targets.occlusion, {0, 1});
}

// Adds to the picture what each plane mirrors. This has to be the last step of the lighting pass,
// as it puts the reflections into texture slot 4, which held the occlusion until then.
void ComposeReflections(const FrameContext& frame, ScenePass& pass) {
    pass.bound.textures[4] = frame.targets.reflections;
    frame.scene.GetEnvironmentLighting().BindEnvironment(pass, frame.view);
    size_t position = 0;
    // Positions count from 1 in the order of GetShownReflectionPlanes, just as RenderReflections
    // raises reflectionIndex. If the two loops ran in different orders, a mirror would be matched
    // with the pixels of another plane.
    for (const Model::Base::ReflectionPlane* plane : GetShownReflectionPlanes(frame.scene)) {
        pass.passParameters = WriteClipPlane(pass, *plane, false);
        KeepToMirror(pass.bound, ++position);
        pass.AddOverViewport(frame.resources.GetProgram(Shaders::DeferredReflectionsFS));
    }
}

// The first draws of the pass. The background covers all; the bodies take its place.
void DrawEnvironment(const FrameContext& frame, ScenePass& pass) {
    const EnvironmentLighting& environment = frame.scene.GetEnvironmentLighting();
    // The bindings are saved because both draws may change them. They are put back after the box,
    // as the second draw reads the G-buffer, and again at the end for the lights that follow in
    // the same pass.
    const DrawRecord before = pass.bound;
    environment.DrawEnvironmentBox(pass, frame.view);
    pass.bound = before;
    if (environment.BindEnvironment(pass, frame.view)) {
        pass.bound.vertexProgram = frame.resources.GetProgram(Shaders::ScreenspaceVS);
        pass.bound.fragmentProgram = frame.resources.GetProgram(Shaders::IBLEnvironmentLightingFS);
        // One large triangle covers the viewport. Blending is not yet additive here, so bodies
        // replace the background behind them instead of adding to it.
        pass.Draw(Platform::Graphics::Primitive::Triangles, 3);
    }
    pass.bound = before;
}

// Sums the light on the surfaces in a single pass. DrawEnvironment must come first, while draws
// still replace what is there; after SetAdditiveBlending each source adds its share, and the order
// of the sources no longer matters.
void RenderLighting(const FrameContext& frame) {
    const RenderTargets& targets = frame.targets;
    // With two planes, index 1 clears the target, index 2 keeps the first plane's pixels, and
    // index 0, the picture, clears it again.
    RenderOutputDescriptor output = KeepContents(targets.light, nullptr);
    // The reflections of all planes gather in it, each at its own pixels.
    if (frame.view.reflectionIndex <= 1)
        output.colors[0].load = LoadAction::Clear;
    ScenePass pass(frame, output, targets.depth, frame.sizes.requested);
    pass.bound.textures = {targets.GetReadableDepth(), targets.baseColor, targets.normals,
                           targets.surface, targets.occlusion};
    DrawEnvironment(frame, pass);
    pass.SetAdditiveBlending();
    LightPasses(frame.scene.GetLightSources(), frame.resources, pass).DrawDeferredLights();
    if (frame.camera.HasAmbientLight()) {
        pass.bound.fragmentParameters3 = pass.WriteParameters(frame.camera.GetAmbientLight());
        pass.AddOverViewport(frame.resources.GetProgram(Shaders::DeferredAmbientShadingSSAOFS));
    }
    if (frame.camera.HasFillLight()) {
        frame.scene.GetFillLighting().BindClusters(pass, frame.camera.fillLevel);
        pass.AddOverViewport(frame.resources.GetProgram(Shaders::DeferredFillLightShadingFS));
    }
    // Mirrored views do not show further mirrors: `reflections` is filled only after the last of
    // them is drawn.
    if (!frame.view.IsReflection())
        ComposeReflections(frame, pass);
}

// Emissive materials, then lenses, lighting shapes and LED panels
void AddEmission(const FrameContext& frame) {
    const RenderTargets& targets = frame.targets;
    const Vector2i size = frame.sizes.requested;
    if (frame.scene.GetBodyRenderer().HasEmissiveInstances())
        CopyScaled(frame.GetCommands(), frame.resources, {targets.emissive, size},
                   {targets.light, size}, CopyMode::Add);
    // This pass opens after the copy above and keeps its sum. The scene's depth is attached, so
    // that what glows behind a body can stay hidden.
    ScenePass pass(frame, KeepContents(targets.light, targets.depth), targets.depth, size);
    pass.SetAdditiveBlending();
    frame.DrawScene(pass, PassKind::Emissive);
}

// Gives frosted bodies a soft picture of what lies behind them. The blur can use one texture as
// source and destination because its first half goes to the intermediate. That one is borrowed
// from the bloom, which also uses it only as scratch.
void BlurOpaque(const FrameContext& frame) {
    const Region blurred(frame.targets.blurredOpaque, Divide(frame.sizes.requested, 4));
    CopyScaled(frame.GetCommands(), frame.resources, {frame.targets.light, frame.sizes.requested},
               blurred);
    ApplyGaussianBlur(frame.GetCommands(), frame.resources,
                      {.source = blurred.texture,
                       .intermediate = frame.targets.bloom4Scratch,
                       .destination = blurred.texture,
                       .radius = frostRadius,
                       .channels = GaussianBlur::Channels::ClampedRgb,
                       .region = blurred.size});
}

// Draws over the lit and hazy scene. The blurred copy has to be made before the pass opens, since
// `light` cannot be read as a texture while it is the output.
void DrawTransparentBodies(const FrameContext& frame) {
    const RenderTargets& targets = frame.targets;
    BodyRenderer& bodies = frame.scene.GetBodyRenderer();
    if (bodies.HasFrostedInstances())
        BlurOpaque(frame);
    // The picture may fill only part of its target, so the shader needs this scaling to find its
    // place in the blurred copy.
    const auto [x, y] = RegionMapping(Region(targets.light, frame.sizes.requested)).scaling;
    const Vector3f ambient = frame.camera.GetAmbientLight();
    ScenePass pass(frame, KeepContents(targets.light, targets.depth), targets.depth,
                   frame.sizes.requested);
    bodies.DrawTransparent(pass, frame.view,
                           {.ambientLight = {ambient.x, ambient.y, ambient.z},
                            .fillLevel = frame.camera.fillLevel,
                            .blurredOpaque = targets.blurredOpaque,
                            .blurredShare = {x, y},
                            .reflections = targets.reflections});
}

// The picture, or one reflection
void RenderDeferredFrame(FrameContext& frame, const Haze& haze) {
    const RenderTargets& targets = frame.targets;
    const Vector2i size = frame.sizes.requested;
    // The lists belong to the scene's light sources, not to the view, so they are rebuilt for each
    // view before anything draws with them.
    frame.scene.GetLightSources().UpdateLightLists(frame.view.transform);
    RenderGBuffer(frame);
    if (targets.depthCopy)  // not filtered, or the rims of bodies would reach into the background
        DrawFullScreenPass(frame.GetCommands(), frame.resources,
                           {.program = frame.resources.GetProgram(Shaders::PointInterpolationFS),
                            .inputs = {targets.depth},
                            .target = targets.depthCopy,
                            .region = size});
    // Needs the depth and normals of the G-buffer, and has to be ready before RenderLighting binds
    // the result.
    if (frame.camera.HasAmbientLight() || frame.camera.HasFillLight())
        RenderAmbientOcclusion(frame);
    RenderLighting(frame);
    MarkTime(frame, Timestamp::Lighting);
    AddEmission(frame);
    frame.SubmitIfStaged();

    haze.Render(frame);
    MarkTime(frame, Timestamp::Haze);
    // Haze in front of transparent bodies is held back by Render and added here. Added earlier, it
    // would lie behind those bodies.
    if (frame.view.transparencyPresent) {
        DrawTransparentBodies(frame);
        haze.AddInFrontOfTransparency(frame);
    }
    MarkTime(frame, Timestamp::Transparency);
    frame.SubmitIfStaged();
}

// Into the target `reflections`, each plane's at the pixels that see that plane.
void RenderReflections(FrameContext& frame, const Haze& haze) {
    // The view is changed in place for each plane and put back at the end, because RenderLitScene
    // goes on to draw the picture with the same frame.
    RenderView& view = frame.view;
    const RenderPurpose purpose = std::exchange(view.purpose, RenderPurpose::Reflection);
    // Must run before the first SetViewMatrix: which pixels see a plane depends on the real
    // camera, not on the mirrored one.
    MarkReflectionPlanes(frame, frame.targets.depth, frame.sizes.requested);
    for (const Model::Base::ReflectionPlane* plane : GetShownReflectionPlanes(frame.scene)) {
        const Matrix4f toWorld = GetPlanePlacement(*plane);
        Matrix4f toPlane = toWorld, mirror;
        toPlane.Invert();
        mirror.m[1][1] = -1;
        // Points pass through the product from left to right: into the plane's space, mirrored
        // along its y axis, back to the world, then into the camera. For a plane at y = 3 with the
        // axes of the world, a point at y = 5 becomes 2, then -2, and is seen at y = 1.
        view.SetViewMatrix(toPlane * mirror * toWorld * view.frameViewMatrix);
        view.reflectionPlane = plane;
        ++view.reflectionIndex;
        RenderDeferredFrame(frame, haze);
        frame.Submit();  // before the lights are sorted for the next view
    }
    // frameViewMatrix still holds the camera's own matrix, as the loop only reads it.
    view.SetViewMatrix(view.frameViewMatrix);
    view.purpose = purpose;
    view.reflectionPlane = nullptr;
    view.reflectionIndex = 0;

    // By now `light` holds the mirrored images of all shown planes. They are moved out before the
    // picture clears it, and the mipmaps are made after the copy, since they derive from it.
    CopyScaled(frame.GetCommands(), frame.resources, {frame.targets.light, frame.sizes.requested},
               {frame.targets.reflections, frame.sizes.requested});
    frame.GetCommands().commands.emplace_back(GenerateMipmapsCommand{frame.targets.reflections});
}

}  // namespace

bool RenderLitScene(FrameContext& frame, const Haze& haze) {
    // Set before the targets are updated and before any view is drawn: it decides both which
    // targets exist and whether RenderDeferredFrame draws transparent bodies. If a target cannot
    // be made, the function returns before it draws anything.
    frame.view.transparencyPresent = frame.scene.GetBodyRenderer().HasTransparentInstances();
    if (!frame.targets.UpdateTransparency(
            frame.GetCommands(), {frame.view.transparencyPresent, haze.NeedsFullResolution(frame)}))
        return false;
    if (!frame.scene.GetReflectionPlanes().empty())
        RenderReflections(frame, haze);
    // Inserted even when there are no planes, so that a frame has the same series of timestamps
    // either way.
    MarkTime(frame, Timestamp::Reflections);
    RenderDeferredFrame(frame, haze);
    return true;
}

void RenderHeatmap(const FrameContext& frame, const TextureHandle& destination) {
    BodyRenderer& bodies = frame.scene.GetBodyRenderer();
    // Leaves the destination untouched when there is nothing to show.
    if (frame.view.focusPlaneDisplay != FocusPlaneDisplay::Heatmap ||
        !bodies.HasHeatmapReceivers(frame.view))
        return;
    // Borrowed for the lux values. This overwrites the mirrored images, which the finished picture
    // no longer needs.
    const Region lux(frame.targets.reflections, frame.sizes.requested);
    RenderOutputDescriptor output = KeepContents(nullptr, frame.targets.depth);
    output.colors[0] = {.texture = lux.texture, .clearColor = {}};
    ScenePass pass(frame, output, nullptr, lux.size);
    frame.view.passKind = PassKind::Heatmap;
    bodies.DrawHeatmapShading(pass, frame.view);

    const Model::Base::RenderingSettings& settings =
        *frame.scene.GetProject().RenderingSettings.Get();
    // The two settings may come in either order: 500 and 100 still give least 100 and most 500.
    const auto [least, most] = std::minmax({settings.HeatmapMin.Get(), settings.HeatmapMax.Get()});
    // Equal limits would leave a range without width. With both at 300, the colours run from 299.5
    // to 300.5.
    const float margin = least == most ? 0.5f : 0;
    const struct {
        RegionMapping region;
        float min, max;
    } parameters{RegionMapping(lux), least - margin, most + margin};
    DrawFullScreenPass(frame.GetCommands(), frame.resources,
                       {.program = frame.resources.GetProgram(Shaders::HeatmapProcessingFS),
                        .inputs = {lux.texture},
                        .target = destination,
                        .parameters = AsParameters(parameters)});
}

}  // namespace UI::Gx
