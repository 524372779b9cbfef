#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <variant>
#include <vector>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Sphere.h"
#include "Core/Types/Cone.h"
#include "Core/Types/Plane.h"

namespace UI::Gx {

// Where a light reaches; nowhere while it throws none.
using LightReach = std::variant<std::monostate, Core::Types::Cone, Core::Types::Composite::Sphere>;

// Cuts a view into tiles, whose rows count from the bottom, and each tile into slices of depth. All
// lists of lights share it.
class ClusterGrid {
public:
    static constexpr uint32_t columns = 16, rows = 8, tiles = columns * rows;
    static constexpr uint32_t slices = 24;  // each half as deep again as the one before
    static constexpr float nearDistance = 0.1f, farDistance = 2000;

    template <typename T>
    using BySlice = std::array<T, slices>;
    struct Tile {
        BySlice<float> x, y, z, radius;  // of the spheres around the slices
    };
    using Sides = std::array<Core::Types::Plane, 2>;  // left and right, or bottom and top

    // Does nothing for the view that it has.
    void SetView(const Core::Types::Composite::Matrix4f& newView,
                 const Core::Types::Composite::Matrix4f& newProjection);
    const Tile& operator[](uint32_t tile) const { return cut[tile]; }
    const std::array<Sides, columns + rows>& GetSides() const { return sides; }
    uint32_t GetRevision() const { return revision; }  // 0 before it has a view

private:
    std::array<Tile, tiles> cut;
    std::array<Sides, columns + rows> sides;  // of the columns, then of the rows
    Core::Types::Composite::Matrix4f view, projection;
    uint32_t revision = 0;
};

// Tells for each part of a view which lights may reach it, so that a pixel visits only those.
//
//   table[slice * tiles + row * columns + column]    a cluster  -> a range of `indexes`
//   table[slices * tiles + row * columns + column]   a whole tile, for the haze
//
// Lights/Clusters.glsl reads both arrays.
class LightClusters {
public:
    static constexpr uint32_t maxLights = 128;
    static constexpr uint32_t tiles = ClusterGrid::tiles, slices = ClusterGrid::slices;
    static constexpr uint32_t rangeCount = (slices + 1) * tiles;

    struct Range {
        uint32_t first, count;
    };

    void Assign(std::span<const LightReach> lights, const ClusterGrid& grid);
    uint32_t CountTileEntries() const;  // what the haze costs

    std::array<Range, rangeCount> table{};
    std::vector<uint32_t> indexes;

private:
    // A bit for each light: by tile, by 32 lights, by slice
    std::array<std::array<ClusterGrid::BySlice<uint32_t>, maxLights / 32>, tiles> members;
};

}  // namespace UI::Gx
