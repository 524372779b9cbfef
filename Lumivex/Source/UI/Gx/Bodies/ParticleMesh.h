#pragma once

#include <array>
#include <vector>

#include "Core/Types/Composite/Vector2f.h"
#include "UI/Gx/Bodies/BodyMesh.h"

namespace Model::RealTime {
class ParticleSystem;
}

namespace UI::Gx {

class Renderer;

// The particles of one effect as squares that face a camera, in the world. Its memory grows by
// powers of two and never shrinks.
class ParticleMesh final : public BodyMesh {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    ParticleMesh();

    // Also takes over the bounds. The two directions of the camera have length 1.
    void Build(Renderer& renderer, RenderCommandEncoder& encoder,
               const Model::RealTime::ParticleSystem& system, const Vector3f& up,
               const Vector3f& right);

private:
    struct Vertex {
        Vector3f position, axis;
        Core::Types::Composite::Vector2f texCoord;
        std::array<float, 4> color;  // white, and the particle's opacity
    };
    static_assert(sizeof(Vertex) == 48);

    void BuildQuads(const Model::RealTime::ParticleSystem& system, const Vector3f& up,
                    const Vector3f& right);

    std::vector<Vertex> corners;
    uint32_t capacity = 0;  // of the buffer, in vertices
};

}  // namespace UI::Gx
