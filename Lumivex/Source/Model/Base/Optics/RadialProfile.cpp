/*
 * Fills a table from a few points along a smooth curve, and reads it back by linear interpolation.
 */
#include "Model/Base/Optics/RadialProfile.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace Model::Base {

using Core::Types::Composite::Vector2f;

namespace {

// The slope at a point that keeps a cubic curve monotone (Fritsch and Butland, 1984).
float GetSlope(std::span<const Vector2f> points, size_t index) {
    const size_t last = points.size() - 1;
    const Vector2f left = index > 0 ? points[index] - points[index - 1] : points[1] - points[0];
    const Vector2f right = index < last ? points[index + 1] - points[index] : left;
    // At a peak, a valley or a flat part the slope is 0. This also keeps zeros out of the
    // divisions below.
    if (left.y * right.y <= 0)
        return 0;
    const float leftWeight = left.x + 2 * right.x, rightWeight = 2 * left.x + right.x;
    // For two segments of width 1 that rise by 1 and 3, this gives 6 / (3 + 1) = 1.5, nearer to
    // the flatter one than their mean of 2.
    return (leftWeight + rightWeight) /
           (leftWeight * left.x / left.y + rightWeight * right.x / right.y);
}

// On Hermite's cubic between a point and the next.
float Interpolate(std::span<const Vector2f> points, size_t index, float x) {
    const Vector2f &from = points[index], &to = points[index + 1];
    const float width = to.x - from.x;
    const float t = (x - from.x) / width;
    const float bend = (1 - t) * GetSlope(points, index) - t * GetSlope(points, index + 1);
    return std::lerp(from.y, to.y, t * t * (3 - 2 * t)) + width * t * (1 - t) * bend;
}

}  // namespace

RadialProfile::RadialProfile(std::initializer_list<Vector2f> list) {
    const std::span<const Vector2f> points(list);
    size_t segment = 0;
    for (float x = 0; x <= points.back().x; ++x) {
        // There must be at least two points, and the last x must be whole to get an entry of its
        // own: points from 0 to 10 make 11 entries.
        while (x > points[segment + 1].x)
            ++segment;
        entries.push_back(Interpolate(points, segment, x));
    }
}

float RadialProfile::GetIntensity(float radius) const {
    const size_t last = entries.size() - 1;
    const float position = radius * last;
    // At radius 1 the last pair is used with weight 1, so the read does not run past the table.
    const size_t index = std::min(static_cast<size_t>(position), last - 1);
    return std::lerp(entries[index], entries[index + 1], position - index);
}

}  // namespace Model::Base
