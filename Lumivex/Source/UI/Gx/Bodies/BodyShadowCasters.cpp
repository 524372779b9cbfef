/*
 * Keeps a compact record of each body that casts a shadow, grouped into blocks of neighbours with
 * a sphere around each block. Collect builds both lists from the instances, and Refresh replaces a
 * single record in place between two collections. Drawing and hashing share one walk, which tests
 * a block's sphere before the casters in it. The records point to the instances, so Collect must
 * run again before a walk once any of those are destroyed.
 */
#include "UI/Gx/Bodies/BodyShadowCasters.h"

#include <algorithm>
#include <cstring>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Hash.h"
#include "UI/Gx/Bodies/BodyRenderInstance.h"
#include "UI/Gx/Bodies/BodySkin.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace UI::Gx {

using Core::Types::BoundingBox;
using Core::Types::Frustum;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;
using Model::Base::Object;
namespace Hash = Core::Types::Hash;

namespace {

// Caster i belongs to block i / 16, which holds only while every block but the last is full.
constexpr size_t blockSize = 16;

// The hash covers the mesh serial, the skin's revision and the world matrix. Bodies without a skin
// use revision 0. A new pose therefore shows up only after BodySkin::Upload has raised the
// revision.
BodyShadowCaster Describe(const BodyRenderInstance& instance) {
    const uint32_t shape[] = {instance.mesh->serial,
                              instance.skin ? instance.skin->GetRevision() : 0};
    uint32_t hash = Hash::contentSeed;
    Hash::OfMatrix4(hash, instance.worldMatrix);
    Hash::AddBytes(hash, shape, sizeof shape);
    return {instance.bounds, hash, instance.description.object, &instance};
}

// Any place will do for a body that has none.
Vector3f GetPlace(const BodyRenderInstance* instance) {
    // A centre that is not finite would spoil the extent and the ordering in nth_element, so the
    // origin stands in for it.
    return instance->bounds.centre.IsFinite() ? instance->bounds.centre : Vector3f();
}

BoundingBox GetExtent(std::span<BodyRenderInstance* const> instances) {
    BoundingBox box;
    for (const BodyRenderInstance* instance : instances)
        box.IncludePoint(GetPlace(instance));
    return box;
}

// Halves them across their longest side, again and again, down to whole blocks.
void GatherNeighbours(std::span<BodyRenderInstance*> instances) {
    // Also ends the recursion for an empty list.
    if (instances.size() <= blockSize)
        return;
    const BoundingBox box = GetExtent(instances);
    const Vector3f size = box.maximum - box.minimum;
    const auto longest = std::ranges::max({&Vector3f::x, &Vector3f::y, &Vector3f::z}, {},
                                          [&](auto axis) { return size.*axis; });
    // Rounds half the count up to a multiple of 16, so that only the very last block can be partly
    // filled: 40 bodies split into 32 and 8, and 17 into 16 and 1. Splitting by count also ends
    // when all bodies share one place.
    const size_t half = (instances.size() / 2 + blockSize - 1) / blockSize * blockSize;
    // Only parts the two sides at `half`; the order within each side does not matter.
    std::ranges::nth_element(instances, instances.begin() + half, {},
                             [&](const auto* instance) { return GetPlace(instance).*longest; });
    GatherNeighbours(instances.first(half));
    GatherNeighbours(instances.subspan(half));
}

// Grows the radius and leaves the centre. Bodies at x = 0 and 10 with radii 1 and 4 give a block
// centre of 5 and a radius of max(5 + 1, 5 + 4) = 9.
void Enclose(Sphere& block, const Sphere& bounds) {
    block.radius =
        std::max(block.radius, (bounds.centre - block.centre).GetLength() + bounds.radius);
}

}  // namespace

void BodyShadowCasters::Collect(std::span<const std::unique_ptr<BodyRenderInstance>> instances) {
    std::vector<BodyRenderInstance*> casting;
    for (const auto& instance : instances) {
        // Clears the old index, so that Refresh ignores a body that no longer casts.
        instance->shadowCasterIndex = -1;
        if (instance->CastsShadow())
            casting.push_back(instance.get());
    }
    GatherNeighbours(casting);
    casters.clear();
    blocks.clear();
    for (size_t first = 0; first < casting.size(); first += blockSize) {
        const auto members =
            std::span(casting).subspan(first, std::min(blockSize, casting.size() - first));
        const BoundingBox box = GetExtent(members);
        // Starts with radius 0 in the middle of the members' centres; Enclose then widens it for
        // each member.
        blocks.push_back({(box.minimum + box.maximum) / 2, 0});
        for (BodyRenderInstance* instance : members) {
            instance->shadowCasterIndex = int32_t(casters.size());
            casters.push_back(Describe(*instance));
            Enclose(blocks.back(), instance->bounds);
        }
    }
}

