#pragma once

#include <span>

#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

struct Sphere {
    Vector3f centre;
    float radius = 0;

    // Both hold all points but those that are not finite, as damaged models have them. The first
    // is quick, the second is the smallest.
    static Sphere FromBoundingBox(std::span<const Vector3f> points);
    static Sphere MinimumEnclosing(std::span<const Vector3f> points);
};

}  // namespace Core::Types::Composite
