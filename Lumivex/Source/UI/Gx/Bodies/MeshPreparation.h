#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "UI/Gx/Bodies/BodyMesh.h"

namespace Model::Base {
class BodyModel;
}

// From the arrays of a model, which hold each corner of each triangle, to the bytes that the
// graphics device wants. Only computes, so any thread may call it.
namespace UI::Gx {

struct PackedJoints {
    std::array<uint16_t, 4> indices{};
    std::array<float, 4> weights{};
};

// Equal vertices are found by their bytes, so there must be no gaps.
struct PackedVertex {
    Core::Types::Composite::Vector3f position, normal, tangent;
    float handedness = 0;  // the bitangent is normal × tangent times this
    PackedJoints joints;
    Core::Types::Composite::Vector2f texCoord;
};
static_assert(sizeof(PackedVertex) == 72);

// See BodyMesh::Segments.
struct PreparedSegments {
    std::vector<Core::Types::Composite::Vector3f> ends, quads;
    std::vector<PackedJoints> quadJoints;
};

// See BodyMesh.
struct PreparedMesh {
    MeshAttributes attributes;
    Core::Types::Composite::Sphere bounds;
    std::vector<uint8_t> vertices;
    std::array<uint32_t, 3> streamOffsets{};
    uint32_t vertexCount = 0;
    std::vector<uint32_t> indices, shadowIndices;
    PreparedSegments edges, lines;
};

VertexElementDescriptor GetVertexLayoutDescriptor(MeshAttributes attributes);

// Of corners whose position, normal and texture coordinate are set, three a triangle. Follows
// Mikkelsen 2008, as the programs do that bake normal maps.
void GenerateTangents(std::span<PackedVertex> corners);

// Takes only whole triangles, and an array of another length than the positions as absent.
PreparedMesh BuildMesh(const Model::Base::BodyModel& model, bool needsTangents);

}  // namespace UI::Gx
