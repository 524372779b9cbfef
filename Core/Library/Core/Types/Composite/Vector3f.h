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

    bool IsFinite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }

    void Transform(const Matrix4f& matrix);  // as a point
    // Counter-clockwise seen from the tip of the axis, the opposite of Matrix4f::SetRotation.
    void RotateAround(const Vector3f& axis, float angle, const Vector3f& centre);
    Vector3f NearestPointOnSegment(const Vector3f& a, const Vector3f& b) const;

    // From 0 to pi; 0 when a vector has length 0.
    static float AngleBetween(const Vector3f& a, const Vector3f& b);

    // -1, 0 or 1 by the first component that differs by a thousandth or more. Three vectors may
    // contradict each other in this order: sort with a merge sort only.
    int CompareWithTolerance(const Vector3f& v) const;
};

}  // namespace Core::Types::Composite
