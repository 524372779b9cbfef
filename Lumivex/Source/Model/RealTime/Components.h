/*
 * Stateless helpers that take the strongest component of a colour, filter one colour by another,
 * or merge two.
 */
#pragma once

#include <algorithm>

#include "Core/Types/Composite/Vector3f.h"

namespace Model::RealTime {

// Arithmetic on colours, component by component.

inline float GetLargestComponent(const Core::Types::Composite::Vector3f& color) {
    return std::max({color.x, color.y, color.z});
}

inline Core::Types::Composite::Vector3f MultiplyComponents(
    const Core::Types::Composite::Vector3f& a, const Core::Types::Composite::Vector3f& b) {
    return {a.x * b.x, a.y * b.y, a.z * b.z};
}

// Merging with black lifts negative components to 0: 0 and -0.1 give 0.
inline Core::Types::Composite::Vector3f GetLargerComponents(
    const Core::Types::Composite::Vector3f& a, const Core::Types::Composite::Vector3f& b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

}  // namespace Model::RealTime
