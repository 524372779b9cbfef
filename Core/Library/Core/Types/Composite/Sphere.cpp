#include "Core/Types/Composite/Sphere.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <limits>
#include <vector>

#include "Core/Types/BoundingBox.h"

namespace Core::Types::Composite {
namespace {

struct Point {
    double x, y, z;

    Point(double x, double y, double z) : x(x), y(y), z(z) {}
    explicit Point(const Vector3f& v) : x(v.x), y(v.y), z(v.z) {}
    Point operator+(const Point& p) const { return {x + p.x, y + p.y, z + p.z}; }
    Point operator-(const Point& p) const { return {x - p.x, y - p.y, z - p.z}; }
    Point operator*(double s) const { return {x * s, y * s, z * s}; }
    double Dot(const Point& p) const { return x * p.x + y * p.y + z * p.z; }
    Point Cross(const Point& p) const {
        return {y * p.z - z * p.y, z * p.x - x * p.z, x * p.y - y * p.x};
    }
};

// The centre of the sphere that has 1 to 4 points on its surface and its centre between them. Not
// finite when they lie in a line or, four of them, in a plane.
Point FromSupportPoints(std::span<const Point> support) {
    const Point& origin = support[0];
    if (support.size() == 1)
        return origin;
    const Point a = support[1] - origin;
    if (support.size() == 2)
        return origin + a * 0.5;
    const Point b = support[2] - origin, normal = a.Cross(b);
    if (support.size() == 3)
        return origin + (b * a.Dot(a) - a * b.Dot(b)).Cross(normal) * (0.5 / normal.Dot(normal));
    const Point c = support[3] - origin;
    return origin + (normal * c.Dot(c) + c.Cross(a) * b.Dot(b) + b.Cross(c) * a.Dot(a)) *
                        (0.5 / normal.Dot(c));
}

Sphere FromCentre(const Vector3f& centre, std::span<const Vector3f> points) {
    float squaredRadius = 0;
    for (const Vector3f& p : points) {
        if (p.IsFinite())
            squaredRadius = std::max(squaredRadius, (p - centre).Dot(p - centre));
    }
    return {centre, std::sqrt(squaredRadius)};
}

}  // namespace

Sphere Sphere::FromBoundingBox(std::span<const Vector3f> points) {
    BoundingBox box;
    for (const Vector3f& p : points)
        box.IncludePoint(p);
    return box.valid ? FromCentre(box.minimum * 0.5f + box.maximum * 0.5f, points) : Sphere();
}

// Up to four points hold the smallest sphere in place. The point that lies farthest outside joins
// them and some leave, so that the sphere grows in each round; a dozen rounds are usual.
Sphere Sphere::MinimumEnclosing(std::span<const Vector3f> points) {
    const auto first = std::ranges::find_if(points, &Vector3f::IsFinite);
    if (first == points.end())
        return {};
    std::vector<Point> support;
    Point centre(*first);
    double squaredRadius = 0;
    for (int round = 0; round < 100; ++round) {
        const Vector3f* farthest = nullptr;
        double outside = squaredRadius * (1 + 1e-9);
        for (const Vector3f& p : points) {
            const Point offset = Point(p) - centre;
            const double squaredDistance = offset.Dot(offset);
            if (squaredDistance > outside && p.IsFinite()) {
                outside = squaredDistance;
                farthest = &p;
            }
        }
        if (!farthest)
            break;
        if (support.empty())
            support.push_back(centre);
        support.push_back(Point(*farthest));

        // Of the spheres through the new point and some of the others, the smallest that holds all.
        double best = std::numeric_limits<double>::infinity();
        std::vector<Point> bestSupport;
        for (uint32_t chosen = 1; chosen < 1u << (support.size() - 1); ++chosen) {
            if (std::popcount(chosen) > 3)
                continue;
            std::vector<Point> candidate{support.back()};
            for (size_t i = 0; i + 1 < support.size(); ++i) {
                if (chosen >> i & 1)
                    candidate.push_back(support[i]);
            }
            const Point middle = FromSupportPoints(candidate);
            double largest = 0;
            for (const Point& p : support)
                largest = std::max((p - middle).Dot(p - middle), largest);
            if (largest < best) {
                best = largest;
                bestSupport = candidate;
                centre = middle;
            }
        }
        support = bestSupport;
        if (best <= squaredRadius)
            break;  // the rest is rounding
        squaredRadius = best;
    }
    return FromCentre({float(centre.x), float(centre.y), float(centre.z)}, points);
}

}  // namespace Core::Types::Composite
