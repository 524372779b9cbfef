#pragma once

#include <cstdint>
#include <memory>
#include <utility>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Sphere.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "UI/Gx/Bodies/BodyInstanceDescription.h"
#include "UI/Gx/Bodies/BodyMeshCache.h"

namespace Model::Base {
class FilterSet;
class Layer;
class Material;
}  // namespace Model::Base

namespace UI::Gx {

class BodyRenderer;
class BodySkin;
class MaterialCache;
class ParticleMesh;
class RenderResources;
struct CachedMaterial;
struct Program;
struct RenderView;

// Which plots show the symbol of an object and not its body.
enum class DisplayCode : uint8_t { Body, SymbolInPlans, SymbolFromAbove };

// What the face of an LED panel gives to the fill light.
struct PanelEmission {
    float weight = 0;      // its area in m²
    float brightness = 0;  // luminance × intensity × area
    // The part of the picture that it shows: where that lies, and how often it fits into the whole
    Core::Types::Composite::Vector2f region;
    float regionSize = 1;
    Core::Types::Composite::Vector3f direction;  // the normal of the face, in the world
    TextureHandle picture;                       // may be null
};

// One body of an object, with all that passes need of it ready at hand. News of the object only
// marks a part of that as stale, on whichever thread it comes; the body renderer has it renewed.
class BodyRenderInstance final : private Model::Base::DocumentNodeExtension {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    enum Stale : uint32_t {
        staleVisibility = 1,
        staleMesh = 2,
        staleTransform = 4,
        staleAnimation = 8,
        staleMaterial = 16,
        staleAll = 31,
    };

    BodyRenderInstance(BodyRenderer& owner, const BodyInstanceDescription& description);
    ~BodyRenderInstance();

    void Invalidate(uint32_t parts);
    uint32_t TakeStaleParts() { return std::exchange(staleParts, 0); }
    bool IsStale(Stale part) const { return staleParts & part; }
    // Its object has gone or has other bodies now: nothing of the description may be used.
    bool IsRetired() const { return isRetired; }

    BodyMeshCache::Key GetMeshKey() const;
    bool UpdateMesh(BodyMeshCache& meshes, Renderer& renderer);  // true when it is another one
    void PrepareShaders(RenderResources& resources);
    void UpdateVisibility(const Model::Base::FilterSet* activeLayerSet);
    void UpdateTransform();
    void UpdateAnimation();
    void PrepareMaterial(MaterialCache& materials);
    void BuildParticleQuads(Renderer& renderer, RenderCommandEncoder& encoder,
                            const RenderView& view);

    bool IsParticles() const { return description.kind >= BodyInstanceKind::GasParticles; }
    bool IsTransparent() const;
    bool CastsShadow() const;
    const Model::Base::Material* GetSlotMaterial() const;     // null without one
    const Model::Base::Material* GetBuiltInMaterial() const;  // of a truss; else null
    PanelEmission GetPanelEmission() const;

    // By all rules but those of the frustum.
    bool IsVisible(const RenderView& view) const;
    bool IsSelected(const RenderView& view) const;
    bool ShowsHeatmap(const RenderView& view) const;  // of a focus plane
    const BodyMesh& GetPlanMesh() const { return secondMesh ? *secondMesh : *mesh; }
    // Plans and picks show bodies at rest, as the plot adjusts them and as a drag moves them; all
    // other passes take `worldMatrix`.
    static bool HasOwnTransformIn(const RenderView& view);
    Matrix4f GetDrawTransform(const RenderView& view) const;
    Core::Types::Composite::Sphere GetBounds(const Matrix4f& transform) const;

    // What is read for each draw comes first.
    Core::Types::Composite::Sphere bounds;  // in the world
    const Model::Base::Layer* layer = nullptr;
    bool isHidden = false, isSelected = false, isHighlighted = false, isMarked = false;
    bool isMirrored = false;  // so that its triangles run the other way round
    bool affectsLight = false;
    DisplayCode displayCode = DisplayCode::Body;
    std::shared_ptr<const BodyMesh> mesh, secondMesh;  // may be null
    std::shared_ptr<CachedMaterial> material;
    std::unique_ptr<BodySkin> skin;  // when the mesh has joints
    const Program* gBufferVertexProgram = nullptr;
    const Program* transparentVertexProgram = nullptr;
    Matrix4f worldMatrix;
    float scale = 1;

    const BodyInstanceDescription description;
    std::unique_ptr<LedPanel> panel;  // for that kind
    int32_t shadowCasterIndex = -1;
    uint32_t serial = 0;  // in the order in which they were made

private:
    void OnNodeRemoved(Model::Base::DocumentNode& node) override;
    void OnPropertyChanged(Model::Base::DocumentNode& node,
                           Model::Base::PropertyChange change) override;
    void OnChildPropertyChanged(Model::Base::DocumentNode& child,
                                Model::Base::PropertyChange change) override;
    void Retire();

    bool PassesFilters(const RenderView& view) const;
    bool IsReplacedBySymbol(const RenderView& view) const;
    Matrix4f GetBaseTransform(const RenderView& view) const;
    Matrix4f GetLiveTransform() const;
    Matrix4f ApplyMount(const Matrix4f& placement) const;

    BodyRenderer& owner;
    uint32_t staleParts = 0;
    bool isRetired = false;
    bool isOnObject = true;
    std::shared_ptr<ParticleMesh> particles;
};

}  // namespace UI::Gx
