#pragma once

#include <cmath>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Plane.h"

namespace Core::Types {

// What a camera sees: the positive side of six planes.
struct Frustum {
    enum class Side { Crossing, Inside, Outside };

    Plane planes[6];  // left, right, bottom, top, near, far

    // From the world to a view whose depth runs from 0 to w.
    static Frustum FromMatrix(const Composite::Matrix4f& viewProjection);

    // A sphere that touches a plane from outside is not outside.
    Side ClassifySphere(const Composite::Vector3f& centre, float radius) const {
        Side side = Side::Inside;
        for (const Plane& plane : planes) {
            const float distance = plane.GetDistance(centre);
            if (distance < -radius)
                return Side::Outside;
            if (std::abs(distance) < radius)
                side = Side::Crossing;
        }
        return side;
    }
};

inline Frustum Frustum::FromMatrix(const Composite::Matrix4f& viewProjection) {
    const auto& m = viewProjection.m;
    const auto make = [&](int column, float sign, float w) {
        const auto get = [&](int row) { return w * m[row][3] + sign * m[row][column]; };
        const Composite::Vector3f normal{get(0), get(1), get(2)};
        const float length = normal.GetLength();
        return Plane{normal / length, get(3) / length};
    };
    return {{make(0, 1, 1), make(0, -1, 1), make(1, 1, 1), make(1, -1, 1), make(2, 1, 0),
             make(2, -1, 1)}};
}

}  // namespace Core::Types
