/*
 * Joins a Vector3f with a fourth component; GetXyz drops w again without dividing by it.
 */
#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

struct Vector4f {
    float x = 0, y = 0, z = 0, w = 0;

    static Vector4f From(const Vector3f& v, float w) { return {v.x, v.y, v.z, w}; }
    Vector3f GetXyz() const { return {x, y, z}; }

    friend Vector4f operator-(const Vector4f& v) { return {-v.x, -v.y, -v.z, -v.w}; }
    bool operator==(const Vector4f&) const = default;
};

}  // namespace Core::Types::Composite
