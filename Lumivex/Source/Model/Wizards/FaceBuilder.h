#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <numbers>

#include "Model/Base/Bodies/BodyModelBuilder.h"

namespace Model::Wizards {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;

constexpr double radiansPerDegree = std::numbers::pi / 180;

// How many segments, steps or strips are built for a number that may be anything.
uint32_t LimitCount(double wanted, uint32_t limit = 10'000);

// Adds the faces of stage objects. A face looks at whoever sees its corners clockwise.
class FaceBuilder {
public:
    template <typename T>
    using Four = std::array<T, 4>;
    struct Vertex {
        Vector3f position, normal;
        Vector4f tangent;
        Vector2f texCoord;
    };
    // Bit k: the side from corner k on is an edge.
    static constexpr uint8_t allSides = 0b1111;

    // `mirrored` turns all faces round, for a shape that is swept the other way.
    explicit FaceBuilder(Base::BodyModelBuilder& builder, bool mirrored = false)
        : builder(builder), mirrored(mirrored) {}

    // Normals follow from the corners of these, tangents from the way the texture lies.
    void AddFlat(const Four<Vector3f>& corners, const Four<Vector2f>& texCoords,
                 uint8_t edges = allSides);
    template <std::invocable<Vector3f> Project>
    void AddFlat(const Four<Vector3f>& corners, Project toTexture) {
        AddFlat(corners, {toTexture(corners[0]), toTexture(corners[1]), toTexture(corners[2]),
                          toTexture(corners[3])});
    }
    void AddFlatTriangle(const std::array<Vector3f, 3>& corners,
                         const std::array<Vector2f, 3>& texCoords);

    void AddSmooth(const Four<Vertex>& corners, uint8_t edges = allSides);

    // Fills an outline whose points are (x, z), as a face that looks up or down.
    void AddLevel(std::span<const Vector2f> outline, float y, bool looksUp);

private:
    void AddWithFaceVectors(Core::Types::Triangle triangle);

    Base::BodyModelBuilder& builder;
    const bool mirrored;
};

}  // namespace Model::Wizards
