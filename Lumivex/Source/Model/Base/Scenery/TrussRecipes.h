#pragma once

#include <string_view>

#include "Model/Base/Scenery/TrussShape.h"

namespace Model::Base {

// How a junction is made, whatever its size; empty for any other type. Each entry ends with ";":
//
//   L p+q -Z          a snap line midway between two points, in that direction
//   B p-q             a brace
//   C p-q             a chord, which may be followed by
//     cut 0/45          the angles of its two ends, in degrees
//     rot 90            the turn of those cuts about its axis
//     rim01             for each end, 1 to leave out its outline; this is the default
//   E p,q,r,s +X      the end pieces of the leg in that direction, if it is long enough
//
// A point is "kind.corner". The kind says where it lies in the quadrant between the legs towards
// +x and -z (see TrussJunction.cpp); the corner mirrors it into a quadrant and gives its height:
//
//                          +x -z   -x -z   -x +z   +x +z
//   top chords               0       1       2       3
//   bottom chords            4       5       6       7
//   end of the leg down      8       9      10      11
//   its end frame           12      13      14      15
//   end of the leg up       16      17      18      19
//   centre line             20      21      22      23
std::string_view FindTrussRecipe(TrussType type);

}  // namespace Model::Base
