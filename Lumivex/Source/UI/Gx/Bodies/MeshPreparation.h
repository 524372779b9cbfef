#pragma once

#include <array>
#include <cstdint>
#include <vector>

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

// Takes only whole triangles, and an array of another length than the positions as absent.
PreparedMesh BuildMesh(const Model::Base::BodyModel& model, bool needsTangents);

}  // namespace UI::Gx
