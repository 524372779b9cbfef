#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Core/Types/Composite/Vector3f.h"

namespace UI::Gx {

// Where the light of one fixture or panel comes to rest.
struct FillPoint {
    Core::Types::Composite::Vector3f position;
    float weight = 1;       // decides how many clusters the moving points get
    bool isMoving = false;  // shares its cluster only with others that are

    bool operator==(const FillPoint&) const = default;
};

// Points that lie near each other, gathered by k-means. The same points give the same clusters.
struct FillClusters {
    static constexpr uint32_t maxCount = 16;

    explicit FillClusters(std::span<const FillPoint> points = {});

    std::vector<Core::Types::Composite::Vector3f> centres;  // those that stand still come first
    std::vector<uint32_t> clusterOfPoint;
};

}  // namespace UI::Gx
