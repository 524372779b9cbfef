/*
 * Gathers points into at most 16 clusters and averages the positions in each. Up to 16 points get
 * a cluster of their own, and more go through k-means. Still points use the front of the list and
 * moving ones the rest, so the two kinds never mix. The random start has a fixed seed, which makes
 * the result repeatable.
 */
#include "UI/Gx/Lights/FillClusters.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Core/Types/Random.h"

namespace UI::Gx {

using Core::Types::Composite::Vector3f;

namespace {

constexpr int maxIterations = 128;

// The clusters that a point may join.
struct Range {
    uint32_t first, count;
};

uint32_t CountStillClusters(std::span<const FillPoint> points) {
    constexpr uint32_t all = FillClusters::maxCount;
    float moving = 0, still = 0;
    for (const FillPoint& point : points)
        (point.isMoving ? moving : still) += point.weight;
    if (!std::ranges::any_of(points, &FillPoint::isMoving))
        return all;
    if (std::ranges::all_of(points, &FillPoint::isMoving))
        return 0;
    // With weights of 4 moving and 12 still, 16 * 4 / 16 = 4 clusters go to the moving points and
    // 12 to the others. The limits of 1 and 15 keep a cluster for either kind.
    const float share = all * moving / (moving + still);
    return all - (share > 1 ? static_cast<uint32_t>(std::min(share, all - 1.0f)) : 1);
}

// Compares squared distances, and a tie goes to the lower index. The result counts from the start
// of all centres, not of the range.
uint32_t FindNearest(const std::vector<Vector3f>& centres, Range range, const Vector3f& position) {
    const auto first = centres.begin() + range.first;
    const auto nearest = std::ranges::min_element(
        first, first + range.count, {},
        [&](const Vector3f& centre) { return (centre - position).Dot(centre - position); });
    return static_cast<uint32_t>(nearest - centres.begin());
}

void MoveCentresToMeans(FillClusters& clusters, std::span<const FillPoint> points) {
    std::array<uint32_t, FillClusters::maxCount> sizes{};
    std::ranges::fill(clusters.centres, Vector3f());
    for (size_t index = 0; index < points.size(); ++index) {
        clusters.centres[clusters.clusterOfPoint[index]] += points[index].position;
        ++sizes[clusters.clusterOfPoint[index]];
    }
    // An empty cluster is divided by 1 and so lies at the origin, where it can still win points in
    // the next round.
    for (size_t cluster = 0; cluster < clusters.centres.size(); ++cluster)
        clusters.centres[cluster] /= float(std::max(sizes[cluster], 1u));
}

void RunKMeans(FillClusters& clusters, std::span<const FillPoint> points) {
    const uint32_t still = CountStillClusters(points);
    const auto getRange = [&](const FillPoint& point) {
        return point.isMoving ? Range{still, FillClusters::maxCount - still} : Range{0, still};
    };
    Core::Types::Random random(42);
    // The count is never 0 here, as CountStillClusters leaves at least one cluster to a kind that
    // occurs.
    for (const FillPoint& point : points)
        clusters.clusterOfPoint.push_back(getRange(point).first +
                                          random.Next() % getRange(point).count);
    MoveCentresToMeans(clusters, points);

    bool hasChanged = true;
    for (int iteration = 0; iteration < maxIterations && hasChanged; ++iteration) {
        hasChanged = false;
        for (size_t index = 0; index < points.size(); ++index) {
            // The centres stay put until all points have chosen, so the order of the points does
            // not matter within a round.
            const uint32_t nearest =
                FindNearest(clusters.centres, getRange(points[index]), points[index].position);
            hasChanged |= std::exchange(clusters.clusterOfPoint[index], nearest) != nearest;
        }
        MoveCentresToMeans(clusters, points);
    }
}

}  // namespace

FillClusters::FillClusters(std::span<const FillPoint> points)
    : centres(std::min<size_t>(points.size(), maxCount)) {
    if (points.size() > maxCount) {
        RunKMeans(*this, points);
        return;
    }
    uint32_t nextStill = 0;
    // With 3 still and 2 moving points, the still ones get clusters 0 to 2 and the moving ones 3
    // and 4.
    auto nextMoving =
        static_cast<uint32_t>(std::ranges::count(points, false, &FillPoint::isMoving));
    for (const FillPoint& point : points)
        clusterOfPoint.push_back(point.isMoving ? nextMoving++ : nextStill++);
    MoveCentresToMeans(*this, points);
}

}  // namespace UI::Gx
