#pragma once

#include <numbers>

#include "Core/Types/Composite/Matrix4f.h"

namespace Model::Base {

constexpr float radiansPerDegree = std::numbers::pi_v<float> / 180;

// By radians, counter-clockwise seen from the tip of the axis, which may have any length. An axis
// of length 0 turns nothing.
inline Core::Types::Composite::Matrix4f MakeRotation(
    const Core::Types::Composite::Vector3f& axis, float angle,
    const Core::Types::Composite::Vector3f& centre = {}) {
    Core::Types::Composite::Matrix4f rotation;
    if (axis.GetLength() > 0) {
        rotation.SetRotation(axis.Normalized(), -angle);
        rotation.SetTranslation(centre - rotation.TransformVector(centre));
    }
    return rotation;
}

inline Core::Types::Composite::Matrix4f MakeScale(float factor) {
    return {{{factor, 0, 0, 0}, {0, factor, 0, 0}, {0, 0, factor, 0}, {0, 0, 0, 1}}};
}

// One turn, in ranges of an axis that has so many degrees.
inline float GetSpinWrap(float range) {
    return range != 0 ? 360 / range : 1;
}

constexpr Core::Types::Composite::Vector3f xAxis{1, 0, 0}, yAxis{0, 1, 0}, zAxis{0, 0, 1};

}  // namespace Model::Base
