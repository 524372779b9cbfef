/*
 * Owns the instances of all bodies, renews the stale ones and hands them to the passes in lists.
 * `Update` renews only what was marked, and rebuilds the lists only when an instance has come,
 * gone or changed in a way that decides its place in them. The lists hold plain pointers into
 * `instances`, so after instances are destroyed, `Update` must run before anything is animated or
 * drawn. `Draw` picks pass and list by the kind of the view, while transparent and heatmap shading
 * have their own entries.
 */
#include "UI/Gx/Bodies/BodyRenderer.h"

#include <algorithm>
#include <tuple>

#include "Core/Concurrency/WorkerThread.h"
#include "UI/Gx/Bodies/BodyPlanPass.h"
#include "UI/Gx/Bodies/BodyShadingPass.h"
#include "UI/Gx/Bodies/BodySkin.h"
#include "UI/Gx/Bodies/BodyViewPass.h"
#include "UI/Gx/Bodies/MaterialCache.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/Scene/RenderView.h"

namespace UI::Gx {

using Stale = BodyRenderInstance::Stale;

namespace {

// One pass object serves the whole list, so what it has bound for one instance can be reused for
// the next. The list may hold owning or plain pointers.
template <typename Pass, typename List>
void DrawAll(Pass&& pass, const List& list) {
    for (const auto& instance : list)
        pass.DrawInstance(*instance);
}

// Equal draws become instances of one only where they follow each other.
void SortByState(std::vector<BodyRenderInstance*>& list) {
    // Mirrored bodies are kept apart since their triangles run the other way round. The key reads
    // material and mesh without a test, which `Classify` allows by admitting only instances with a
    // mesh.
    std::ranges::stable_sort(list, {}, [](const BodyRenderInstance* instance) {
        return std::tuple(instance->material->serial, instance->mesh->serial, instance->isMirrored);
    });
}

}  // namespace

BodyRenderer::BodyRenderer(Renderer& renderer, RenderResources& resources, MaterialCache& materials,
                           ProjectRenderer& scene)
    : renderer(renderer),
      resources(resources),
      materials(materials),
      scene(scene),
      meshes(renderer) {}

BodyRenderer::~BodyRenderer() = default;

// The constructor has already put the instance into `stale`. It is held by a pointer, so its
// address stays valid when the vector grows.
void BodyRenderer::CreateInstance(const BodyInstanceDescription& description) {
    instances.push_back(std::make_unique<BodyRenderInstance>(*this, description));
    instances.back()->serial = nextSerial++;
    areListsStale = true;
}

// Must run before `Update`, which would otherwise use the description of a retired instance.
void BodyRenderer::DestroyRetiredInstances() {
    if (!std::exchange(hasRetiredInstances, false))
        return;
    const auto isRetired = [](const auto& instance) { return instance->IsRetired(); };
    // Plain pointers go first, since the test reads the instances themselves. `stale` and
    // `followers` are read by `Update` before it rebuilds the lists; the others are refilled there
    // before use.
    std::erase_if(stale, isRetired);
    std::erase_if(followers, isRetired);
    std::erase_if(instances, isRetired);
    areListsStale = true;
}

// Only the pointer is kept, so the set has to outlive its use here. Each instance has to work out
// anew whether it affects the light.
void BodyRenderer::SetActiveLayerSet(const Model::Base::FilterSet* layerSet) {
    activeLayerSet = layerSet;
    for (const auto& instance : instances)
        instance->Invalidate(Stale::staleVisibility);
}

// Outdated materials are marked first, so that they are renewed in this same run. The result tells
// whether shadow casters have changed since the last call, and is reported once.
bool BodyRenderer::Update(RenderCommandEncoder& encoder) {
    InvalidateOutdatedMaterials();
    AcquireMeshes();
    for (BodyRenderInstance* instance : stale)
        UpdateInstance(*instance);
    // The bits of these instances have been taken, so the next news must be able to enter them
    // again.
    stale.clear();
    if (std::exchange(areListsStale, false))
        CollectInstances();
    // Comes after the lists, because it goes through `streaming`, which may just have been
    // refilled.
    UpdateMaterials(encoder);
    return std::exchange(haveCastersChanged, false);
}

// These materials are compared with their nodes on each update and do not wait for news of a
// property.
void BodyRenderer::InvalidateOutdatedMaterials() {
    for (BodyRenderInstance* instance : followers) {
        const Model::Base::Material* node = instance->GetSlotMaterial();
        if (node && MaterialCache::IsOutdated(*instance->material, *node))
            instance->Invalidate(Stale::staleMaterial);
    }
}

// Gathers the keys of all stale meshes for one call, before the instances fetch them one by one.
// Keys may repeat; those of second meshes are not included and are left to `UpdateMesh`.
void BodyRenderer::AcquireMeshes() {
    std::vector<BodyMeshCache::Key> keys;
    for (const BodyRenderInstance* instance : stale) {
        if (instance->IsStale(Stale::staleMesh))
            keys.push_back(instance->GetMeshKey());
    }
    meshes.Extend(keys);
}

// The membership holds what decides the lists and the shadow casters. It is compared before and
// after, so a body that merely moves does not cause everything to be sorted again.
void BodyRenderer::UpdateInstance(BodyRenderInstance& instance) {
    const auto getMembership = [&instance] {
        return std::tuple(instance.mesh.get(), instance.material.get(), instance.IsTransparent(),
                          instance.CastsShadow());
    };
    const auto before = getMembership();
    uint32_t parts = instance.TakeStaleParts();
    if (parts & Stale::staleMesh) {
        // Another mesh has other bounds and perhaps a new skin, so both are renewed even if no
        // news asked for it.
        if (instance.UpdateMesh(meshes, renderer))
            parts |= Stale::staleTransform | Stale::staleAnimation;
        instance.PrepareShaders(resources);
    }
    if (parts & Stale::staleMaterial)
        instance.PrepareMaterial(materials);
    if (parts & Stale::staleVisibility)
        instance.UpdateVisibility(activeLayerSet);
    if (parts & Stale::staleAnimation)
        instance.UpdateAnimation();
    // Comes last, since it needs the mesh from above and the panel that `PrepareMaterial` makes.
    if (parts & Stale::staleTransform)
        instance.UpdateTransform();

    areListsStale |= getMembership() != before;
    // When the lists are stale, `CollectInstances` gathers all casters again anyway. Otherwise
    // only this one is refreshed.
    if (!areListsStale && parts & Stale::staleTransform)
        haveCastersChanged |= shadowCasters.Refresh(instance);
}

void BodyRenderer::CollectInstances() {
    for (auto* list : {&opaque, &emissive, &glowing, &transparent, &ledPanels, &heatmapReceivers,
                       &animated, &followers, &streaming})
        list->clear();
    for (const auto& instance : instances)
        Classify(*instance);
    // Only these two are grouped by state. The transparent ones need an order by depth, which
    // differs for each view.
    SortByState(opaque);
    SortByState(emissive);
    const auto getMaterial = [](const BodyRenderInstance* instance) {
        return instance->material->serial;
    };
    // One instance for each material is enough to update its live picture once. Sorting brings
    // equal ones together, as `unique` needs: serials 4, 7, 4 become 4, 4, 7 and then 4, 7.
    std::ranges::sort(streaming, {}, getMaterial);
    streaming.erase(std::ranges::unique(streaming, {}, getMaterial).begin(), streaming.end());

    shadowCasters.Collect(instances);
    haveCastersChanged = true;
    // By now the instances have let go of the meshes and materials that they replaced, so these
    // can be released.
    meshes.ReleaseUnusedMeshes();
    materials.ReleaseUnusedMaterials();
}

// An instance may stand in several lists at once. A panel is entered before the test for a mesh,
// so it is listed even without one.
void BodyRenderer::Classify(BodyRenderInstance& instance) {
    const BodyInstanceKind kind = instance.description.kind;
    if (kind == BodyInstanceKind::LedPanel)
        ledPanels.push_back(&instance);
    if (!instance.mesh)
        return;

    // A see-through panel goes only among the transparent ones, an opaque one only among the
    // glowing; neither reaches the G-buffer lists.
    if (instance.IsTransparent())
        transparent.push_back(&instance);
    else if (kind == BodyInstanceKind::LedPanel)
        glowing.push_back(&instance);
    else
        (instance.material->IsEmissive() ? emissive : opaque).push_back(&instance);

    // This is in addition to the list chosen above.
    if (kind == BodyInstanceKind::LightingShape)
        glowing.push_back(&instance);
    if (instance.description.drawClass == DrawClass::FocusPlane)
        heatmapReceivers.push_back(&instance);
    if (instance.skin)
        animated.push_back(&instance);
    if (instance.material->followsStream)
        followers.push_back(&instance);
    // `UpdateMaterials` reads the slot material without a test, so an instance without one must
    // not get in.
    if (instance.material->isStreaming && instance.GetSlotMaterial())
        streaming.push_back(&instance);
}

void BodyRenderer::UpdateMaterials(RenderCommandEncoder& encoder) {
    materials.FlushAndDestroyMaterialUpdateContext(encoder);
    for (const BodyRenderInstance* instance : streaming)
        materials.UpdateLivePicture(encoder, *instance->material, *instance->GetSlotMaterial());
}

// Needs lists that are up to date, so it follows `Update`. Changes of shadows are returned here
// and not through `haveCastersChanged`.
bool BodyRenderer::Animate(RenderCommandEncoder& encoder, double seconds) {
    if (animated.empty())
        return false;
    // Each index works on the skin of its own instance, so the evaluations can run side by side.
    // Uploading waits for the loop below, since it shares one encoder.
    Core::Concurrency::ParallelFor(uint32_t(animated.size()), [this, seconds](uint32_t i) {
        animated[i]->skin->Evaluate(seconds);
    });
    bool changesShadow = false;
    for (const BodyRenderInstance* instance : animated) {
        // The `|=` does not cut short: each uploaded skin refreshes its caster, even after one has
        // already reported a change.
        if (instance->skin->Upload(encoder))
            changesShadow |= shadowCasters.Refresh(*instance);
    }
    return changesShadow;
}

// Has to come before the transparent instances are sorted, because it also sets the bounds that
// give their depth.
void BodyRenderer::BuildParticleQuads(RenderCommandEncoder& encoder, const RenderView& view) {
    for (BodyRenderInstance* instance : transparent) {
        if (instance->IsParticles())
            instance->BuildParticleQuads(renderer, encoder, view);
    }
}

bool BodyRenderer::HasFrostedInstances() const {
    return std::ranges::any_of(transparent, [](const BodyRenderInstance* instance) {
        return instance->material->description.frost > 0;
    });
}

bool BodyRenderer::HasHeatmapReceivers(const RenderView& view) const {
    return std::ranges::any_of(heatmapReceivers, [&view](const BodyRenderInstance* receiver) {
        return receiver->ShowsHeatmap(view);
    });
}

// The farthest first. The view looks along its -z.
void BodyRenderer::SortTransparentInstances(const RenderView& view) {
    // Ascending z puts -20 before -5, and so the farther body first. NaN is replaced by 0, because
    // it compares as neither less nor greater and would break the order that the sort relies on.
    std::ranges::sort(transparent, {}, [&view](const BodyRenderInstance* instance) {
        const float z = view.transform.view.TransformPoint(instance->bounds.centre).z;
        // Bodies at one depth keep their order, in this run and in the next.
        return std::pair(std::isnan(z) ? 0 : z, instance->serial);
    });
}

void BodyRenderer::Draw(RenderCommandEncoder& encoder, const RenderView& view) {
    TextureCache& textures = scene.GetTextureCache();
    // These only describe how to make a pass; one is made just in the case that uses it.
    const auto viewPass = [&] { return BodyViewPass(encoder, view, resources, textures); };
    const auto planPass = [&] { return BodyPlanPass(encoder, view, resources, textures); };
    switch (view.passKind) {
        case PassKind::GBuffer:
            return DrawAll(viewPass(), opaque);
        case PassKind::GBufferEmissive:
            return DrawAll(viewPass(), emissive);
        case PassKind::Emissive:
            return DrawAll(viewPass(), glowing);
        case PassKind::TransparentDepth:
            return DrawAll(viewPass(), transparent);
        case PassKind::PointPick:
        case PassKind::RectanglePick:
            // Picks go through all instances, not through the sorted lists, so opaque and
            // transparent bodies can both be hit.
            return DrawAll(viewPass(), instances);
        case PassKind::DepthPick:
            DrawAll(viewPass(), instances);
            return viewPass().DrawHeatmapReceivers(heatmapReceivers);
        case PassKind::PlotAdjustment:
        case PassKind::Plan:
        case PassKind::SelectionOverlay:
            return DrawAll(planPass(), instances);
        case PassKind::PlanTransparent:
            SortTransparentInstances(view);
            return DrawAll(planPass(), transparent);
        // Nothing is drawn here for these. The shading of heatmaps has its own entry,
        // `DrawHeatmapShading`.
        case PassKind::Billboards:
        case PassKind::Heatmap:
            return;
    }
}

// Sorts for this view even if another was sorted before, as all views share the one list.
void BodyRenderer::DrawTransparent(RenderCommandEncoder& encoder, const RenderView& view,
                                   const TransparentInputs& inputs) {
    SortTransparentInstances(view);
    BodyShadingPass pass(encoder, view, resources, scene);
    for (const BodyRenderInstance* instance : transparent)
        pass.DrawTransparent(*instance, inputs);
}

// Takes the receivers in the order of the list, without sorting them by depth.
void BodyRenderer::DrawHeatmapShading(RenderCommandEncoder& encoder, const RenderView& view) {
    BodyShadingPass pass(encoder, view, resources, scene);
    for (const BodyRenderInstance* receiver : heatmapReceivers)
        pass.DrawHeatmapShading(*receiver);
}

}  // namespace UI::Gx
