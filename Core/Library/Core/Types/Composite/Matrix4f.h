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
    alignas(16) float m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    static Matrix4f FromTranslation(const Vector3f& v) {
        return {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {v.x, v.y, v.z, 1}}};
    }
    static Matrix4f FromScale(float x, float y, float z) {
        return {{{x, 0, 0, 0}, {0, y, 0, 0}, {0, 0, z, 0}, {0, 0, 0, 1}}};
    }

    friend Matrix4f operator*(const Matrix4f& a, const Matrix4f& b) {
        Matrix4f result;
#pragma GCC unroll 4
        for (int r = 0; r < 4; ++r)
            result.Packed(r) = a.m[r][0] * b.Packed(0) + a.m[r][1] * b.Packed(1) +
                               a.m[r][2] * b.Packed(2) + a.m[r][3] * b.Packed(3);
        return result;
    }
    void Multiply(const Matrix4f& other) {
        *this = *this * other;
    }
    void PreMultiply(const Matrix4f& other) {
        *this = other * *this;
    }
    bool operator==(const Matrix4f&) const = default;

    // Without the last column.
    Vector3f GetRow(int row) const {
        return ToVector(Packed(row));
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
        return ToVector(p.x * Packed(0) + p.y * Packed(1) + p.z * Packed(2) + Packed(3));
    }
    // With the division by w.
    Vector3f ProjectPoint(const Vector3f& p) const {
        const Register result = p.x * Packed(0) + p.y * Packed(1) + p.z * Packed(2) + Packed(3);
        return ToVector(result / result[3]);
    }
    // Without the translation.
    Vector3f TransformVector(const Vector3f& v) const {
        return ToVector(v.x * Packed(0) + v.y * Packed(1) + v.z * Packed(2));
    }

    float Determinant() const;
    // False, and unchanged, for a singular matrix or one with elements that are not finite.
    bool Invert();

    // The axis has length 1. Points turn clockwise seen from its tip.
    void SetRotation(const Vector3f& axis, float angle);
    void SetRotationY(float angle);  // takes x to (cos, 0, -sin), the other way round
    // Turns points about z, then y, then x, each counter-clockwise seen from the tip of the axis.
    void SetEulerRotation(const Vector3f& angles);
    Vector3f GetEulerAngles() const;  // from -pi to pi
    // The angle, from 0 to 2 pi, that SetRotation about this axis would need.
    float GetAngleAboutX() const;
    float GetAngleAboutY() const;
    float GetAngleAboutZ() const;

    // Scales, then turns, then moves.
    void Compose(const Vector3f& translation, const Quaternion& rotation, const Vector3f& scale);
    // From the world to a camera that looks along its -z. For a picture without distortion `up`
    // is perpendicular to the line of sight.
    void SetLookAt(const Vector3f& eye, const Vector3f& target, const Vector3f& up);

    Matrix4f WithoutScale() const;
    bool HasScale() const;
    bool IsFinite() const;  // in every element
    // For matrices from files: one that cannot place an object becomes the identity. True when it
    // did.
    bool ResetIfInvalid();

private:
    // Four floats in one register of the processor.
    using Register [[gnu::vector_size(16), gnu::may_alias]] = float;

    Register& Packed(int row) {
        return *reinterpret_cast<Register*>(m[row]);
    }
    const Register& Packed(int row) const {
        return *reinterpret_cast<const Register*>(m[row]);
    }
    static Vector3f ToVector(const Register& row) {
        return {row[0], row[1], row[2]};
    }
};

inline void Vector3f::Transform(const Matrix4f& matrix) {
    *this = matrix.TransformPoint(*this);
}

}  // namespace Core::Types::Composite
