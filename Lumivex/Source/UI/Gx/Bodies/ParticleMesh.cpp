/*
 * Turns the sprites of a particle system into squares that face the camera, two triangles each.
 * Build first fills an array on the CPU while it holds the system's lock, then enlarges the vertex
 * buffer if needed and passes the corners to the encoder. The array is kept between calls, so its
 * memory is reused.
 */
#include "UI/Gx/Bodies/ParticleMesh.h"

#include <bit>

#include "Model/RealTime/ParticleSystem.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Model::RealTime::ParticleSystem;

ParticleMesh::ParticleMesh() {
    constexpr auto type = VertexElementDescriptor::Component::Float;
    VertexElementDescriptor descriptor;
    descriptor.streams[0] = {{{type, 3, Semantic::Position, 0, offsetof(Vertex, position)},
                              {type, 3, Semantic::Normal, 0, offsetof(Vertex, axis)},
                              {type, 2, Semantic::TexCoord, 0, offsetof(Vertex, texCoord)},
                              {type, 4, Semantic::Color, 0, offsetof(Vertex, color)}},
                             sizeof(Vertex)};
    layout = new VertexLayout(descriptor);
}

void ParticleMesh::Build(Renderer& renderer, RenderCommandEncoder& encoder,
                         const ParticleSystem& system, const Vector3f& up, const Vector3f& right) {
    BuildQuads(system, up, right);
    vertexCount = uint32_t(corners.size());
    // Without sprites the old buffer stays as it is, and only the count of 0 tells that nothing is
    // to be drawn.
    if (!vertexCount)
        return;
    if (vertexCount > capacity) {
        // Five sprites have 30 corners and get room for 32, so a sixth (36) raises it to 64.
        capacity = std::bit_ceil(vertexCount);
        vertices =
            renderer.CreateBuffer(capacity * sizeof(Vertex), nullptr, "Dynamic Body Vertices");
    }
    encoder.SetBufferData(vertices, corners.data(), vertexCount * sizeof(Vertex));
}

void ParticleMesh::BuildQuads(const ParticleSystem& system, const Vector3f& up,
                              const Vector3f& right) {
    constexpr Vector2f square[] = {{0, 1}, {1, 1}, {1, 0}, {1, 0}, {0, 0}, {0, 1}};
    const Vector3f axis = up.Cross(right);
    // Held to the end of the function, so that the bounds and the sprites come from the same
    // state.
    const auto lock = system.Lock();
    bounds = {system.GetBoundingCenter(), system.GetBoundingRadius()};
    corners.clear();
    corners.reserve(std::bit_ceil(std::size(square) * system.GetSprites().size()));
    for (const ParticleSystem::Sprite& sprite : system.GetSprites()) {
        for (const Vector2f& corner : square) {
            const Vector3f offset = right * (corner.x - 0.5f) + up * (corner.y - 0.5f);
            corners.push_back(
                {sprite.Position + offset * sprite.Size, axis, corner, {1, 1, 1, sprite.Opacity}});
        }
    }
}

}  // namespace UI::Gx
