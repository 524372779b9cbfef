/*
 * Finds out which lights reach which part of the view. SetView cuts the view into tiles by column
 * and row, and each tile into slices by depth, and keeps a bounding sphere for each piece and side
 * planes for each column and row. Assign first tests lights against those planes, then against the
 * spheres of the tiles that are left, and packs the hits into one list of indexes with a table of
 * ranges. The grid needs its view before lights are assigned to it.
 */
#include "UI/Gx/Device/LightClusters.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <functional>
#include <numeric>

#include "Core/Types/Frustum.h"

namespace UI::Gx {

using Core::Types::Cone;
using Core::Types::Plane;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::Vector3f;
using Tile = ClusterGrid::Tile;

namespace {

// Neighbours share a hundredth, so that no pixel is rounded out of both.
constexpr float overlap = 1.01f;

// Each slice ends at the same multiple of its start, so slices grow with distance. From 1 to 16 in
// four slices, the starts would be 1, 2, 4, 8 and 16. The extra last entry is the end of the last
// slice.
const auto sliceStarts = [] {
    constexpr float ratio = ClusterGrid::farDistance / ClusterGrid::nearDistance;
    std::array<float, ClusterGrid::slices + 1> starts;
    for (size_t slice = 0; slice < starts.size(); ++slice)
        starts[slice] =
            ClusterGrid::nearDistance * std::pow(ratio, float(slice) / ClusterGrid::slices);
    return starts;
}();

// Makes a tile fill the clip space.
Matrix4f GetZoom(uint32_t tile) {
    constexpr float columns = ClusterGrid::columns, rows = ClusterGrid::rows;
    // With four columns, column 0 has x = 3 and covers clip x from -1 to -0.5: 4 * -1 + 3 = -1 and
    // 4 * -0.5 + 3 = 1. Dividing by the overlap widens this slightly on both sides.
    const float x = columns - 1 - 2.0f * (tile % ClusterGrid::columns);
    const float y = rows - 1 - 2.0f * (tile / ClusterGrid::columns);
    return {{{columns / overlap, 0, 0, 0},
             {0, rows / overlap, 0, 0},
             {0, 0, 1, 0},
             {x / overlap, y / overlap, 0, 1}}};
}

// Bounds every slice of a tile with a sphere in world space.
Tile CutTile(uint32_t index, const Matrix4f& view, const Matrix4f& projection) {
    Matrix4f toView = projection * GetZoom(index), toWorld = view;
    Tile tile;
    toView.Invert();
    toWorld.Invert();
    Vector3f origins[4], steps[4];  // of its edges: at depth 0, and for each metre of depth
    for (int corner = 0; corner < 4; ++corner) {
        const float right = corner & 1 ? 1 : -1, top = corner & 2 ? 1 : -1;
        const Vector3f near = toView.ProjectPoint({right, top, 0});
        const Vector3f further = toView.ProjectPoint({right, top, 0.5f});
        // Depth runs along negative z, so this step changes z by -1. From z = -1, adding step * -1
        // leads back to z = 0, the origin of the edge. Origins are kept per edge, as they only
        // coincide in a perspective view.
        const Vector3f step = (further - near) / (near.z - further.z);
        origins[corner] = toWorld.TransformPoint(near + step * near.z);
        steps[corner] = toWorld.TransformVector(step);
    }

    // Corners 0 and 3 are diagonally opposite, so their mean runs along the middle of the tile.
    const Vector3f origin = (origins[0] + origins[3]) / 2, step = (steps[0] + steps[3]) / 2;
    for (size_t slice = 0; slice < ClusterGrid::slices; ++slice) {
        const float near = sliceStarts[slice] / overlap, far = sliceStarts[slice + 1] * overlap;
        const Vector3f centre = origin + step * ((near + far) / 2);
        // The farthest of the eight corners sets the radius, so the sphere encloses the whole
        // piece.
        float largest = 0;
        for (int corner = 0; corner < 8; ++corner) {
            const Vector3f away =
                origins[corner % 4] + steps[corner % 4] * (corner < 4 ? near : far) - centre;
            largest = std::max(largest, away.Dot(away));
        }
        tile.x[slice] = centre.x;
        tile.y[slice] = centre.y;
        tile.z[slice] = centre.z;
        tile.radius[slice] = std::sqrt(largest);
    }
    return tile;
}

// A side rules the cone out when the apex is outside and no direction within the cone leads back.
// For a half angle of 30 degrees, the axis must point at least 30 degrees away from the side, a
// dot product of -0.5 or less. The length of the cone is ignored, so true only means perhaps.
bool MayHold(const ClusterGrid::Sides& sides, const Cone& cone) {
    return std::ranges::none_of(sides, [&](const Plane& side) {
        return side.GetDistance(cone.apex) < 0 && side.normal.Dot(cone.axis) <= -cone.sine;
    });
}
bool MayHold(const ClusterGrid::Sides& sides, const Sphere& sphere) {
    return std::ranges::none_of(
        sides, [&](const Plane& side) { return side.GetDistance(sphere.centre) < -sphere.radius; });
}

// Columns and rows are lanes, with a bit each. A tile lies in two of them.
uint32_t GetLanes(uint32_t tile) {
    // With 16 columns, tile 18 lies in column 2 and row 1 and gets bits 2 and 17. The sides in the
    // grid must keep this order, columns first, because FindLanes numbers its bits by it.
    return 1u << tile % ClusterGrid::columns |
           1u << (ClusterGrid::columns + tile / ClusterGrid::columns);
}

// Those that the light may reach. Asking them takes far fewer tests than asking every tile.
uint32_t FindLanes(const ClusterGrid& grid, const auto& reach) {
    uint32_t lanes = 0, bit = 1;
    for (const ClusterGrid::Sides& sides : grid.GetSides()) {
        lanes |= MayHold(sides, reach) ? bit : 0;
        bit <<= 1;
    }
    return lanes;
}
// A light without reach gets no lanes, so Assign skips it before asking for a cone or sphere that
// it does not hold.
uint32_t FindLanes(const ClusterGrid&, std::monostate) {
    return 0;
}

// These set the bit in the words of the slices that the light touches. Each light meets them all,
// in loops without a root or a branch, which the compiler runs several slices at a time.
void Mark(const Tile& tile, const Cone cone, uint32_t bit,
          ClusterGrid::BySlice<uint32_t>& __restrict words) {
    for (size_t i = 0; i < words.size(); ++i) {
        const float dx = tile.x[i] - cone.apex.x, dy = tile.y[i] - cone.apex.y,
                    dz = tile.z[i] - cone.apex.z;
        const float along = dx * cone.axis.x + dy * cone.axis.y + dz * cone.axis.z;
        const float squaredAside = dx * dx + dy * dy + dz * dz - along * along;
        // The sphere touches when its distance from the axis times the cosine is at most this
        // reach. Both sides are squared to avoid the root, which is valid because along >= -radius
        // keeps the reach from being negative.
        const float reach = tile.radius[i] + along * cone.sine;
        const bool touches = (along >= -tile.radius[i]) &
                             (squaredAside * cone.cosine * cone.cosine <= reach * reach);
        // Negating 1 gives all bits set and negating 0 gives none, so the bit is added without a
        // branch.
        words[i] |= -uint32_t(touches) & bit;
    }
}
void Mark(const Tile& tile, const Sphere sphere, uint32_t bit,
          ClusterGrid::BySlice<uint32_t>& __restrict words) {
    const auto [centre, range] = sphere;
    for (size_t i = 0; i < words.size(); ++i) {
        const float dx = tile.x[i] - centre.x, dy = tile.y[i] - centre.y, dz = tile.z[i] - centre.z;
        const float reach = tile.radius[i] + range;
        words[i] |= -uint32_t(dx * dx + dy * dy + dz * dz <= reach * reach) & bit;
    }
}

}  // namespace

void ClusterGrid::SetView(const Matrix4f& newView, const Matrix4f& newProjection) {
    // The revision is tested too, because before the first call nothing has been cut, even if the
    // matrices happen to match.
    if (revision > 0 && view == newView && projection == newProjection)
        return;
    view = newView;
    projection = newProjection;
    for (uint32_t tile = 0; tile < tiles; ++tile)
        cut[tile] = CutTile(tile, view, projection);
    const auto cutSides = [&](uint32_t tile) {
        return Core::Types::Frustum::FromMatrix(view * (projection * GetZoom(tile)));
    };
    // The first two planes bound a tile sideways and the next two vertically, so one tile from
    // each column and each row is enough.
    for (uint32_t column = 0; column < columns; ++column)
        std::copy_n(cutSides(column).planes, 2, sides[column].begin());
    for (uint32_t row = 0; row < rows; ++row)
        std::copy_n(cutSides(row * columns).planes + 2, 2, sides[columns + row].begin());
    ++revision;
}

// There must be at most maxLights lights, as the arrays are indexed without a check.
void LightClusters::Assign(std::span<const LightReach> lights, const ClusterGrid& grid) {
    std::array<uint32_t, maxLights> lanes;
    for (uint32_t light = 0; light < lights.size(); ++light)
        lanes[light] =
            std::visit([&](const auto& reach) { return FindLanes(grid, reach); }, lights[light]);

    members = {};
    for (uint32_t tile = 0; tile < tiles; ++tile) {
        const uint32_t both = GetLanes(tile);
        for (uint32_t light = 0; light < lights.size(); ++light) {
            // A tile is the crossing of a column and a row, so the light has to reach both.
            if ((lanes[light] & both) != both)
                continue;
            const auto mark = [&](const auto& reach) {
                // Light 37 is bit 5 of word 1.
                Mark(grid[tile], reach, 1u << light % 32, members[tile][light / 32]);
            };
            if (const auto* cone = std::get_if<Cone>(&lights[light]))
                mark(*cone);
            else
                mark(std::get<Sphere>(lights[light]));
        }
    }

    indexes.clear();
    for (uint32_t range = 0; range < rangeCount; ++range) {
        // Ranges run through all tiles of slice 0, then slice 1 and so on. After the last slice
        // follows one more round, in which each tile gets the lights of all its slices together.
        const uint32_t slice = range / tiles, first = uint32_t(indexes.size());
        for (uint32_t word = 0; word < maxLights / 32; ++word) {
            const auto& words = members[range % tiles][word];
            uint32_t bits = slice < slices
                                ? words[slice]
                                : std::accumulate(words.begin(), words.end(), 0u, std::bit_or());
            // Clears the lowest set bit each time, so indexes come out ascending: bits 10100 give
            // 2, then 4.
            for (; bits; bits &= bits - 1)
                indexes.push_back(32 * word + std::countr_zero(bits));
        }
        table[range] = {first, uint32_t(indexes.size()) - first};
    }
}

// The ranges of whole tiles come last, so everything from the first of them to the end belongs to
// them.
uint32_t LightClusters::CountTileEntries() const {
    return uint32_t(indexes.size()) - table[slices * tiles].first;
}

}  // namespace UI::Gx
