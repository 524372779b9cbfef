#include "UI/Gx/Device/LightClusters.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "Core/Concurrency/WorkerThread.h"
#include "Core/Types/Frustum.h"

namespace UI::Gx {

using Core::Types::Cone;
using Core::Types::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;

namespace {

// Neighbours share a hundredth, so that no pixel is rounded out of both.
constexpr float overlap = 1.01f;

// The part of the view behind one tile.
class Tile {
public:
    Tile(uint32_t tile, const Matrix4f& view, const Matrix4f& projection) {
        constexpr float columns = LightClusters::columns, rows = LightClusters::rows;
        const float x = columns - 1 - 2.0f * (tile % LightClusters::columns);
        const float y = rows - 1 - 2.0f * (tile / LightClusters::columns);
        const Matrix4f zoom{{{columns / overlap, 0, 0, 0},
                             {0, rows / overlap, 0, 0},
                             {0, 0, 1, 0},
                             {x / overlap, y / overlap, 0, 1}}};
        Matrix4f toView = projection * zoom, toWorld = view;
        frustum = Frustum::FromMatrix(view * toView);
        toView.Invert();
        toWorld.Invert();
        for (int corner = 0; corner < 4; ++corner) {
            const float right = corner & 1 ? 1 : -1, top = corner & 2 ? 1 : -1;
            const Vector3f near = toView.ProjectPoint({right, top, 0});
            const Vector3f further = toView.ProjectPoint({right, top, 0.5f});
            const Vector3f step = (further - near) / (near.z - further.z);
            origins[corner] = toWorld.TransformPoint(near + step * near.z);
            steps[corner] = toWorld.TransformVector(step);
        }
    }

    bool MayHold(const LightReach& reach) const {
        return std::ranges::none_of(
            std::span(frustum.planes, 4), [&](const Core::Types::Plane& side) {
                if (const auto* cone = std::get_if<Cone>(&reach))
                    return side.GetDistance(cone->apex) < 0 &&
                           side.normal.Dot(cone->axis) <= -cone->sine;
                const auto* sphere = std::get_if<Sphere>(&reach);
                return !sphere || side.GetDistance(sphere->centre) < -sphere->radius;
            });
    }

    Sphere GetBounds(float near, float far) const {
        Vector3f corners[8];
        for (int corner = 0; corner < 8; ++corner)
            corners[corner] = origins[corner % 4] + steps[corner % 4] * (corner < 4 ? near : far);
        Sphere bounds;
        for (const Vector3f& corner : corners)
            bounds.centre += corner / 8;
        for (const Vector3f& corner : corners)
            bounds.radius = std::max(bounds.radius, (corner - bounds.centre).GetLength());
        return bounds;
    }

private:
    Frustum frustum;
    Vector3f origins[4], steps[4];  // of its edges: at depth 0, and for each metre of depth
};

bool Touches(const LightReach& reach, const Sphere& bounds) {
    if (const auto* cone = std::get_if<Cone>(&reach))
        return cone->IntersectsSphere(bounds.centre, bounds.radius);
    const auto& sphere = std::get<Sphere>(reach);
    return (sphere.centre - bounds.centre).GetLength() <= sphere.radius + bounds.radius;
}

const auto sliceStarts = [] {
    constexpr float ratio = LightClusters::farDistance / LightClusters::nearDistance;
    std::array<float, LightClusters::slices + 1> starts;
    for (size_t slice = 0; slice < starts.size(); ++slice)
        starts[slice] =
            LightClusters::nearDistance * std::pow(ratio, float(slice) / LightClusters::slices);
    return starts;
}();

}  // namespace

void LightClusters::Assign(std::span<const LightReach> lights, const Matrix4f& view,
                           const Matrix4f& projection) {
    members = {};
    const auto assignTile = [&](uint32_t index) {
        const Tile tile(index, view, projection);
        uint32_t candidates[maxLights], count = 0;
        for (uint32_t light = 0; light < lights.size(); ++light) {
            if (tile.MayHold(lights[light]))
                candidates[count++] = light;
        }
        for (uint32_t slice = 0; slice < slices && count > 0; ++slice) {
            const Sphere bounds =
                tile.GetBounds(sliceStarts[slice] / overlap, sliceStarts[slice + 1] * overlap);
            for (const uint32_t light : std::span(candidates, count)) {
                if (!Touches(lights[light], bounds))
                    continue;
                members[slice * tiles + index][light / 64] |= uint64_t(1) << light % 64;
                members[slices * tiles + index][light / 64] |= uint64_t(1) << light % 64;
            }
        }
    };
    Core::Concurrency::ParallelFor(tiles, std::cref(assignTile));

    indexes.clear();
    for (uint32_t range = 0; range < rangeCount; ++range) {
        const auto first = uint32_t(indexes.size());
        for (uint32_t word = 0; word < members[range].size(); ++word) {
            for (uint64_t bits = members[range][word]; bits; bits &= bits - 1)
                indexes.push_back(64 * word + std::countr_zero(bits));
        }
        table[range] = {first, uint32_t(indexes.size()) - first};
    }
}

uint32_t LightClusters::CountTileEntries() const {
    return uint32_t(indexes.size()) - table[slices * tiles].first;
}

}  // namespace UI::Gx
