/*
 * Checks the random number generator and the geometric types against values that can be worked out
 * by hand. Several tests walk a table of inputs and expected answers and print the input, so that
 * a failing row can be found. Others build a shape, move it with a matrix and check that the
 * result still fits the moved points. The tests share no state and need no order among them.
 * Results that went through a rotation are compared with a tolerance.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Cone.h"
#include "Core/Types/Frustum.h"
#include "Core/Types/Plane.h"
#include "Core/Types/Quadrilateral.h"
#include "Core/Types/Random.h"
#include "Core/Types/Triangle.h"

using namespace Core::Types;
using Composite::Matrix4f;
using Composite::Vector3f;

namespace {

// The 1st, 2nd, 3rd, 17th and 1000th number of Well512a in Apache Commons Math, given the same 16
// words.
TEST(Random, DrawsThePublishedSequence) {
    const struct {
        uint32_t seed, numbers[5];
    } cases[] = {{42, {3546219395, 1465645378, 3644203282, 2828918788, 901102222}},
                 {0xCAFEF00D, {2253201033, 1078547847, 965998974, 438493699, 3810595160}}};
    for (const auto& [seed, numbers] : cases) {
        Random random(seed);
        // Moves on only when a number is checked, so the five values must stand in the order of
        // the positions tested below: 1, 2, 3, 17 and 1000.
        const uint32_t* expected = numbers;
        for (int i = 1; i <= 1000; ++i) {
            const uint32_t number = random.Next();
            if (i <= 3 || i == 17 || i == 1000) {
                EXPECT_EQ(*expected++, number) << i;
            }
        }
    }
}

TEST(BoundingBox, GrowsFromNothing) {
    BoundingBox box, other;
    // A box without points has no extent to give: including it leaves an invalid box invalid and,
    // further down, a valid one unchanged.
    box.Include(other);
    EXPECT_FALSE(box.valid);
    box.IncludePoint({1, 2, 3});
    EXPECT_TRUE(box.valid);
    EXPECT_EQ(box.minimum, box.maximum);
    box.Include(other);
    other.IncludePoint({0, 5, 3});
    // A point with a NaN must be dropped whole. If only the NaN component were skipped, the zeros
    // in y and z would pull the minimum down to {0, 0, 0}.
    other.IncludePoint({std::numeric_limits<float>::quiet_NaN(), 0, 0});
    box.Include(other);
    EXPECT_EQ((Vector3f{0, 2, 3}), box.minimum);
    EXPECT_EQ((Vector3f{1, 5, 3}), box.maximum);
}

TEST(Plane, MovesWithItsPoints) {
    const Vector3f points[] = {{1, 0, 0}, {0, 2, 0}, {0, 0, 3}};
    Plane plane = Plane::FromPoints(points[0], points[1], points[2]);
    // The normal lies along (-1, 2, 0) x (-1, 0, 3) = (6, 3, 2), away from the origin, which is
    // therefore at a distance of -6/7.
    EXPECT_LT(plane.GetDistance({}), 0);
    EXPECT_FLOAT_EQ(1, plane.normal.GetLength());
    Matrix4f matrix;
    matrix.SetEulerRotation({1, 2, 3});
    matrix.SetTranslation({4, 5, 6});
    plane.Transform(matrix);
    for (const Vector3f& point : points)
        EXPECT_NEAR(0, plane.GetDistance(matrix.TransformPoint(point)), 1e-5);
    // Two equal corners span no plane, and the normal must then be zero rather than the NaN that
    // dividing by a length of zero would give.
    EXPECT_EQ(Vector3f(), Plane::FromPoints(points[0], points[0], points[1]).normal);
}

TEST(Frustum, TellsWhereASphereLies) {
    // From 1 to 100 m along -z, as wide as it is far.
    const float near = 1, far = 100;
    // Points are row vectors, so w becomes -z and the last row shifts the depth. Divided by w, the
    // depth is 0 at z = -1 and (10000 - 100) / 99 / 100 = 1 at z = -100.
    const Frustum frustum = Frustum::FromMatrix({{{1, 0, 0, 0},
                                                  {0, 1, 0, 0},
                                                  {0, 0, far / (near - far), -1},
                                                  {0, 0, near * far / (near - far), 0}}});
    using Side = Frustum::Side;
    // The side planes are |x| = -z and |y| = -z. A centre at x = 52, z = -50 is thus 2 / sqrt(2) =
    // 1.41 away from its plane, more than the radius of 1, while one at x = -50 lies on the plane.
    const struct {
        Vector3f centre;
        float radius;
        Side side;
    } cases[] = {{{0, 0, -50}, 1, Side::Inside},    {{0, 0, -1}, 0.5f, Side::Crossing},
                 {{0, 0, 0.5f}, 1, Side::Outside},  {{0, 0, -102}, 1, Side::Outside},
                 {{0, 0, -100}, 1, Side::Crossing}, {{-50, 0, -50}, 1, Side::Crossing},
                 {{52, 0, -50}, 1, Side::Outside},  {{0, 52, -50}, 1, Side::Outside},
                 {{0, -52, -50}, 1, Side::Outside}, {{-52, 0, -50}, 1, Side::Outside}};
    for (const auto& [centre, radius, side] : cases)
        EXPECT_EQ(side, frustum.ClassifySphere(centre, radius))
            << centre.x << " " << centre.y << " " << centre.z;
}

TEST(Cone, MeetsSpheres) {
    const float angle = 0.5f;
    // The apex is at z = 1 and the cone opens along +z. For the centres at z = 0.5 the apex is the
    // nearest point: (0.3, 0, 0.5) is 0.58 away, within 0.6, but (0.5, 0, 0.5) is 0.71 away.
    const Cone cone{{0, 0, 1}, {0, 0, 1}, std::sin(angle), std::cos(angle)};
    const struct {
        Vector3f centre;
        float radius;
        bool intersects;
    } cases[] = {{{0, 0, 5}, 0, true},
                 {{0, 0, 0.9f}, 0, false},
                 {{0, 0, 0.5f}, 0.6f, true},
                 {{0, 0, 0.5f}, 0.4f, false},
                 {{0.3f, 0, 0.5f}, 0.6f, true},
                 {{0.5f, 0, 0.5f}, 0.6f, false},
                 // Beside the cone, whose side stands 4 * tan(angle) off the axis there.
                 {{4 * std::tan(angle) + 1.1f, 0, 5}, std::cos(angle), false},
                 {{4 * std::tan(angle) + 0.9f, 0, 5}, std::cos(angle), true}};
    for (const auto& [centre, radius, intersects] : cases)
        EXPECT_EQ(intersects, cone.IntersectsSphere(centre, radius)) << centre.x << " " << centre.z;
}

TEST(Quadrilateral, ContainsPointsByItsCrossings) {
    const Quadrilateral square{{{0, 0}, {1, 0}, {1, 1}, {0, 1}}};
    const Quadrilateral bowTie{{{0, 0}, {1, 1}, {1, 0}, {0, 1}}};
    // A ray from (0.5, 0.6) along +x meets the bow tie at x = 0.6 and x = 1, an even number of
    // crossings, so the point is outside. Of the square's own edges the left and lower count as
    // outside, the right and upper as inside, so that squares side by side do not both claim a
    // point.
    const struct {
        Composite::Vector2f point;
        bool inSquare, inBowTie;
    } cases[] = {
        {{0.5f, 0.6f}, true, false}, {{2, 0.5f}, false, false},  {{0, 0.5f}, false, false},
        {{1, 0.5f}, true, true},     {{0.5f, 0}, false, false},  {{0.5f, 1}, true, false},
        {{0.1f, 0.5f}, true, true},  {{0.9f, 0.5f}, true, true}, {{0.5f, 0.1f}, true, false}};
    for (const auto& [point, inSquare, inBowTie] : cases) {
        EXPECT_EQ(inSquare, square.Contains(point)) << point.x << " " << point.y;
        EXPECT_EQ(inBowTie, bowTie.Contains(point)) << point.x << " " << point.y;
    }
}

void ExpectAligned(const Triangle& target, const Triangle& source) {
    const Matrix4f transform = Triangle::AlignmentTransform(target, source);
    // Three corners lie in one plane, so a mirror image could also bring them into place. A
    // determinant of 1 rules that out.
    EXPECT_NEAR(1, transform.Determinant(), 1e-5);
    for (int corner = 0; corner < 3; ++corner) {
        const Vector3f moved = transform.TransformPoint(source.corners[corner]);
        EXPECT_NEAR(0, (moved - target.corners[corner]).GetLength(), 1e-4) << corner;
    }
}

TEST(Triangle, AlignsOnACopyThatWasTurnedAndMoved) {
    const Triangle source{{{1, 2, 3}, {4, 0, 1}, {-2, 5, 0}}};
    // Half a turn about an axis perpendicular to this side reverses it. The side is (3, -2, -2),
    // and its cross product with (1, 1, step) has z = 5 for any step, so it can always be
    // normalized.
    const Vector3f side = source.corners[1] - source.corners[0];
    for (int step = 0; step < 100; ++step) {
        Matrix4f anyTurn, halfTurn;
        anyTurn.SetEulerRotation({step * 0.7f, step * 1.1f, step * 1.9f});
        // Leaves the first sides opposite, but for rounding.
        halfTurn.SetRotation(side.Cross({1, 1, float(step)}).Normalized(),
                             std::numbers::pi_v<float>);
        for (Matrix4f matrix : {anyTurn, halfTurn}) {
            matrix.SetTranslation({float(step % 7), 4, -5});
            Triangle target;
            for (int corner = 0; corner < 3; ++corner)
                target.corners[corner] = matrix.TransformPoint(source.corners[corner]);
            ExpectAligned(target, source);
        }
    }
    // The first sides parallel and opposite.
    const Triangle flat{{{0, 0, 0}, {1, 0, 0}, {1, 1, 0}}};
    // Such sides have a cross product of zero, which gives no axis to turn about, and the third
    // corner still needs a quarter turn around the side.
    ExpectAligned(flat, {{{0, 0, 0}, {1, 0, 0}, {1, 0, 1}}});
    ExpectAligned(flat, {{{0, 0, 0}, {-1, 0, 0}, {-1, 0, 1}}});
}

TEST(Triangle, NormalFollowsTheRightHand) {
    Triangle triangle{{{0, 0, 0}, {2, 0, 0}, {0, 3, 0}}};
    triangle.UpdateNormal();
    for (const Vector3f& normal : triangle.normals)
        EXPECT_EQ((Vector3f{0, 0, 1}), normal);
    // Puts the three corners on the x axis, where no normal exists.
    triangle.corners[2] = {5, 0, 0};
    triangle.UpdateNormal();
    EXPECT_EQ(Vector3f(), triangle.normals[0]);
}

}  // namespace
