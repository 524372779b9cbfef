#pragma once

#include <cmath>

namespace Core::Types::Composite {

struct Matrix4f;

struct Vector3f {
    float x = 0, y = 0, z = 0;

    Vector3f& operator+=(const Vector3f& v) { return *this = {x + v.x, y + v.y, z + v.z}; }
    Vector3f& operator-=(const Vector3f& v) { return *this = {x - v.x, y - v.y, z - v.z}; }
    Vector3f& operator*=(float s) { return *this = {x * s, y * s, z * s}; }
    Vector3f& operator/=(float s) { return *this *= 1 / s; }
    friend Vector3f operator+(Vector3f a, const Vector3f& b) { return a += b; }
    friend Vector3f operator-(Vector3f a, const Vector3f& b) { return a -= b; }
    friend Vector3f operator-(const Vector3f& v) { return {-v.x, -v.y, -v.z}; }
    friend Vector3f operator*(Vector3f v, float s) { return v *= s; }
    friend Vector3f operator*(float s, Vector3f v) { return v *= s; }
    friend Vector3f operator/(Vector3f v, float s) { return v /= s; }
    bool operator==(const Vector3f&) const = default;

    float Dot(const Vector3f& v) const { return x * v.x + y * v.y + z * v.z; }
    Vector3f Cross(const Vector3f& v) const {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
    }
    float GetLength() const { return std::sqrt(Dot(*this)); }

    // A vector of length 0 stays as it is.
    void Normalize() {
        const float length = GetLength();
        if (length != 0)
            *this /= length;
    }
    Vector3f Normalized() const {
        Vector3f result = *this;
        result.Normalize();
        return result;
    }

    void Transform(const Matrix4f& matrix);  // as a point
};

}  // namespace Core::Types::Composite
