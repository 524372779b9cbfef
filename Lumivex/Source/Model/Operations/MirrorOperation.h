#pragma once

#include "Core/Types/Composite/Vector3f.h"

namespace Model::Base {
class Project;
}

namespace Model::Operations::MirrorOperation {

// Reflects the selection in the plane through a point; its normal has length 1. Objects keep their
// hand: each is also reflected along its own x, and a group moves as a whole. Adjustments for a
// plot are mirrored too when the normal is exactly its right or its up.
void Execute(Base::Project& project, const Core::Types::Composite::Vector3f& point,
             const Core::Types::Composite::Vector3f& normal);

}  // namespace Model::Operations::MirrorOperation
