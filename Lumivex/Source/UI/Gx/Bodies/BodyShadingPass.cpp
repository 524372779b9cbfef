/*
 * Lights one transparent body, or one heatmap receiver, by drawing its mesh several times over the
 * same pixels. For a transparent body, a multiplying draw dims the background first, and draws for
 * the base, the lights, the environment and the mirrors then add to it. The draws share the state
 * in `bound`, so what one step leaves there holds for the next until it is set again.
 */
#include "UI/Gx/Bodies/BodyShadingPass.h"

#include "Model/Base/Scenery/ReflectionPlane.h"
#include "UI/Gx/Bodies/BodyRenderer.h"
#include "UI/Gx/Bodies/MaterialCache.h"
#include "UI/Gx/Lights/EnvironmentLighting.h"
#include "UI/Gx/Lights/FillLightingRenderer.h"
#include "UI/Gx/Lights/LightPasses.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Scene/ReflectionPlanes.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;
using Model::Base::ReflectionPlane;
using Platform::Graphics::BlendFactor;

namespace {

// TransparentReflectionPassFS has faded the mirror image out here.
constexpr float maxMirrorRoughness = 0.5f;

// Moves the sphere's centre into the plane's own space, where y is the distance from the plane and
// x and z run along its width and depth. The radius is compared as it is, so the placement must
// keep lengths. With a Width of 4 and a radius of 1, a centre at x = 2.5 touches (1.5 <= 2) and
// one at 3.5 does not.
bool Touches(const Sphere& bounds, const ReflectionPlane& plane) {
    Matrix4f toPlane = GetPlanePlacement(plane);
    // A placement without an inverse has no such space, so it counts as not touched.
    if (!toPlane.Invert())
        return false;
    const Vector3f centre = toPlane.TransformPoint(bounds.centre);
    return std::abs(centre.y) <= bounds.radius &&
           std::abs(centre.x) - bounds.radius <= plane.Width / 2 &&
           std::abs(centre.z) - bounds.radius <= plane.Depth / 2;
}

}  // namespace

// Here `scene` is the parameter: the base is built before the member reference is bound.
BodyShadingPass::BodyShadingPass(RenderCommandEncoder& encoder, const RenderView& view,
                                 RenderResources& resources, ProjectRenderer& scene)
    : BodyDrawScope(encoder, view, resources, scene.GetTextureCache()), scene(scene) {}

void BodyShadingPass::DrawTransparent(const BodyRenderInstance& instance,
                                      const TransparentInputs& inputs) {
    // The tests run from left to right and stop at the first that fails, so nothing is placed or
    // bound for a body without triangles or out of view.
    if (!instance.mesh->HasTriangles() || !instance.IsVisible(view) || !Place(instance) ||
        !BindMaterial(instance))
        return;
    // Nearer transparent surfaces must not keep those drawn after them from blending in.
    bound.depthWrite = false;
    bound.vertexProgram = instance.transparentVertexProgram;
    DrawTransparentObscuring(instance);

    // From here on colours add up and the target's alpha stays. A background of 8 behind a body
    // that lets 0.25 through has become 2; adding 0.5 gives 2.5. Dimming after this would also
    // darken the body's own light.
    encoder.SetBlendState(BlendFactor::One, BlendFactor::Zero, BlendFactor::One, BlendFactor::One);
    if (instance.panel) {
        // Pulls the mask in front of the panel's own surface; the bias goes back to 0 because
        // `bound` outlives this body.
        SetDepthBias(-2);
        DrawPanelPixelMask(instance);
        return SetDepthBias(0);
    }
    DrawTransparentBase(instance, inputs);
    DrawTransparentLights(instance);
    DrawTransparentEnvironment(instance);
    if (!view.IsReflection() && !instance.IsParticles() &&
        instance.material->description.roughness < maxMirrorRoughness)
        DrawTransparentReflections(instance, inputs);
}

