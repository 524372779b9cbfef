#pragma once

#include <array>
#include <cstdint>

#include "Core/Types/Composite/Sphere.h"
#include "UI/Gx/Device/RenderObjects.h"

namespace UI::Gx {

class RenderCommandEncoder;

// What the vertices of a mesh have beside a position and a normal.
struct MeshAttributes {
    bool tangents = false;
    bool texCoords = false;
    bool joints = false;
    auto operator<=>(const MeshAttributes&) const = default;
};

// A model on the graphics device, or the particles of an effect.
//
//   vertices       stream 0   position, and joints and weights: all that shadows read
//                  stream 1   normal
//                  stream 2   tangent and bitangent, texture coordinate
//   indices        into the streams, three a triangle; particles have none, and one stream
//   shadowIndices  the same triangles, with one vertex for each position
//
// The draws set what they need of the mesh and leave programs and states to the caller. What a mesh
// lacks, or the device has refused, is not drawn.
struct BodyMesh {
    // The outline of the triangles, or the free lines of the model.
    struct Segments {
        uint32_t count = 0;
        BufferHandle ends;   // two positions each
        BufferHandle quads;  // six corners each: its own end and the other one
        BufferHandle quadJoints;
        Core::Types::Ref<VertexLayout> endLayout, quadLayout;

        void DrawThin(RenderCommandEncoder& encoder) const;
        void DrawQuads(RenderCommandEncoder& encoder) const;  // which line programs widen
    };

    bool HasTriangles() const { return vertices && vertexCount; }
    void Draw(RenderCommandEncoder& encoder) const;
    void DrawShadow(RenderCommandEncoder& encoder) const;

    uint32_t serial = 0;  // no other mesh of this run has it
    MeshAttributes attributes;
    Core::Types::Composite::Sphere bounds;

    BufferHandle vertices, indices, shadowIndices;
    std::array<uint32_t, 3> streamOffsets{};
    Core::Types::Ref<VertexLayout> layout, shadowLayout;
    uint32_t vertexCount = 0;
    uint32_t indexCount = 0;

    Segments edges, lines;
};

}  // namespace UI::Gx
