#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types {

// The points where normal * p + d = 0. Its positive side is where the normal points.
struct Plane {
    Composite::Vector3f normal;
    float d = 0;

    // The normal has length 1, or 0 when the points lie in a line.
    static Plane FromPoints(const Composite::Vector3f& a, const Composite::Vector3f& b,
                            const Composite::Vector3f& c) {
        const Composite::Vector3f normal = (b - a).Cross(c - a).Normalized();
        return {normal, -normal.Dot(a)};
    }

    float GetDistance(const Composite::Vector3f& p) const { return normal.Dot(p) + d; }

    // For matrices that turn and move; scaling leaves a normal of another length.
    void Transform(const Composite::Matrix4f& matrix) {
        const Composite::Vector3f point = matrix.TransformPoint(normal * -d);
        normal = matrix.TransformVector(normal);
        d = -normal.Dot(point);
    }
};

}  // namespace Core::Types
