/*
 * Checks how points are grouped into clusters: still and moving ones never share a cluster, and
 * the clusters of still points are numbered first.
 */
#include <gmock/gmock.h>

#include "UI/Gx/Lights/FillClusters.h"

namespace UI::Gx {
namespace {

TEST(FillClustersTest, AFewPointsAreAClusterEachStillOnesFirst) {
    const FillPoint points[] = {{{1, 0, 0}, 1, true}, {{2, 0, 0}}, {{3, 0, 0}}};
    const FillClusters clusters(points);
    EXPECT_THAT(clusters.clusterOfPoint, testing::ElementsAre(2, 0, 1));
    EXPECT_EQ(clusters.centres[2], points[0].position);
}

TEST(FillClustersTest, ManyPointsJoinTheNearestOfTheirKind) {
    for (const int moving : {0, 1, 30, 120}) {
        std::vector<FillPoint> points;
        for (int index = 0; index < 120; ++index)
            points.push_back({{float(index % 12), 5, float(index / 12)}, 1, index < moving});
        const FillClusters clusters(points);
        // The 16 clusters are shared out in proportion: 30 moving points of 120 take 4 and leave
        // 12. One moving point would get 16 / 120 = 0 in whole numbers but needs a cluster, hence
        // 15.
        const uint32_t still = moving == 1 ? 15 : 16 - 16 * moving / 120;
        for (size_t index = 0; index < points.size(); ++index) {
            const uint32_t cluster = clusters.clusterOfPoint[index];
            EXPECT_EQ(cluster >= still, points[index].isMoving);
            EXPECT_LT((clusters.centres[cluster] - points[index].position).GetLength(), 3.5f);
        }
    }
}

}  // namespace
}  // namespace UI::Gx
