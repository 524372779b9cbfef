#include "UI/Gx/Bodies/BodyShadowCasters.h"

#include <algorithm>
#include <cstring>

#include "Core/Types/Hash.h"
#include "UI/Gx/Bodies/BodyRenderInstance.h"
#include "UI/Gx/Bodies/BodySkin.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace UI::Gx {

using Core::Types::Frustum;
using Core::Types::Composite::Sphere;
using Model::Base::Object;
namespace Hash = Core::Types::Hash;

namespace {

BodyShadowCaster Describe(const BodyRenderInstance& instance) {
    const uint32_t shape[] = {instance.mesh->serial,
                              instance.skin ? instance.skin->GetRevision() : 0};
    uint32_t hash = Hash::contentSeed;
    Hash::OfMatrix4(hash, instance.worldMatrix);
    Hash::AddBytes(hash, shape, sizeof shape);
    return {instance.bounds, hash, instance.description.object, &instance};
}

// A sum, so that the order of the casters does not count.
template <typename Reaches>
uint32_t HashCasters(std::span<const BodyShadowCaster> casters, const Object* excluded,
                     Reaches reaches) {
    uint32_t hash = Hash::contentSeed;
    for (const BodyShadowCaster& caster : casters) {
        if (caster.object != excluded && reaches(caster.bounds))
            hash += caster.hash;
    }
    return hash;
}

}  // namespace

void BodyShadowCasters::Collect(std::span<const std::unique_ptr<BodyRenderInstance>> instances) {
    std::vector<BodyRenderInstance*> casting;
    for (const auto& instance : instances) {
        instance->shadowCasterIndex = -1;
        if (instance->CastsShadow())
            casting.push_back(instance.get());
    }
    std::ranges::stable_sort(casting, {},
                             [](const auto* instance) { return instance->mesh->serial; });
    casters.clear();
    for (BodyRenderInstance* instance : casting) {
        instance->shadowCasterIndex = int32_t(casters.size());
        casters.push_back(Describe(*instance));
    }
}

bool BodyShadowCasters::Refresh(const BodyRenderInstance& instance) {
    if (instance.shadowCasterIndex < 0)
        return false;
    BodyShadowCaster& caster = casters[size_t(instance.shadowCasterIndex)];
    const uint32_t oldHash = caster.hash;
    caster = Describe(instance);
    return caster.hash != oldHash;
}

void BodyShadowCasters::DrawShadowCasters(RenderCommandEncoder& encoder,
                                          const ShadowPass& pass) const {
    encoder.SetSortDraws(true);
    encoder.SetAllowInstancing(true);
    encoder.SetUserDataSize(sizeof(uint32_t));
    DrawRecord& bound = encoder.bound;
    bound.depthWrite = true;
    bound.depthCompare = DepthCompare::Less;
    bound.fragmentProgram = pass.fragmentProgram;

    for (const BodyShadowCaster& caster : casters) {
        if (std::ranges::find(pass.excluded, caster.object) != pass.excluded.end())
            continue;
        for (uint32_t face = 0; face < pass.faces.size(); ++face) {
            if (pass.faces[face].ClassifySphere(caster.bounds.centre, caster.bounds.radius) ==
                Frustum::Side::Outside)
                continue;
            const BodyRenderInstance& instance = *caster.instance;
            bound.vertexProgram =
                instance.skin ? pass.skinnedVertexProgram : pass.rigidVertexProgram;
            bound.vertexStorage = instance.skin ? instance.skin->GetBuffer() : nullptr;
            bound.objectTransform = instance.worldMatrix;
            std::memcpy(encoder.userData.data(), &face, sizeof face);
            instance.mesh->DrawShadow(encoder);
        }
    }

    bound.vertexStorage = nullptr;
    encoder.SetSortDraws(false);
    encoder.SetAllowInstancing(false);
    encoder.SetUserDataSize(0);
}

uint32_t BodyShadowCasters::ComputeSpotShadowCasterHash(const Core::Types::Cone& cone,
                                                        const Object* excluded) const {
    return HashCasters(casters, excluded, [&cone](const Sphere& bounds) {
        return cone.IntersectsSphere(bounds.centre, bounds.radius);
    });
}

uint32_t BodyShadowCasters::ComputeOmniShadowCasterHash(const Sphere& reach,
                                                        const Object* excluded) const {
    return HashCasters(casters, excluded, [&reach](const Sphere& bounds) {
        const auto between = bounds.centre - reach.centre;
        const float touching = bounds.radius + reach.radius;
        return between.Dot(between) < touching * touching;
    });
}

}  // namespace UI::Gx
