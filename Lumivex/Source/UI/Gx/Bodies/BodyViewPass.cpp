/*
 * Draws bodies into the passes of a view that need no lighting: G-buffer, glow, transparent depth
 * and picking. The constructor sets the state that a whole pass shares, and DrawInstance then
 * sends each body to the draw for the view's pass kind. Rectangle picks first compare an object's
 * box with the frustum and draw only what crosses its border. `bound` carries over from body to
 * body, so each draw sets again whatever another may have changed.
 */
#include "UI/Gx/Bodies/BodyViewPass.h"

#include <numbers>

#include "Model/Base/Lighting/LightingShape.h"
#include "UI/Gx/Bodies/BodyRenderInstance.h"
#include "UI/Gx/Bodies/MaterialCache.h"
#include "UI/Gx/Resources/PrimitiveRenderer.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Gx/Scene/LabelTextMetrics.h"
#include "UI/Gx/Scene/PickList.h"
#include "UI/Gx/Scene/RenderView.h"
#include "UI/Gx/Shaders.h"

namespace UI::Gx {

using Core::Types::BoundingBox;
using Core::Types::Frustum;
using Core::Types::Composite::Vector3f;

namespace {

// Projects the box's half size onto each plane's normal, which points inwards. With half sizes of
// 1, 2 and 3 and a normal along y the reach is 2: a centre at distance -3 is outside, one at 1
// crosses, and one at 5 is inside that plane. Being inside needs all planes, being outside only
// one.
Frustum::Side ClassifyBox(const Frustum& frustum, const BoundingBox& box) {
    // Without a usable box the answer is Crossing, so that drawing decides.
    if (!box.valid)
        return Frustum::Side::Crossing;
    const Vector3f centre = (box.minimum + box.maximum) / 2, half = box.maximum - centre;
    Frustum::Side side = Frustum::Side::Inside;
    for (const Core::Types::Plane& plane : frustum.planes) {
        const Vector3f& normal = plane.normal;
        const float reach = half.Dot({std::abs(normal.x), std::abs(normal.y), std::abs(normal.z)});
        const float distance = plane.GetDistance(centre);
        if (distance < -reach)
            return Frustum::Side::Outside;
        if (distance < reach)
            side = Frustum::Side::Crossing;
    }
    return side;
}

}  // namespace

BodyViewPass::BodyViewPass(RenderCommandEncoder& encoder, const RenderView& view,
                           RenderResources& resources, TextureCache& textures)
    : BodyDrawScope(encoder, view, resources, textures) {
    switch (view.passKind) {
        case PassKind::GBuffer:
        case PassKind::GBufferEmissive:
            encoder.SetAllowInstancing(true);
            bound.fragmentProgram = resources.GetProgram(
                Shaders::DeferredGBufferFS,
                {view.IsReflection(), view.passKind == PassKind::GBufferEmissive});
            break;
        case PassKind::Emissive:
            encoder.SetAdditiveBlending();
            // Lets the glow pass the depth test against the surface it lies on.
            SetDepthBias(-1);
            break;
        case PassKind::TransparentDepth:
            bound.fragmentProgram = resources.GetProgram(Shaders::TransparentDepthFS);
            break;
        case PassKind::RectanglePick:
            // Bodies hidden behind others are to be selected as well, so depth must not reject
            // them.
            bound.depthCompare = DepthCompare::Off;
            break;
        case PassKind::DepthPick:
            // One id of 0 serves the whole pass; DrawPickFaces does not set any.
            PrimitiveRenderer::SetPickId(encoder, resources, view.GetSelectionPass(), 0);
            break;
        default:
            break;
    }
}

void BodyViewPass::DrawInstance(const BodyRenderInstance& instance) {
    // Particles can be seen but not picked. The depth pick is asked for separately, as IsPicking
    // alone is not relied on to cover it.
    const bool isPick = view.IsPicking() || view.passKind == PassKind::DepthPick;
    if ((isPick && instance.IsParticles()) || !instance.IsVisible(view) || !Place(instance))
        return;
    switch (view.passKind) {
        case PassKind::GBuffer:
        case PassKind::GBufferEmissive:
            return DrawGBuffer(instance);
        case PassKind::Emissive:
            return DrawEmissive(instance);
        case PassKind::TransparentDepth:
            return DrawTransparentDepth(instance);
        case PassKind::PointPick:
            return DrawPick(instance);
        case PassKind::RectanglePick:
            return DrawRegionSelection(instance);
        case PassKind::DepthPick:
            SetCulling(instance);
            return DrawPickFaces(*instance.mesh);
        default:
            return;
    }
}

// The first round overwrites whatever depth the pixels had, so that a receiver counts even behind
// other bodies. It leaves the last one drawn, which need not be the nearest, hence the second
// round.
void BodyViewPass::DrawHeatmapReceivers(std::span<BodyRenderInstance* const> receivers) {
    bound.cull = Platform::Graphics::Cull::None;
    // The second round leaves the nearest of them.
    for (const DepthCompare compare : {DepthCompare::Always, DepthCompare::LessOrEqual}) {
        bound.depthCompare = compare;
        for (const BodyRenderInstance* receiver : receivers) {
            if (receiver->ShowsHeatmap(view) && Place(*receiver))
                DrawPickFaces(*receiver->mesh);
        }
    }
}

void BodyViewPass::DrawGBuffer(const BodyRenderInstance& instance) {
    if (!BindMaterial(instance))
        return;
    bound.vertexProgram = instance.gBufferVertexProgram;
    // Slanted glass must stay behind its glow, whose facets are others.
    const bool isGlass = instance.description.isGlass;
    // Set for every body, since the bias of a glass body would otherwise stay for the next one.
    bound.depthBias = isGlass ? -4 : 0;
    bound.slopeScaledDepthBias = isGlass ? -0.1f : 0;
    instance.mesh->Draw(encoder);
}

void BodyViewPass::DrawEmissive(const BodyRenderInstance& instance) {
    if (!BindMaterial(instance))
        return;
    // The kind must be tested before DrawLightingShape, which casts the object without a check of
    // its own.
    if (instance.description.kind == BodyInstanceKind::LightingShape)
        DrawLightingShape(instance);
    else
        DrawPanelPixelMask(instance);
}

void BodyViewPass::DrawLightingShape(const BodyRenderInstance& instance) {
    const auto& shape =
        static_cast<const Model::Base::LightingShape&>(*instance.description.object);
    // Radius, colour and lumens are all taken from this one snapshot.
    const auto light = shape.Sphere->Snapshot();
    const float area = 4 * std::numbers::pi_v<float> * light.Radius * light.Radius;
    // Spreads the lumens over the sphere's surface: a radius of 0.5 has an area of about 3.14, so
    // 314 lumens scale the colour by about 100. A radius of 0 gives black instead of a division by
    // zero.
    const Vector3f color = light.Color * (area > 0 ? light.Lumen / area : 0);
    bound.fragmentParameters3 =
        encoder.WriteParameters(std::array{color.x, color.y, color.z, 1.0f});
    SetPrograms(Shaders::EmissiveColorVS, Shaders::EmissiveColorFS);
    instance.mesh->Draw(encoder);
}

void BodyViewPass::DrawTransparentDepth(const BodyRenderInstance& instance) {
    // BindMaterial comes first, so the material is looked at only once it has succeeded. Emissive
    // ones leave no depth here.
    if (!BindMaterial(instance) || instance.material->IsEmissive())
        return;
    const MeshAttributes& has = instance.mesh->attributes;
    // Particles keep the program that also draws them in the transparent pass, so that both passes
    // place them alike. Other meshes get a variant that matches the attributes they have.
    bound.vertexProgram =
        instance.IsParticles()
            ? instance.transparentVertexProgram
            : resources.GetProgram(Shaders::TransparentDepthVS, {has.texCoords, has.joints});
    instance.mesh->Draw(encoder);
}

void BodyViewPass::DrawRegionSelection(const BodyRenderInstance& instance) {
    Model::Base::Object& object = *instance.description.object;
    if (!view.pickList)
        return;
    // Works out the extent once for a run of bodies of the same object; the later ones reuse the
    // side. If the object comes up again after another, it is simply classified anew.
    if (std::exchange(classifiedObject, &object) != &object) {
        const LabelTextMetrics metrics(resources);
        const BoundingBox box = object.GetExtent({.View = view.viewClass,
                                                  .Space = view.modelSpace,
                                                  .Style = view.plotStyle,
                                                  .TextMetrics = &metrics});
        classifiedSide = ClassifyBox(view.frustum, box);
        // An object wholly inside is picked without drawing anything; one wholly outside is
        // neither picked nor drawn.
        if (classifiedSide == Frustum::Side::Inside)
            view.pickList->picked.Insert(&object);
    }
    if (classifiedSide == Frustum::Side::Crossing)
        DrawPick(instance);
}

void BodyViewPass::DrawPick(const BodyRenderInstance& instance) {
    // An id of 0 stands for no object, so there is nothing to draw without a list or when none is
    // assigned.
    const uint32_t id = view.pickList ? view.pickList->AssignId(*instance.description.object) : 0;
    if (!id)
        return;
    PrimitiveRenderer::SetPickId(encoder, resources, view.GetSelectionPass(), id);
    SetCulling(instance);
    const BodyMesh& mesh = instance.GetPlanMesh();
    if (view.solidFaces)
        DrawPickFaces(mesh);
    // DrawPickFaces may have left the posed variant bound, while edges and lines are drawn
    // unposed.
    bound.vertexProgram = resources.GetProgram(Shaders::ViewportSelectionVS, {false});
    // Without solid faces only the outline can be hit, so a click into the middle of the body goes
    // through to what lies behind.
    if (!view.solidFaces)
        mesh.edges.DrawThin(encoder);
    mesh.lines.DrawThin(encoder);
}

void BodyViewPass::DrawPickFaces(const BodyMesh& mesh) {
    // The posed program reads joint matrices from the bound storage, so it needs both the joints
    // in the mesh and a buffer. In a view that is not live, the mesh is picked unposed.
    const bool isPosed = mesh.attributes.joints && bound.vertexStorage && view.IsLive();
    bound.vertexProgram = resources.GetProgram(Shaders::ViewportSelectionVS, {isPosed});
    mesh.Draw(encoder);
}

}  // namespace UI::Gx
