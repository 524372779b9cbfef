/*
 * Finds the trusses that hang together by searching outwards from the first ones. The ends of all
 * candidates are first put into a grid of cells in scene coordinates; then the ends of each truss
 * reached are looked up there, and what they join is queued in turn. The grid merely narrows the
 * search, and AreJoined decides.
 */
#include "Model/Operations/TrussConnections.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>

#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Scenery/Truss.h"

namespace Model::Operations {

using Base::BodyModel;
using Base::Truss;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

using End = BodyModel::SnapLine;

constexpr float largestGap = 0.001f;    // metres
constexpr float largestKink = 0.01f;    // radians
// A cell is 62.5 mm wide and a search box 2 mm.
constexpr float cellsPerMetre = 16;     // so that a search seldom reaches into a second cell
constexpr float farthestCell = 1.0e9f;  // keeps its number within an int32_t

// In the scene.
template <typename Function>
void ForEachEnd(const Truss& truss, Function function) {
    if (!truss.Body->Model.Get())
        return;
    const Matrix4f& placement = truss.GetSceneTransformation();
    for (const End& own : truss.Body->Model.Get()->Model->SnapLines) {
        // The direction is normalized again because the placement may scale, and AreJoined needs
        // unit vectors.
        const End end{placement.TransformPoint(own.Point),
                      placement.TransformVector(own.Direction).Normalized()};
        // A coordinate that is not a number would pass through the clamp in GetCell and has no
        // cell.
        if (end.Point.IsFinite())
            function(end);
    }
}

bool AreJoined(const End& a, const End& b) {
    // The directions of two joined ends point against each other, so their product is near -1. Two
    // ends that point the same way give 1 and fail, which also keeps an end from being joined to
    // itself.
    return (a.Point - b.Point).GetLength() <= largestGap &&
           a.Direction.Dot(b.Direction) < -std::cos(largestKink);
}

// The ends of numbered trusses by where they are.
class EndGrid {
public:
    void Add(const End& end, size_t truss) {
        entries.emplace(GetKey(GetCell(end.Point.x), GetCell(end.Point.y), GetCell(end.Point.z)),
                        Entry{end, truss});
    }

    template <typename Function>
    void ForEachTrussJoinedTo(const End& end, Function function) const {
        // Each end is stored in one cell, so the search must look into every cell that the gap
        // touches. For an end at x = 0.031 the box runs from 0.030 to 0.032, which is 0.48 to
        // 0.512 in cells, and cells 0 and 1 are both searched.
        const Vector3f gap{largestGap, largestGap, largestGap};
        const Vector3f low = end.Point - gap, high = end.Point + gap;
        for (int32_t x = GetCell(low.x); x <= GetCell(high.x); ++x) {
            for (int32_t y = GetCell(low.y); y <= GetCell(high.y); ++y) {
                for (int32_t z = GetCell(low.z); z <= GetCell(high.z); ++z)
                    SearchCell(GetKey(x, y, z), end, function);
            }
        }
    }

private:
    struct Entry {
        End end;
        size_t truss;
    };

    // Cells are centred on round numbers, where most trusses end.
    static int32_t GetCell(float metres) {
        return std::lround(std::clamp(metres * cellsPerMetre, -farthestCell, farthestCell));
    }
    // Cells that lie far apart may share one.
    static uint64_t GetKey(int32_t x, int32_t y, int32_t z) {
        // Negative numbers wrap in unsigned arithmetic, which is well defined. Cells (0, 1, 0) and
        // (0, 0, 2097152) have the same key; the test in SearchCell sorts out such strangers.
        return (uint64_t(x) << 42) + (uint64_t(y) << 21) + uint64_t(z);
    }

    template <typename Function>
    void SearchCell(uint64_t key, const End& end, Function& function) const {
        for (auto [entry, last] = entries.equal_range(key); entry != last; ++entry) {
            if (AreJoined(end, entry->second.end))
                function(entry->second.truss);
        }
    }

    std::unordered_multimap<uint64_t, Entry> entries;
};

}  // namespace

std::vector<const Truss*> FindConnectedTrusses(std::span<const Truss* const> first,
                                               std::span<const Truss* const> candidates) {
    EndGrid grid;
    for (size_t index = 0; index < candidates.size(); ++index)
        ForEachEnd(*candidates[index], [&](const End& end) { grid.Add(end, index); });

    std::vector<const Truss*> connected;
    std::vector<bool> isConnected(candidates.size());
    // Queues a candidate the first time it is reached, so rings of trusses come to an end. A first
    // truss that is also a candidate is returned if another reached truss joins it.
    const auto reach = [&](size_t index) {
        if (!isConnected[index])
            connected.push_back(candidates[index]);
        isConnected[index] = true;
    };
    const auto goOnFrom = [&](const Truss& truss) {
        ForEachEnd(truss, [&](const End& end) { grid.ForEachTrussJoinedTo(end, reach); });
    };
    for (const Truss* truss : first)
        goOnFrom(*truss);
    // The list is result and queue in one and grows during the loop. The size is therefore read
    // anew each round, and an index is used because growth would invalidate iterators.
    for (size_t next = 0; next < connected.size(); ++next)
        goOnFrom(*connected[next]);
    return connected;
}

}  // namespace Model::Operations
