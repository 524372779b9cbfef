#pragma once

#include <atomic>
#include <memory>
#include <span>
#include <vector>

#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "UI/Gx/Scene/ExtensionKind.h"
#include "UI/Gx/Scene/ObjectList.h"

namespace Model::Base {
class FilterSet;
class Project;
class ReflectionPlane;
class Smoke;
}  // namespace Model::Base

namespace UI::Gx {

class BodyRenderer;
class EnvironmentLighting;
class FillLightingRenderer;
class LightSources;
class MaterialCache;
class OverlayRenderer;
class ReferenceGrid;
class RenderCommandEncoder;
class Renderer;
class RenderResources;
class TextureCache;
class ViewportRenderer;
struct RenderView;

// What all views of one project draw from. It gives each object its render instances, which from
// then on follow the object themselves: news only marks them, and Prepare does the work.
//
//   ProjectRenderer& scene = ProjectRenderer::Get(project, renderer, resources);
//   scene.Prepare(live);                          once for a frame or a pick
//   scene.DrawViewGeometry(encoder, view);        once for each pass
//
// It belongs to the main thread, which holds the document for reading from Prepare to the last
// draw. It goes with the project, which must go before the renderer and its resources.
class ProjectRenderer final : private Model::Base::DocumentNodeExtension,
                              public Model::RealTime::RealTimeRenderer {
public:
    // The project's own, which the first call makes.
    static ProjectRenderer& Get(Model::Base::Project& project, Renderer& renderer,
                                RenderResources& resources);

    // Brings everything up to date; what an earlier view of this frame has done is not done again.
    // Only `live` views need lights and animation.
    void Prepare(bool live);
    // The next live Prepare updates the lights, also within this frame: for new shadow settings.
    void InvalidateLights() { areLightsPrepared = false; }

    void DrawViewGeometry(RenderCommandEncoder& encoder, const RenderView& view);  // by its pass
    void DrawGrid(RenderCommandEncoder& encoder, const RenderView& view);

    void AddView(ViewportRenderer& view) { views.push_back(&view); }
    void RemoveView(ViewportRenderer& view) { std::erase(views, &view); }
    std::span<ViewportRenderer* const> GetViews() const { return views; }

    Model::Base::Project& GetProject() const { return project; }
    TextureCache& GetTextureCache() const { return *textureCache; }
    BodyRenderer& GetBodyRenderer() const { return *bodyRenderer; }
    EnvironmentLighting& GetEnvironmentLighting() const { return *environmentLighting; }
    FillLightingRenderer& GetFillLighting() const { return *fillLighting; }
    LightSources& GetLightSources() const { return *lightSources; }
    std::span<Model::Base::ReflectionPlane* const> GetReflectionPlanes() const {
        return reflectionPlanes.Get();
    }
    std::span<Model::Base::Smoke* const> GetSmokeBoxes() const { return smokeBoxes.Get(); }
    // Objects outside it neither give light nor cast shadows. Null: all do.
    const Model::Base::FilterSet* GetActiveLayerSet() const { return activeLayerSet; }

    void BeginRealTimeFrame(bool live) override;
    void EndRealTimeFrame() override;

private:
    class SynchronizationVisitor;

    ProjectRenderer(Model::Base::Project& project, Renderer& renderer, RenderResources& resources);
    ~ProjectRenderer();

    void OnNodeRemoved(Model::Base::DocumentNode& node) override;
    void OnChildPropertyChanged(Model::Base::DocumentNode& child,
                                Model::Base::PropertyChange change) override;

    void Synchronize();
    void UpdateActiveLayerSet();
    void PrepareBodies(bool live);
    void PrepareLights();
    void PrepareIndirectLight();

    Model::Base::Project& project;
    Renderer& renderer;
    RenderResources& resources;

    const std::unique_ptr<TextureCache> textureCache;
    const std::unique_ptr<MaterialCache> materialCache;
    const std::unique_ptr<BodyRenderer> bodyRenderer;
    const std::unique_ptr<EnvironmentLighting> environmentLighting;
    const std::unique_ptr<FillLightingRenderer> fillLighting;
    const std::unique_ptr<LightSources> lightSources;
    const std::unique_ptr<ReferenceGrid> grid;
    const std::unique_ptr<OverlayRenderer> overlays;
    ObjectList<Model::Base::ReflectionPlane> reflectionPlanes{ExtensionKind::reflectionPlane};
    ObjectList<Model::Base::Smoke> smokeBoxes{ExtensionKind::smokeBox};

    std::vector<ViewportRenderer*> views;
    const Model::Base::FilterSet* activeLayerSet = nullptr;

    // Marks that news leaves, under the document's lock
    bool needsSynchronization = true;
    bool isLayerSetStale = true;
    // Cleared by each frame and by each change of the project
    std::atomic<bool> areBodiesPrepared = false;
    std::atomic<bool> areLightsPrepared = false;
};

}  // namespace UI::Gx
