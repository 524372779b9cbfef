/*
 * Float pairs with arithmetic by component. The binary operators take their left operand by value
 * and run the compound ones on that copy.
 */
#pragma once

#include <cmath>

namespace Core::Types::Composite {

struct Vector2f {
    float x = 0, y = 0;

    // Both sums are ready before the assignment, so v may be this vector itself.
    Vector2f& operator+=(const Vector2f& v) { return *this = {x + v.x, y + v.y}; }
    Vector2f& operator-=(const Vector2f& v) { return *this = {x - v.x, y - v.y}; }
    Vector2f& operator*=(float s) { return *this = {x * s, y * s}; }
    // One division serves both components, but the result can differ from x / s in the last bit.
    Vector2f& operator/=(float s) { return *this *= 1 / s; }
    friend Vector2f operator+(Vector2f a, const Vector2f& b) { return a += b; }
    friend Vector2f operator-(Vector2f a, const Vector2f& b) { return a -= b; }
    friend Vector2f operator-(const Vector2f& v) { return {-v.x, -v.y}; }
    friend Vector2f operator*(Vector2f v, float s) { return v *= s; }
    friend Vector2f operator*(float s, Vector2f v) { return v *= s; }
    friend Vector2f operator/(Vector2f v, float s) { return v /= s; }
    // Exact: 0 equals -0, and a vector with a NaN does not equal itself.
    bool operator==(const Vector2f&) const = default;

    float Dot(const Vector2f& v) const { return x * v.x + y * v.y; }
    // Positive when v lies counter-clockwise of this vector.
    float Cross(const Vector2f& v) const { return x * v.y - y * v.x; }
    float GetLength() const { return std::sqrt(Dot(*this)); }

    // A vector of length 0 stays as it is.
    void Normalize() {
        const float length = GetLength();
        if (length != 0)
            *this /= length;
    }
};

}  // namespace Core::Types::Composite