// Leaves the body in its block even if it has moved far away. The block's sphere only grows, so it
// stays correct but skips less until the next Collect.
bool BodyShadowCasters::Refresh(const BodyRenderInstance& instance) {
    if (instance.shadowCasterIndex < 0)
        return false;
    const auto index = size_t(instance.shadowCasterIndex);
    // The record is replaced in any case; the old hash only serves to tell whether a shadow
    // changes.
    const uint32_t oldHash = std::exchange(casters[index], Describe(instance)).hash;
    Enclose(blocks[index / blockSize], instance.bounds);
    return casters[index].hash != oldHash;
}

template <typename Reaches, typename Visit>
void BodyShadowCasters::ForEachWithin(Reaches reaches, Visit visit) const {
    for (size_t block = 0; block < blocks.size(); ++block) {
        if (!reaches(blocks[block]))
            continue;
        // The last block may hold fewer than 16 casters.
        const size_t end = std::min((block + 1) * blockSize, casters.size());
        for (size_t index = block * blockSize; index < end; ++index) {
            if (reaches(casters[index].bounds))
                visit(casters[index]);
        }
    }
}

// A sum, so that the order of the casters does not count.
template <typename Reaches>
uint32_t BodyShadowCasters::HashCasters(const Object* excluded, Reaches reaches) const {
    // The sum may wrap around, which is well defined for unsigned numbers. With no caster in reach
    // it stays at the seed.
    uint32_t hash = Hash::contentSeed;
    ForEachWithin(reaches, [&](const BodyShadowCaster& caster) {
        if (caster.object != excluded)
            hash += caster.hash;
    });
    return hash;
}

void BodyShadowCasters::DrawShadowCasters(RenderCommandEncoder& encoder,
                                          const ShadowPass& pass) const {
    encoder.SetSortDraws(true);
    encoder.SetAllowInstancing(true);
    encoder.SetUserDataSize(sizeof ShadowView::userData);
    DrawRecord& bound = encoder.bound;
    for (const ShadowView& view : pass.views) {
        // Has to precede the view's draws, which carry these values along.
        std::memcpy(encoder.userData.data(), &view.userData, sizeof view.userData);
        const auto isSeen = [&view](const Sphere& bounds) {
            return view.frustum.ClassifySphere(bounds.centre, bounds.radius) !=
                   Frustum::Side::Outside;
        };
        ForEachWithin(isSeen, [&](const BodyShadowCaster& caster) {
            // Compares objects and not instances, so all bodies of an excluded object are left
            // out.
            if (std::ranges::find(view.excluded, caster.object) != view.excluded.end())
                return;
            const BodyRenderInstance& instance = *caster.instance;
            bound.vertexProgram =
                instance.skin ? pass.skinnedVertexProgram : pass.rigidVertexProgram;
            bound.vertexStorage = instance.skin ? instance.skin->GetBuffer() : nullptr;
            // The world matrix applies first, then the view's, so the vertex program needs no
            // second transform.
            bound.objectTransform = instance.worldMatrix * view.viewProjection;
            instance.mesh->DrawShadow(encoder);
        });
    }
}

uint32_t BodyShadowCasters::ComputeSpotShadowCasterHash(const Core::Types::Cone& cone,
                                                        const Object* excluded) const {
    return HashCasters(excluded, [&cone](const Sphere& bounds) {
        return cone.IntersectsSphere(bounds.centre, bounds.radius);
    });
}

uint32_t BodyShadowCasters::ComputeOmniShadowCasterHash(const Sphere& reach,
                                                        const Object* excluded) const {
    return HashCasters(excluded, [&reach](const Sphere& bounds) {
        const auto between = bounds.centre - reach.centre;
        const float touching = bounds.radius + reach.radius;
        // Compares squares to save the root. Spheres that merely touch do not count: radii 1 and 2
        // at distance 3 give 9 < 9.
        return between.Dot(between) < touching * touching;
    });
}

}  // namespace UI::Gx
