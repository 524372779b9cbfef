#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

// Three rows; vectors are rows and stand on the left: v * (a * b) applies a first.
struct Matrix3f {
    float m[3][3] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}};

    friend Matrix3f operator*(const Matrix3f& a, const Matrix3f& b) {
        Matrix3f result;
        for (int r = 0; r < 3; ++r) {
            for (int c = 0; c < 3; ++c)
                result.m[r][c] =
                    a.m[r][0] * b.m[0][c] + a.m[r][1] * b.m[1][c] + a.m[r][2] * b.m[2][c];
        }
        return result;
    }
    friend Vector3f operator*(const Vector3f& v, const Matrix3f& a) {
        return {v.x * a.m[0][0] + v.y * a.m[1][0] + v.z * a.m[2][0],
                v.x * a.m[0][1] + v.y * a.m[1][1] + v.z * a.m[2][1],
                v.x * a.m[0][2] + v.y * a.m[1][2] + v.z * a.m[2][2]};
    }
    bool operator==(const Matrix3f&) const = default;

    bool Invert();  // false, and unchanged, when the determinant is 0 or not a number
};

}  // namespace Core::Types::Composite
