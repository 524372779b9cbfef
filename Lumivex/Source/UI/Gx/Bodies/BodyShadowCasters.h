#pragma once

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

// What one shadow map, or the faces of one cube, is drawn with. The vertex programs get POSITION,
// and the number of the face as one word of user data; the skinned one also gets BLENDINDICES,
// BLENDWEIGHT and the matrices of Surfaces/Skinning.glsl.
struct ShadowPass {
    const Program* rigidVertexProgram = nullptr;
    const Program* skinnedVertexProgram = nullptr;
    const Program* fragmentProgram = nullptr;
    std::span<const Model::Base::Object* const> excluded;  // cast no shadow here
    std::span<const Core::Types::Frustum> faces;           // one for each view of the encoder
};

// What lights ask of each caster, close together: a thousand lights may walk ten thousand of these.
struct BodyShadowCaster {
    Core::Types::Composite::Sphere bounds;  // in the world
    uint32_t hash = 0;                      // of its place, mesh and pose
    const Model::Base::Object* object = nullptr;
    const BodyRenderInstance* instance = nullptr;
};

// The bodies that cast shadows, ordered by mesh so that equal ones become instances of one draw.
class BodyShadowCasters {
public:
    // Takes those of the instances that cast any.
    void Collect(std::span<const std::unique_ptr<BodyRenderInstance>> instances);
    // After an instance has moved or changed its pose. True when that changes a shadow.
    bool Refresh(const BodyRenderInstance& instance);

    // Into an encoder that has its output and its views.
    void DrawShadowCasters(RenderCommandEncoder& encoder, const ShadowPass& pass) const;

    // These change when a caster within the reach of a light comes, goes, moves or changes its
    // shape. Workers may ask them while the main thread waits.
    uint32_t ComputeSpotShadowCasterHash(const Core::Types::Cone& cone,
                                         const Model::Base::Object* excluded) const;
    uint32_t ComputeOmniShadowCasterHash(const Core::Types::Composite::Sphere& reach,
                                         const Model::Base::Object* excluded) const;

private:
    std::vector<BodyShadowCaster> casters;
};

}  // namespace UI::Gx
