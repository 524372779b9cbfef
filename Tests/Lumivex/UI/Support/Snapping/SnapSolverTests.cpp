/*
 * Checks where a dragged outline or connector ends up, using candidates written out by hand
 * instead of a scene. The SnapSolver tests are about the choice: distance on the picture decides
 * what is near enough, and among connectors and segments distance in the world decides which wins.
 * The ConnectorSnapping tests are about the matrix for a given pair. Both functions there take the
 * target first and the dragged connector second, and matrices act on row vectors, so GetRow(0) is
 * where the x axis goes.
 */
#include "UI/Support/Snapping/SnapSolver.h"

#include <gtest/gtest.h>

#include <random>

#include "Model/Base/Fixtures/Rotations.h"
#include "Support/Near.h"
#include "UI/Support/Snapping/ConnectorSnapping.h"

namespace UI::Support {
namespace {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Kind = SnapResult::Kind;

SnapLine Vertical(float x, float from = -1, float to = 1) {
    return {true, x, from, to};
}

SnapLine Horizontal(float y) {
    return {false, y, -1, 1};
}

// As the front view sees them
SnapConnector Connector(Vector3f point, Vector3f direction = {}, Vector3f secondary = {}) {
    // z goes into the world point alone, so depth has no say in what is near enough on the
    // picture, only in the ranking.
    return {{point.x, point.y}, point, direction, secondary, {}};
}

SnapSegment Segment(Vector3f start, Vector3f end) {
    return {{start.x, start.y}, {end.x, end.y}, start, end, {}};
}

// The picture is centred on the origin, so it reaches 4.1 to either side and 10 up and down. The
// tolerance is 0.5.
SnapResult Solve(const CandidateStore& store) {
    return SnapSolver().Solve(store, {8.2f, 20}, 0.5f);
}

// Two unit rows at right angles whose cross product is the third row make a pure rotation; a
// mirroring matrix would have the opposite z.
testing::AssertionResult IsRigid(const Matrix4f& matrix) {
    const Vector3f x = matrix.GetRow(0), y = matrix.GetRow(1), z = matrix.GetRow(2);
    if (!IsNear({x.GetLength(), y.GetLength(), x.Dot(y)}, {1, 1, 0}))
        return testing::AssertionFailure() << "it distorts";
    return IsNear(x.Cross(y), z) << "; it mirrors";
}

TEST(SnapSolver, TakesTheNearestLineOrACornerOfIt) {
    // The outline spans 0 to 4 by 0 to 2, its middle at {2, 1}. "a corner" needs a move of {0.1,
    // 0.4}, 0.41 long and within 0.5; "a far corner" needs {0.35, 0.4}, 0.53 long, so the nearer
    // line alone holds. "too far" is exactly 0.5 away, which no longer counts. "beside the
    // picture" is 0.2 from the right side, but 4.2 lies past 4.1.
    const struct {
        const char* what;
        std::vector<SnapLine> centres, edges;
        Kind kind;
        Vector2f offset;
    } cases[] = {
        {"a side", {}, {Vertical(-0.3f)}, Kind::Line, {-0.3f, 0}},
        {"the middle", {Horizontal(1.1f)}, {}, Kind::Line, {0, 0.1f}},
        {"too far", {Vertical(-0.5f)}, {}, Kind::None, {}},
        {"the nearer", {Vertical(-0.3f)}, {Vertical(2.2f)}, Kind::Line, {0.2f, 0}},
        {"centres first", {Vertical(2.25f)}, {Vertical(-0.25f)}, Kind::Line, {0.25f, 0}},
        {"a corner", {Vertical(0.1f)}, {Horizontal(2.4f)}, Kind::Corner, {0.1f, 0.4f}},
        {"a far corner", {Vertical(0.35f)}, {Horizontal(2.4f)}, Kind::Line, {0.35f, 0}},
        {"no corner mid-side", {Vertical(0.1f)}, {Horizontal(1.2f)}, Kind::Line, {0.1f, 0}},
        {"beside the picture", {Vertical(4.2f)}, {}, Kind::None, {}},
        {"above the picture", {Vertical(0.1f, 11, 12)}, {}, Kind::None, {}},
        {"beyond its end", {Vertical(0.1f, 9, 12)}, {}, Kind::Line, {0.1f, 0}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        CandidateStore store{.centreLines = c.centres, .edgeLines = c.edges};
        EXPECT_EQ(Solve(store).kind, Kind::None);
        store.draggedRect = {{0, 0, 0}, {4, 2, 0}, true};
        const SnapResult result = Solve(store);
        EXPECT_EQ(result.kind, c.kind);
        EXPECT_TRUE(IsNear({result.offset.x, result.offset.y, 0}, {c.offset.x, c.offset.y, 0}));
    }
}

TEST(SnapSolver, ConnectorsWinOverLinesAndAreRankedInTheWorld) {
    CandidateStore store{.centreLines = {Vertical(0)}, .draggedRect = {{}, {}, true}};
    store.dragged = {Connector({0, 0, 0})};
    // In the world these are about 9, 3.03 and 0.6 away. The last is out because it is also 0.6
    // away on the picture, so the second wins. The centre line, which needs no move at all, still
    // loses to it.
    store.segments = {Segment({-1, 0.1f, 9}, {1, 0.1f, 9}), Segment({-1, 0.4f, 3}, {1, 0.4f, 3}),
                      Segment({-1, 0.6f, 0}, {1, 0.6f, 0})};
    SnapResult result = Solve(store);
    EXPECT_EQ(result.kind, Kind::ConnectorToSegment);
    EXPECT_EQ(result.transformation, Matrix4f::FromTranslation({0, 0.4f, 3}));

    // At 4.0 this target is further off than the segment at 3.03; the next one, at 2.0, is nearer.
    store.targets = {Connector({0.1f, 0, 4})};
    EXPECT_EQ(Solve(store).kind, Kind::ConnectorToSegment);
    store.targets.push_back(Connector({0.1f, 0, 2}));
    result = Solve(store);
    EXPECT_EQ(result.kind, Kind::ConnectorToConnector);
    EXPECT_EQ(result.transformation, Matrix4f::FromTranslation({0.1f, 0, 2}));

    store.dragged[0].id.match = U"other";
    EXPECT_EQ(Solve(store).kind, Kind::Line);
}

// The rows are those of scipy's Rotation.align_vectors.
TEST(ConnectorSnapping, FacesTheTargetAndTwistsToIt) {
    const Matrix4f matrix =
        SnapConnectorToConnector(Connector({1, 2, 3}, {0, 0.6f, 0.8f}, {1, 0, 0}),
                                 Connector({4, 0, 0}, {1, 0, 0}, {0, 1, 0}));
    // The x axis is the dragged direction, so it goes to minus the target's direction. The y axis
    // is the dragged secondary and goes to the target's; z follows as their cross product.
    EXPECT_TRUE(IsNear(matrix.GetRow(0), {0, -0.6f, -0.8f}));
    EXPECT_TRUE(IsNear(matrix.GetRow(1), {1, 0, 0}));
    EXPECT_TRUE(IsNear(matrix.GetRow(2), {0, -0.8f, 0.6f}));
    EXPECT_TRUE(IsNear(matrix.TransformPoint({4, 0, 0}), {1, 2, 3}));
}

TEST(ConnectorSnapping, EndsThatPointTheSameWaySwingRoundUpright) {
    // Each is a half turn about the kept axis: y for level directions, and x for the vertical one,
    // which a turn about y could not reverse.
    const std::pair<Vector3f, Vector3f> cases[] = {
        {{1, 0, 0}, {0, 1, 0}}, {{0.6f, 0, 0.8f}, {0, 1, 0}}, {{0, -1, 0}, {1, 0, 0}}};
    for (const auto& [direction, kept] : cases) {
        const SnapConnector end = Connector({}, direction);
        const Matrix4f matrix = SnapConnectorToConnector(end, end);
        EXPECT_TRUE(IsRigid(matrix));
        EXPECT_TRUE(IsNear(matrix.TransformVector(direction), -direction));
        EXPECT_TRUE(IsNear(matrix.TransformVector(kept), kept));
    }
}

TEST(ConnectorSnapping, NeverScalesOrMirrors) {
    std::mt19937 random(1);
    const auto anyVector = [&] {
        std::uniform_real_distribution<float> any(-2, 2);
        return Vector3f{any(random), any(random), any(random)};
    };
    // The noise shrinks from full size to a factor of 1e-9 with i % 10 while i % 3 picks the case,
    // so 3000 rounds meet each of the 30 pairings 100 times.
    for (int i = 0; i < 3000; ++i) {
        // A third each: unrelated, nearly or wholly the same way, and the opposite way.
        const Vector3f direction = anyVector(), noise = anyVector() * std::pow(0.1f, i % 10);
        const Vector3f other = i % 3 == 0 ? anyVector() : direction * (i % 3 == 1 ? 2 : -2) + noise;
        // The cross product sets each secondary square to its direction; otherwise no single
        // rotation could match both exactly.
        const SnapConnector dragged = Connector({}, direction, direction.Cross(anyVector()));
        const SnapConnector target = Connector({}, other, other.Cross(anyVector()));

        const Matrix4f matrix = SnapConnectorToConnector(target, dragged);
        ASSERT_TRUE(IsRigid(matrix)) << i;
        ASSERT_TRUE(
            IsNear(matrix.TransformVector(direction.Normalized()), -other.Normalized(), 1e-3f))
            << i;
        ASSERT_TRUE(IsNear(matrix.TransformVector(dragged.secondary.Normalized()),
                           target.secondary.Normalized(), 1e-3f))
            << i;
        ASSERT_TRUE(IsRigid(SnapConnectorToSegment(Segment({}, other), dragged))) << i;
    }
}

TEST(ConnectorSnapping, AClampStandsSquareOnItsTube) {
    using Model::Base::radiansPerDegree;
    const auto level = [](float degrees) {
        return Vector3f{std::cos(degrees * radiansPerDegree), 0,
                        std::sin(degrees * radiansPerDegree)};
    };
    const Vector3f down{0, -1, 0};
    // The tube runs at 0 degrees. The secondary goes to the nearest quarter turn, 40 to 0, 50 to
    // 90 and -140 to 180, but half a degree is expected to stay. A tilted direction is set
    // upright, and one along the tube swings a quarter turn off it.
    const struct {
        Vector3f direction, secondary, turnedDirection, turnedSecondary;
    } cases[] = {
        {down, level(0.5f), down, level(0.5f)},
        {down, level(40), down, level(0)},
        {down, level(50), down, level(90)},
        {down, level(-140), down, level(180)},
        {{0.6f, -0.8f, 0}, level(90), down, level(90)},
        {level(0), level(90), level(-90), level(0)},  // along the tube
    };
    for (const auto& c : cases) {
        const Matrix4f matrix = SnapConnectorToSegment(
            Segment({-1, 5, 0}, {1, 5, 0}), Connector({3, 4, 0}, c.direction, c.secondary));
        // The tube ends at x = 1, so a clamp at x = 3 comes to rest on that end.
        EXPECT_TRUE(IsNear(matrix.TransformPoint({3, 4, 0}), {1, 5, 0}));
        EXPECT_TRUE(IsNear(matrix.TransformVector(c.direction), c.turnedDirection));
        EXPECT_TRUE(IsNear(matrix.TransformVector(c.secondary), c.turnedSecondary));
    }
}

}  // namespace
}  // namespace UI::Support
