/*
 * Rotates points about an axis in space, finds the nearest point of a segment, measures angles and
 * orders vectors with a tolerance.
 */
#include "Core/Types/Composite/Vector3f.h"

#include <algorithm>

namespace Core::Types::Composite {

void Vector3f::RotateAround(const Vector3f& axis, float angle, const Vector3f& centre) {
    const Vector3f k = axis.Normalized(), p = *this - centre;
    // Only the part across the axis turns. With k = (0, 0, 1), the centre at 0 and a right angle,
    // (1, 0, 5) becomes (0, 1, 5).
    const Vector3f along = k * p.Dot(k), across = p - along;
    *this = centre + along + across * std::cos(angle) + k.Cross(across) * std::sin(angle);
}

Vector3f Vector3f::NearestPointOnSegment(const Vector3f& a, const Vector3f& b) const {
    const Vector3f d = b - a;
    const float squaredLength = d.Dot(d);
    if (squaredLength == 0)
        return a;
    // The quotient is 0 at a and 1 at b; points beyond either end get that end.
    return a + d * std::clamp((*this - a).Dot(d) / squaredLength, 0.f, 1.f);
}

float Vector3f::AngleBetween(const Vector3f& a, const Vector3f& b) {
    // The squares of long and of short vectors leave the range of a float.
    const auto dot = [](const Vector3f& a, const Vector3f& b) {
        return double(a.x) * b.x + double(a.y) * b.y + double(a.z) * b.z;
    };
    const double lengths = std::sqrt(dot(a, a) * dot(b, b));
    // Rounding can lift the cosine just above 1, where acos gives NaN.
    return lengths > 0 ? float(std::acos(std::clamp(dot(a, b) / lengths, -1., 1.))) : 0;
}

int Vector3f::CompareWithTolerance(const Vector3f& v) const {
    for (const auto component : {&Vector3f::x, &Vector3f::y, &Vector3f::z}) {
        const float difference = this->*component - v.*component;
        if (std::abs(difference) >= 0.001f)
            return difference < 0 ? -1 : 1;
    }
    return 0;
}

}  // namespace Core::Types::Composite
