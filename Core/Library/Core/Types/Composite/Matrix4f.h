#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

struct Quaternion;

// Four rows. Points are rows and stand on the left, so a * b applies a first:
//
//                  | x axis       0 |
//   (x, y, z, 1) * | y axis       0 | = (x', y', z', w')
//                  | z axis       0 |
//                  | translation  1 |
//
// A new matrix is the identity. Angles are in radians.
struct Matrix4f {
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    static Matrix4f FromTranslation(const Vector3f& v) {
        return {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {v.x, v.y, v.z, 1}}};
    }

    friend Matrix4f operator*(const Matrix4f& a, const Matrix4f& b) {
        Matrix4f result;
        for (int r = 0; r < 4; ++r) {
            for (int c = 0; c < 4; ++c)
                result.m[r][c] = a.m[r][0] * b.m[0][c] + a.m[r][1] * b.m[1][c] +
                                 a.m[r][2] * b.m[2][c] + a.m[r][3] * b.m[3][c];
        }
        return result;
    }
    void Multiply(const Matrix4f& other) { *this = *this * other; }
    void PreMultiply(const Matrix4f& other) { *this = other * *this; }
    bool operator==(const Matrix4f&) const = default;

    Vector3f GetRow(int row) const { return {m[row][0], m[row][1], m[row][2]}; }
    void SetRow(int row, const Vector3f& v) {
        m[row][0] = v.x;
        m[row][1] = v.y;
        m[row][2] = v.z;
    }
    Vector3f GetTranslation() const { return GetRow(3); }
    void SetTranslation(const Vector3f& v) { SetRow(3, v); }

    Vector3f TransformPoint(const Vector3f& p) const {
        return TransformVector(p) + GetTranslation();
    }
    // Without the translation.
    Vector3f TransformVector(const Vector3f& v) const {
        return {v.x * m[0][0] + v.y * m[1][0] + v.z * m[2][0],
                v.x * m[0][1] + v.y * m[1][1] + v.z * m[2][1],
                v.x * m[0][2] + v.y * m[1][2] + v.z * m[2][2]};
    }
};

inline void Vector3f::Transform(const Matrix4f& matrix) {
    *this = matrix.TransformPoint(*this);
}

}  // namespace Core::Types::Composite
