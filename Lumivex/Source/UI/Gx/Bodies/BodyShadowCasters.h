#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Sphere.h"
#include "Core/Types/Cone.h"
#include "Core/Types/Frustum.h"

namespace Model::Base {
class Object;
}

namespace UI::Gx {

class BodyRenderInstance;
class RenderCommandEncoder;
struct Program;

// What a light, or one face of its cube, sees.
struct ShadowView {
    Core::Types::Composite::Matrix4f viewProjection;
    Core::Types::Frustum frustum;
    std::array<const Model::Base::Object*, 2> excluded{};  // cast no shadow here
    std::array<float, 3> userData{};                       // for the vertex program
};

// The vertex programs get POSITION, and a transform that leads all the way to the view's clip
// space; the skinned one also gets BLENDINDICES, BLENDWEIGHT and the matrices of
// Surfaces/Skinning.glsl.
struct ShadowPass {
    const Program* rigidVertexProgram = nullptr;
    const Program* skinnedVertexProgram = nullptr;
    std::span<const ShadowView> views;
};

// What lights ask of each caster, close together: a thousand lights may walk ten thousand of these.
struct BodyShadowCaster {
    Core::Types::Composite::Sphere bounds;  // in the world
    uint32_t hash = 0;                      // of its place, mesh and pose
    const Model::Base::Object* object = nullptr;
    const BodyRenderInstance* instance = nullptr;
};

// The bodies that cast shadows, in blocks of neighbours, most of which a light can skip whole.
class BodyShadowCasters {
public:
    // Takes those of the instances that cast any.
    void Collect(std::span<const std::unique_ptr<BodyRenderInstance>> instances);
    // After an instance has moved or changed its pose. True when that changes a shadow.
    bool Refresh(const BodyRenderInstance& instance);

    // Into an encoder that has its output and its depth test. Equal meshes become instances of one
    // draw, across all views.
    void DrawShadowCasters(RenderCommandEncoder& encoder, const ShadowPass& pass) const;

    // These change when a caster within the reach of a light comes, goes, moves or changes its
    // shape. Workers may ask them while the main thread waits.
    uint32_t ComputeSpotShadowCasterHash(const Core::Types::Cone& cone,
                                         const Model::Base::Object* excluded) const;
    uint32_t ComputeOmniShadowCasterHash(const Core::Types::Composite::Sphere& reach,
                                         const Model::Base::Object* excluded) const;

private:
    // Calls `visit` with each caster for whose bounds `reaches` holds.
    template <typename Reaches, typename Visit>
    void ForEachWithin(Reaches reaches, Visit visit) const;
    template <typename Reaches>
    uint32_t HashCasters(const Model::Base::Object* excluded, Reaches reaches) const;

    std::vector<BodyShadowCaster> casters;
    std::vector<Core::Types::Composite::Sphere> blocks;  // each around the next few casters
};

}  // namespace UI::Gx
