#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "UI/Gx/Bodies/BodyMeshCache.h"
#include "UI/Gx/Bodies/BodyRenderInstance.h"
#include "UI/Gx/Bodies/BodyShadowCasters.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace Model::Base {
class FilterSet;
}

namespace UI::Gx {

class MaterialCache;
class ProjectRenderer;
class RenderCommandEncoder;
class Renderer;
class RenderResources;
struct RenderView;

// What transparent bodies need of the frame around them.
struct TransparentInputs {
    std::array<float, 3> ambientLight{};  // cd/m², as the opaque bodies get it
    float fillLevel = 0;
    TextureHandle blurredOpaque;
    std::array<float, 2> blurredShare{1, 1};  // of its width and height, that this frame fills
    TextureHandle reflections;                // pixel for pixel
};

// Draws all that has a mesh, and the particles of effects.
//
//   instances        one for each body of an object, those of one object side by side
//     meshes         shared by model                          BodyMeshCache
//     materials      shared by content                        MaterialCache
//   opaque, emissive, transparent, shadowCasters and the other lists
//                    point into the instances; Update makes them anew when their members change
//
// The project renderer updates it; from then until the document's lock is released, views draw.
class BodyRenderer {
public:
    BodyRenderer(Renderer& renderer, RenderResources& resources, MaterialCache& materials,
                 ProjectRenderer& scene);
    ~BodyRenderer();

    void CreateInstance(const BodyInstanceDescription& description);
    // Of objects that have left the project, or have got other bodies and need new instances.
    void DestroyRetiredInstances();
    void SetActiveLayerSet(const Model::Base::FilterSet* layerSet);  // also when its items change

    // Does what news has marked, and takes the new pictures of live materials. These two are true
    // when a shadow changes.
    bool Update(RenderCommandEncoder& encoder);
    bool Animate(RenderCommandEncoder& encoder, double seconds);
    // For each live view, before its passes: turns the particles to its camera.
    void BuildParticleQuads(RenderCommandEncoder& encoder, const RenderView& view);

    bool HasEmissiveInstances() const { return !emissive.empty() || !glowing.empty(); }
    bool HasTransparentInstances() const { return !transparent.empty(); }
    bool HasFrostedInstances() const;                        // which need the blurred picture
    bool HasHeatmapReceivers(const RenderView& view) const;  // that this view shows
    std::span<BodyRenderInstance* const> GetLedPanels() const { return ledPanels; }
    const BodyShadowCasters& GetShadowCasters() const { return shadowCasters; }

    // Each sets the depth test, blending and culling that it needs, and leaves the encoder's views,
    // viewport, scissor, stencil and pass parameters as they are.
    void Draw(RenderCommandEncoder& encoder, const RenderView& view);  // for the view's pass
    void DrawTransparent(RenderCommandEncoder& encoder, const RenderView& view,
                         const TransparentInputs& inputs);
    void DrawHeatmapShading(RenderCommandEncoder& encoder, const RenderView& view);  // in lux

private:
    friend BodyRenderInstance;

    void InvalidateOutdatedMaterials();
    void AcquireMeshes();
    void UpdateInstance(BodyRenderInstance& instance);
    void UpdateMaterials(RenderCommandEncoder& encoder);
    void CollectInstances();
    void Classify(BodyRenderInstance& instance);
    void SortTransparentInstances(const RenderView& view);

    Renderer& renderer;
    RenderResources& resources;
    MaterialCache& materials;
    ProjectRenderer& scene;
    BodyMeshCache meshes;
    const Model::Base::FilterSet* activeLayerSet = nullptr;

    std::vector<std::unique_ptr<BodyRenderInstance>> instances;
    uint32_t nextSerial = 0;
    std::vector<BodyRenderInstance*> stale;  // those that news has marked
    bool hasRetiredInstances = false;

    bool areListsStale = false;
    bool haveCastersChanged = false;                    // since the last Update
    std::vector<BodyRenderInstance*> opaque, emissive;  // by material and mesh
    std::vector<BodyRenderInstance*> glowing;           // shapes and panels, which add their light
    std::vector<BodyRenderInstance*> transparent;
    std::vector<BodyRenderInstance*> ledPanels;
    std::vector<BodyRenderInstance*> heatmapReceivers;
    std::vector<BodyRenderInstance*> animated;
    std::vector<BodyRenderInstance*> followers;  // of media streams, which may come and go
    std::vector<BodyRenderInstance*> streaming;  // one for each material with a live picture
    BodyShadowCasters shadowCasters;
};

}  // namespace UI::Gx
