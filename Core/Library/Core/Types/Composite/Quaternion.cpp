/*
 * Blends two rotations at an even angular speed. Slerp measures the angle between them and weights
 * both ends through Combine, using Sinc ratios so that equal inputs do not give 0 / 0.
 */
#include "Core/Types/Composite/Quaternion.h"

#include <cmath>

namespace Core::Types::Composite {
namespace {

Quaternion Combine(const Quaternion& a, float s, const Quaternion& b, float t) {
    return {a.x * s + b.x * t, a.y * s + b.y * t, a.z * s + b.z * t, a.w * s + b.w * t};
}

float GetLength(const Quaternion& q) {
    return std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
}

// For u below about 0.00035 the quotient rounds to 1 anyway.
float Sinc(float u) {
    return u * u < 0x1p-23f ? 1 : std::sin(u) / u;
}

}  // namespace

Quaternion Quaternion::Slerp(const Quaternion& from, const Quaternion& to, float t) {
    // Unlike the arc cosine of the dot product this stays exact for neighbours.
    const float angle =
        2 * std::atan2(GetLength(Combine(from, 1, to, -1)), GetLength(Combine(from, 1, to, 1)));
    const float whole = Sinc(angle);
    const Quaternion result = Combine(from, (1 - t) * Sinc((1 - t) * angle) / whole,  //
                                      to, t * Sinc(t * angle) / whole);
    const float length = GetLength(result);
    // Opposite inputs, q and -q at t = 0.5, cancel out: all zeros then, not a rotation.
    return length == 0 ? Quaternion{0, 0, 0, 0} : Combine(result, 1 / length, {}, 0);
}

}  // namespace Core::Types::Composite
