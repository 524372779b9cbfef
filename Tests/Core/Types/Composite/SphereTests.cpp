/*
 * Checks that the minimum enclosing sphere holds its points and cannot be made smaller, and what
 * it and FromBoundingBox do with points that are not finite. ExpectSmallest needs no second
 * solver: it measures from the centre found and from centres a little beside it. The random points
 * come from a fixed seed.
 */
#include "Core/Types/Composite/Sphere.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>
#include <vector>

#include "Core/Types/Random.h"

using namespace Core::Types;
using namespace Core::Types::Composite;

namespace {

float GetLargestDistance(const Vector3f& centre, const std::vector<Vector3f>& points) {
    float largest = 0;
    for (const Vector3f& p : points)
        largest = std::max(largest, (p - centre).GetLength());
    return largest;
}

// The largest distance is a convex function of the centre, so that a centre which no small step
// improves is the best.
void ExpectSmallest(const std::vector<Vector3f>& points) {
    const Sphere sphere = Sphere::MinimumEnclosing(points);
    // No tolerance here: the radius must cover the farthest point even after rounding.
    EXPECT_GE(sphere.radius, GetLargestDistance(sphere.centre, points));
    const float step = sphere.radius / 100;
    // The 27 directions combine -1, 0 and 1 on three axes: 5 gives (1, 0, -1). Number 13 gives (0,
    // 0, 0), the centre itself, and so catches a radius that is too large.
    for (int direction = 0; direction < 27; ++direction) {
        const Vector3f offset{float(direction % 3 - 1), float(direction / 3 % 3 - 1),
                              float(direction / 9 - 1)};
        EXPECT_GE(GetLargestDistance(sphere.centre + offset * step, points),
                  sphere.radius * 0.99999f);
    }
}

TEST(Sphere, MinimumEnclosingIsTheSmallest) {
    Random random(1);
    // Gives -1 to 1 in steps of a thousandth.
    const auto coordinate = [&] { return float(random.Next() % 2001) / 1000 - 1; };
    for (int count = 1; count < 200; ++count) {
        SCOPED_TRACE(count);
        // Flat and straight sets leave the sphere undetermined in some directions. The far one
        // tests precision, as floats near 3000 are 0.00024 apart.
        std::vector<Vector3f> cloud, disc, line, far;
        for (int i = 0; i < count; ++i) {
            cloud.push_back({coordinate(), coordinate(), coordinate()});
            disc.push_back({coordinate(), coordinate(), 1});
            line.push_back(Vector3f{1, 2, 3} * coordinate());
            far.push_back(cloud.back() + Vector3f{1000, 2000, 3000});
        }
        ExpectSmallest(cloud);
        ExpectSmallest(disc);
        ExpectSmallest(line);
        ExpectSmallest(far);
    }
    // All points on the surface, and many of them twice.
    std::vector<Vector3f> globe;
    // At latitude 0 the 201 points are all the same pole, and longitudes 0 and 200 meet.
    for (int latitude = 0; latitude <= 100; ++latitude) {
        for (int longitude = 0; longitude <= 200; ++longitude) {
            const float a = latitude * std::numbers::pi_v<float> / 100;
            const float b = longitude * std::numbers::pi_v<float> / 100;
            globe.push_back({std::sin(a) * std::cos(b), std::sin(a) * std::sin(b), std::cos(a)});
        }
    }
    ExpectSmallest(globe);
    EXPECT_NEAR(1, Sphere::MinimumEnclosing(globe).radius, 1e-6);
}

TEST(Sphere, PointsThatAreNotFiniteDoNotCount) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    const float infinity = std::numeric_limits<float>::infinity();
    const std::vector<Vector3f> damaged{{nan, 0, 0}, {1, 2, 3}, {0, -infinity, 0}, {3, 2, 3}};
    // Two finite points are left, 2 apart on x, so both functions must agree on the centre (2, 2,
    // 3) and a radius of 1.
    for (const auto make : {Sphere::MinimumEnclosing, Sphere::FromBoundingBox}) {
        const Sphere sphere = make(damaged);
        EXPECT_EQ((Vector3f{2, 2, 3}), sphere.centre);
        EXPECT_EQ(1, sphere.radius);
        // No points at all and a single NaN point both give the sphere of radius 0 at the origin.
        for (const size_t count : {0, 1}) {
            const Sphere empty = make(std::span(damaged).first(count));
            EXPECT_EQ(Vector3f(), empty.centre);
            EXPECT_EQ(0, empty.radius);
        }
        // Adding or squaring such coordinates overflows to infinity, yet the centre must stay
        // finite.
        const float huge = std::numeric_limits<float>::max();
        EXPECT_TRUE(make(std::vector<Vector3f>{{huge, 0, 0}, {0, huge, huge}, {1, 1, 1}})
                        .centre.IsFinite());
    }
}

}  // namespace
