#pragma once

#include <cstdint>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"

namespace Core::Types {

struct Triangle {
    Composite::Vector3f corners[3];
    Composite::Vector3f normals[3];
    Composite::Vector2f textureCoordinates[3];
    uint8_t edgeFlags = 0;  // bit k: the side from corner k to the next is an edge of the body

    void UpdateNormal();  // all three normals become that of the face, or 0 when it has no area

    // Turns and moves the source onto the target; exact when they are of one shape.
    static Composite::Matrix4f AlignmentTransform(const Triangle& target, const Triangle& source);
};

}  // namespace Core::Types