void BodyShadingPass::DrawTransparentObscuring(const BodyRenderInstance& instance) {
    // The body's colour is the factor by which the target is multiplied; nothing is added yet.
    encoder.SetBlendState(BlendFactor::Zero, BlendFactor::Zero, BlendFactor::SourceColor,
                          BlendFactor::One);
    if (instance.panel)
        return DrawPanel(instance, Shaders::TransparentPanelObscuringFS,
                         instance.panel->stripMask.Get(), "Panel Pixel Strip");
    bound.fragmentProgram = resources.GetProgram(Shaders::TransparentObscuringFS);
    instance.mesh->Draw(encoder);
}

void BodyShadingPass::DrawTransparentBase(const BodyRenderInstance& instance,
                                          const TransparentInputs& inputs) {
    const auto& [red, green, blue] = inputs.ambientLight;
    bound.fragmentProgram = resources.GetProgram(Shaders::TransparentBasePassFS);
    bound.textures[0] = inputs.blurredOpaque;
    // The 0 fills up the first four floats, so that the share starts the second four; the last two
    // are left at zero.
    bound.fragmentParameters3 = encoder.WriteParameters(
        std::array<float, 8>{red, green, blue, 0, inputs.blurredShare[0], inputs.blurredShare[1]});
    scene.GetFillLighting().BindClusters(encoder, inputs.fillLevel);
    instance.mesh->Draw(encoder);
}

void BodyShadingPass::DrawTransparentLights(const BodyRenderInstance& instance) {
    // The program of the base draw is still bound here, so LightPasses has to choose its own
    // before it calls back.
    LightPasses(scene.GetLightSources(), resources, encoder).ShadeTransparentBody([&] {
        instance.mesh->Draw(encoder);
    });
}

void BodyShadingPass::DrawTransparentEnvironment(const BodyRenderInstance& instance) {
    if (!scene.GetEnvironmentLighting().BindEnvironment(encoder, view))
        return;
    bound.fragmentProgram = resources.GetProgram(Shaders::TransparentIBLPassFS);
    instance.mesh->Draw(encoder);
}

void BodyShadingPass::DrawTransparentReflections(const BodyRenderInstance& instance,
                                                 const TransparentInputs& inputs) {
    size_t position = 0;
    for (const ReflectionPlane* plane : GetShownReflectionPlanes(scene)) {
        // Counts skipped planes too, so the number is the plane's place in the list: the third
        // gets 3 even if the body touches neither of the first two. It starts at 1, so 0 is never
        // passed on.
        ++position;
        if (!inputs.reflections || !Touches(instance.bounds, *plane))
            continue;
        bound.fragmentProgram = resources.GetProgram(Shaders::TransparentReflectionPassFS);
        // Takes the slot in which the base draw had the blurred picture, which is why the base has
        // to come first.
        bound.textures[0] = inputs.reflections;
        scene.GetEnvironmentLighting().BindEnvironment(encoder, view);
        bound.fragmentParameters4 = WriteClipPlane(encoder, *plane, false);
        KeepToMirror(bound, position);
        instance.mesh->Draw(encoder);
    }
    // Otherwise the next draws would stay confined to the last mirror.
    bound.stencil = nullptr;
}

void BodyShadingPass::DrawHeatmapShading(const BodyRenderInstance& receiver) {
    if (!receiver.ShowsHeatmap(view) || !Place(receiver))
        return;
    // First no light at all, also on the floor that the plane may lie in, but beneath the lines of
    // its grid; each group adds to that.
    bound.depthBias = -4;
    bound.slopeScaledDepthBias = -0.1f;
    bound.depthWrite = true;
    // The draws below repeat the same mesh at the same depth and bias, so equal depth has to pass.
    bound.depthCompare = DepthCompare::LessOrEqual;
    // EmissiveColorFS reads its colour here, as BodyViewPass fills it for lighting shapes; empty
    // means black.
    bound.fragmentParameters3 = {};
    encoder.DisableBlending();
    SetPrograms(Shaders::HeatmapShadingVS, Shaders::EmissiveColorFS);
    receiver.mesh->Draw(encoder);

    // The black draw has already left the depth, and the light groups only add colour.
    bound.depthWrite = false;
    encoder.SetAdditiveBlending();
    LightPasses(scene.GetLightSources(), resources, encoder).ShadeHeatmap([&] {
        receiver.mesh->Draw(encoder);
    });
}

}  // namespace UI::Gx
