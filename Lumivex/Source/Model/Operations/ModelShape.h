#pragma once

namespace Model::Base {
class BodyModel;
}

namespace Model::Operations {

// Whether moving and turning, but not mirroring, brings each corner and each end of a line of one
// mesh to that of the other, in their order. The tolerance is for each axis, in the meshes' units.
bool HaveSameShape(const Base::BodyModel& a, const Base::BodyModel& b, float tolerance);

}  // namespace Model::Operations
