#pragma once

#include <cstdint>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
class Project;
}

namespace Model::Base::Selection {

// Turns about the pivot, then moves by the offset. The rotation is in degrees: clockwise about z,
// then y, and then counter-clockwise about x, seen from the tip of the axis.
Core::Types::Composite::Matrix4f GetDuplicateMatrix(
    const Core::Types::Composite::Vector3f& offset,
    const Core::Types::Composite::Vector3f& rotation,
    const Core::Types::Composite::Vector3f& pivot);
// Selects the copies. Copy k gets that matrix for k times the offset and the rotation.
void Duplicate(Project& project, const Core::Types::Composite::Vector3f& offset,
               const Core::Types::Composite::Vector3f& rotation,
               const Core::Types::Composite::Vector3f& pivot, uint32_t count);

}  // namespace Model::Base::Selection
