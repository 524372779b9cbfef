#pragma once

#include <array>
#include <vector>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types::Composite {

// Triangles that share no corners.
struct Mesh : ReferenceCounted {
    struct Triangle {
        std::array<Vector3f, 3> Positions;
        std::array<Vector3f, 3> Normals;  // zero where the source has none
    };

    std::vector<Triangle> Triangles;
};

}  // namespace Core::Types::Composite
