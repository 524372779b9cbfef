#include "UI/Gx/Device/LightClusters.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>
#include <optional>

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

template <typename T>
using BySlice = std::array<T, LightClusters::slices>;

const auto sliceStarts = [] {
    constexpr float ratio = LightClusters::farDistance / LightClusters::nearDistance;
    std::array<float, LightClusters::slices + 1> starts;
    for (size_t slice = 0; slice < starts.size(); ++slice)
        starts[slice] =
            LightClusters::nearDistance * std::pow(ratio, float(slice) / LightClusters::slices);
    return starts;
}();

// The spheres around the slices of a tile. Each light meets them all, in loops without a root or a
// branch, which the compiler runs several slices at a time.
struct SliceBounds {
    // Sets the bit in the words of the slices that the light touches.
    void Mark(const Cone cone, uint32_t bit, BySlice<uint32_t>& __restrict words) const {
        for (size_t i = 0; i < words.size(); ++i) {
            const float dx = x[i] - cone.apex.x, dy = y[i] - cone.apex.y, dz = z[i] - cone.apex.z;
            const float along = dx * cone.axis.x + dy * cone.axis.y + dz * cone.axis.z;
            const float squaredAside = dx * dx + dy * dy + dz * dz - along * along;
            const float reach = radius[i] + along * cone.sine;
            const bool touches =
                (along >= -radius[i]) & (squaredAside * cone.cosine * cone.cosine <= reach * reach);
            words[i] |= -uint32_t(touches) & bit;
        }
    }
    void Mark(const Sphere sphere, uint32_t bit, BySlice<uint32_t>& __restrict words) const {
        const auto [centre, range] = sphere;
        for (size_t i = 0; i < words.size(); ++i) {
            const float dx = x[i] - centre.x, dy = y[i] - centre.y, dz = z[i] - centre.z;
            const float reach = radius[i] + range;
            words[i] |= -uint32_t(dx * dx + dy * dy + dz * dz <= reach * reach) & bit;
        }
    }

    BySlice<float> x, y, z, radius;
};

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

    SliceBounds GetBounds() const {
        const Vector3f origin = (origins[0] + origins[3]) / 2, step = (steps[0] + steps[3]) / 2;
        SliceBounds bounds;
        for (size_t slice = 0; slice < LightClusters::slices; ++slice) {
            const float near = sliceStarts[slice] / overlap, far = sliceStarts[slice + 1] * overlap;
            const Vector3f centre = origin + step * ((near + far) / 2);
            float largest = 0;
            for (int corner = 0; corner < 8; ++corner) {
                const Vector3f away =
                    origins[corner % 4] + steps[corner % 4] * (corner < 4 ? near : far) - centre;
                largest = std::max(largest, away.Dot(away));
            }
            bounds.x[slice] = centre.x;
            bounds.y[slice] = centre.y;
            bounds.z[slice] = centre.z;
            bounds.radius[slice] = std::sqrt(largest);
        }
        return bounds;
    }

private:
    Frustum frustum;
    Vector3f origins[4], steps[4];  // of its edges: at depth 0, and for each metre of depth
};

}  // namespace

void LightClusters::Assign(std::span<const LightReach> lights, const Matrix4f& view,
                           const Matrix4f& projection) {
    const auto assignTile = [&](uint32_t index) {
        const Tile tile(index, view, projection);
        std::optional<SliceBounds> bounds;
        members[index] = {};
        for (uint32_t light = 0; light < lights.size(); ++light) {
            if (!tile.MayHold(lights[light]))
                continue;
            if (!bounds)
                bounds = tile.GetBounds();
            BySlice<uint32_t>& words = members[index][light / 32];
            if (const auto* cone = std::get_if<Cone>(&lights[light]))
                bounds->Mark(*cone, 1u << light % 32, words);
            else
                bounds->Mark(std::get<Sphere>(lights[light]), 1u << light % 32, words);
        }
    };
    Core::Concurrency::ParallelFor(tiles, std::cref(assignTile));

    indexes.clear();
    for (uint32_t range = 0; range < rangeCount; ++range) {
        const uint32_t slice = range / tiles, first = uint32_t(indexes.size());
        for (uint32_t word = 0; word < maxLights / 32; ++word) {
            const BySlice<uint32_t>& words = members[range % tiles][word];
            uint32_t bits = slice < slices
                                ? words[slice]
                                : std::accumulate(words.begin(), words.end(), 0u, std::bit_or());
            for (; bits; bits &= bits - 1)
                indexes.push_back(32 * word + std::countr_zero(bits));
        }
        table[range] = {first, uint32_t(indexes.size()) - first};
    }
}

uint32_t LightClusters::CountTileEntries() const {
    return uint32_t(indexes.size()) - table[slices * tiles].first;
}

}  // namespace UI::Gx
