/*
 * Evaluates a piecewise linear curve in both directions and moves it to and from streams. GetY and
 * GetX share one search that differs only in which coordinate it reads.
 */
#include "Model/Base/Optics/Curve.h"

#include <algorithm>
#include <cmath>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/IO/StreamingContext.h"

namespace Model::Base {

using Core::Types::Composite::Vector2f;

namespace {

constexpr uint32_t maxPoints = 1 << 20;

float LookUp(const std::vector<Vector2f>& points, float value, float Vector2f::*from,
             float Vector2f::*to) {
    // Finds the first point at or above the value, which relies on rising points and at least one
    // of them. A NaN compares false throughout and so gives the last point's value.
    const auto upper =
        std::ranges::find_if(points, [&](const Vector2f& point) { return point.*from >= value; });
    if (upper == points.begin())
        return points.front().*to;
    if (upper == points.end())
        return points.back().*to;
    // Here low lies below the value and high at or above it, so the divisor is above zero. Between
    // (0, 0) and (2, 10), 0.5 gives 2.5.
    const Vector2f &low = upper[-1], &high = *upper;
    return std::lerp(low.*to, high.*to, (value - low.*from) / (high.*from - low.*from));
}

}  // namespace

float Curve::GetY(float x) const {
    return LookUp(Points, x, &Vector2f::x, &Vector2f::y);
}

float Curve::GetX(float y) const {
    return LookUp(Points, y, &Vector2f::y, &Vector2f::x);
}

void Curve::Serialize(Core::IO::StreamWriter& writer) const {
    writer.WriteUInt32(static_cast<uint32_t>(Points.size()));
    for (const Vector2f& point : Points)
        writer.Write(&point, sizeof point);
}

Curve DeserializeCurve(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader) {
    const uint32_t count = reader.ReadUInt32();
    if (count > maxPoints)
        context.SetError();
    std::vector<Vector2f> points;
    bool isFinite = true;
    // Grows point by point, so a wrong count in a short stream reserves no memory for points that
    // never come.
    while (points.size() < count && !context.HasFailed() && !reader.HasFailed()) {
        Vector2f& point = points.emplace_back();
        reader.Read(&point, sizeof point);
        isFinite = isFinite && std::isfinite(point.x) && std::isfinite(point.y);
    }
    if (points.size() < 2) {
        context.SetError(U"Not enough samples in curve.");
        return {};
    }
    // All points have been read by now, so the reader stands behind the curve even when a bad
    // point discards it.
    return isFinite ? Curve{std::move(points)} : Curve();
}

}  // namespace Model::Base
