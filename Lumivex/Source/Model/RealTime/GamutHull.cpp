/*
 * Builds the convex hull of the channels' chromaticities and moves colours from outside onto its
 * edge. The constructor sorts the points and runs AppendChain over them twice, forwards for the
 * lower half and backwards for the upper. Contains and GamutMap both depend on the
 * counter-clockwise order that results, since they read inside and outside from the signs of cross
 * products.
 */
#include "Model/RealTime/GamutHull.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Core/Types/Color.h"

namespace Model::RealTime {

using Core::Types::AcesColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector2f;

namespace {

// Half of Andrew's monotone chain: the sorted points at which the way turns left, without the last.
void AppendChain(const std::vector<Vector2f>& points, std::vector<Vector2f>& hull) {
    // Marks where this half begins, so that the second run cannot remove corners of the first.
    const size_t first = hull.size();
    for (const Vector2f& point : points) {
        while (hull.size() >= first + 2) {
            const Vector2f& before = hull[hull.size() - 2];
            // A point straight on the way gives 0 and goes too: of (0, 0), (1, 0) and (2, 0) the
            // middle one is dropped.
            if ((hull.back() - before).Cross(point - before) > 0)
                break;
            hull.pop_back();
        }
        hull.push_back(point);
    }
    // The last point is the first of the other half, and would otherwise be there twice.
    hull.pop_back();
}

float GetFullLuminance(const Vector2f& point) {
    return AcesColor::GetLuminance(AcesColor::FromChromaticity(point.x, point.y));
}

}  // namespace

GamutHull::GamutHull(const EmitterColorimetry& calibration) {
    std::vector<Vector2f> points;
    for (int channel = 0; channel < EmitterColorimetry::ChannelCount; ++channel) {
        const XyyColor& color = calibration.ChannelColors[channel];
        // The sum is finite only if both are; a NaN would also break the order that the sort
        // needs.
        if (calibration.HasChannel(channel) && std::isfinite(color.x + color.y))
            points.push_back({color.x, color.y});
    }
    std::ranges::sort(points, {},
                      [](const Vector2f& point) { return std::pair(point.x, point.y); });
    points.erase(std::unique(points.begin(), points.end()), points.end());
    if (points.size() < 3) {
        corners = points;
        return;
    }
    AppendChain(points, corners);
    std::ranges::reverse(points);
    AppendChain(points, corners);
}

// A point on an edge counts as inside. With no corner or a single one nothing is ever outside, so
// GamutMap returns such colours as they are.
bool GamutHull::Contains(const Vector2f& point) const {
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector2f edge = corners[(i + 1) % corners.size()] - corners[i];
        if (edge.Cross(point - corners[i]) < 0)
            return false;
    }
    return true;
}

XyyColor GamutHull::GamutMap(const XyyColor& color, float kelvin) const {
    const Vector2f point{color.x, color.y};
    if (Contains(point))
        return color;
    const XyyColor whiteColor = XyyColor::FromTemperature(kelvin);
    const Vector2f white{whiteColor.x, whiteColor.y};
    const Vector2f ray = point - white;
    for (size_t i = 0; i < corners.size(); ++i) {
        const Vector2f start = corners[i] - white, end = corners[(i + 1) % corners.size()] - white;
        const float right = -ray.Cross(start), left = ray.Cross(end);
        // The ray from white leaves through an edge that starts on its right and ends on its left.
        // As left is above 0, the division below is never by 0. For the ray (2, 0), start (1, -1)
        // and end (1, 1), both are 2 and the offset is (1, 0).
        if (!(right >= 0 && left > 0))
            continue;
        const Vector2f offset = start + (end - start) * (right / (right + left));
        // This edge is crossed behind the white, which can happen when the white itself is
        // outside.
        if (offset.Dot(ray) <= 0)
            continue;
        const Vector2f crossing = white + offset;
        const float before = GetFullLuminance(point);
        return {{crossing.x, crossing.y},
                before > 0 ? color.Y * GetFullLuminance(crossing) / before : 0};
    }
    return color;
}

}  // namespace Model::RealTime
