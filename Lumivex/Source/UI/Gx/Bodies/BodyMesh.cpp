/*
 * Binds the buffers of a mesh to the encoder's state and issues its draws: whole triangles, shadow
 * triangles, and segments as thin lines or quads. Each draw sets all three vertex streams, so
 * nothing of the previous mesh stays bound.
 */
#include "UI/Gx/Bodies/BodyMesh.h"

#include "UI/Gx/Device/RenderCommandEncoder.h"

namespace UI::Gx {

using Core::Types::Ref;
using Platform::Graphics::Primitive;

namespace {

// Runs of draws bind the same buffers, and each assignment would count two references.
template <typename T>
void Bind(Ref<T>& slot, const Ref<T>& object) {
    if (slot != object)
        slot = object;
}

void BindStreams(DrawState& bound, const Ref<VertexLayout>& layout, const BufferHandle& first,
                 const BufferHandle& second = {}, const BufferHandle& third = {}) {
    Bind(bound.vertexLayout, layout);
    Bind(bound.vertexBuffers[0], first);
    Bind(bound.vertexBuffers[1], second);
    Bind(bound.vertexBuffers[2], third);
    // Offsets return to zero here, so a draw that needs others must set them after this call.
    bound.vertexOffsets = {};
}

}  // namespace

void BodyMesh::Draw(RenderCommandEncoder& encoder) const {
    if (!HasTriangles())
        return;
    // The count tells the cases apart, not the buffer: with a count but no index buffer, nothing
    // is drawn, instead of taking the vertices as an unindexed list.
    if (!indexCount) {
        BindStreams(encoder.bound, layout, vertices);
        encoder.Draw(Primitive::Triangles, vertexCount);
    } else if (indices) {
        // One buffer serves all three streams, each starting at its own offset.
        BindStreams(encoder.bound, layout, vertices, vertices, vertices);
        encoder.bound.vertexOffsets = streamOffsets;
        Bind(encoder.bound.indexBuffer, indices);
        encoder.DrawIndexed(indexCount);
    }
}

void BodyMesh::DrawShadow(RenderCommandEncoder& encoder) const {
    if (!HasTriangles() || !shadowIndices)
        return;
    BindStreams(encoder.bound, shadowLayout, vertices);
    Bind(encoder.bound.indexBuffer, shadowIndices);
    // The shadow indices describe the same triangles, so the ordinary index count fits them too.
    encoder.DrawIndexed(indexCount);
}

void BodyMesh::Segments::DrawThin(RenderCommandEncoder& encoder) const {
    if (!ends)
        return;
    BindStreams(encoder.bound, endLayout, ends);
    encoder.Draw(Primitive::Lines, 2 * count);
}

void BodyMesh::Segments::DrawQuads(RenderCommandEncoder& encoder) const {
    if (!quads)
        return;
    BindStreams(encoder.bound, quadLayout, quads, quadJoints);
    // Two triangles a segment. The joints are null for a rigid mesh, which leaves the second
    // stream empty.
    encoder.Draw(Primitive::Triangles, 6 * count);
}

}  // namespace UI::Gx
