#pragma once

#include <cstring>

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
struct alignas(16) Matrix4f {
    float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    static Matrix4f FromTranslation(const Vector3f& v) {
        return {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {v.x, v.y, v.z, 1}}};
    }

    friend Matrix4f operator*(const Matrix4f& a, const Matrix4f& b) {
        Matrix4f result;
#pragma GCC unroll 4
        for (int row = 0; row < 4; ++row)
            result.StoreRegister(
                row, a.m[row][0] * b.LoadRegister(0) + a.m[row][1] * b.LoadRegister(1) +
                         a.m[row][2] * b.LoadRegister(2) + a.m[row][3] * b.LoadRegister(3));
        return result;
    }
    void Multiply(const Matrix4f& other) {
        *this = *this * other;
    }
    void PreMultiply(const Matrix4f& other) {
        *this = other * *this;
    }
    bool operator==(const Matrix4f&) const = default;

    Vector3f GetRow(int row) const {
        return {m[row][0], m[row][1], m[row][2]};
    }
    void SetRow(int row, const Vector3f& v) {
        m[row][0] = v.x;
        m[row][1] = v.y;
        m[row][2] = v.z;
    }
    Vector3f GetTranslation() const {
        return GetRow(3);
    }
    void SetTranslation(const Vector3f& v) {
        SetRow(3, v);
    }

    Vector3f TransformPoint(const Vector3f& p) const {
        return ToVector(p.x * LoadRegister(0) + p.y * LoadRegister(1) + p.z * LoadRegister(2) +
                        LoadRegister(3));
    }
    // Without the translation.
    Vector3f TransformVector(const Vector3f& v) const {
        return ToVector(v.x * LoadRegister(0) + v.y * LoadRegister(1) + v.z * LoadRegister(2));
    }

private:
    // Four floats in one register of the processor.
    using Register [[gnu::vector_size(16), gnu::may_alias]] = float;

    const Register& LoadRegister(int row) const {
        return *reinterpret_cast<const Register*>(m[row]);
    }
    void StoreRegister(int row, Register value) {
        *reinterpret_cast<Register*>(m[row]) = value;
    }
    static Vector3f ToVector(Register value) {
        return {value[0], value[1], value[2]};
    }
};

inline void Vector3f::Transform(const Matrix4f& matrix) {
    *this = matrix.TransformPoint(*this);
}

}  // namespace Core::Types::Composite
