/*
 * Splits quads into triangles with matching edge flags, normals and tangents, and passes them to
 * the body builder. Callers give corners clockwise; the tables of halves turn them
 * counter-clockwise, or keep their order when mirrored. Flat faces get their vectors from
 * AddWithFaceVectors, smooth ones bring their own.
 */
#include "Model/Wizards/FaceBuilder.h"

#include <algorithm>

#include "Core/Types/TriangulateOutline.h"

namespace Model::Wizards {

namespace {

// A triangle of a quad: its corners counter-clockwise, and the sides on which its first two lie.
struct Half {
    int a, b, c;
    int firstSide, secondSide;

    uint8_t GetEdgeFlags(uint8_t edges) const {
        // The third line is the diagonal of the quad, so its bit stays 0. With edges 0b0101 the
        // first of the halves lies on sides 2 and 1 and gets 0b01.
        return (edges >> firstSide & 1) | (edges >> secondSide & 1) << 1;
    }
};
constexpr Half halves[] = {{3, 2, 1, 2, 1}, {1, 0, 3, 0, 3}};
constexpr Half mirroredHalves[] = {{1, 2, 3, 1, 2}, {3, 0, 1, 3, 0}};

// The direction in which u grows, and on which side of it v does.
Vector4f GetTangent(const Core::Types::Triangle& triangle) {
    const auto& [corners, normals, texCoords, edgeFlags] = triangle;
    const Vector3f first = corners[1] - corners[0], second = corners[2] - corners[0];
    const Vector2f firstStep = texCoords[1] - texCoords[0],
                   secondStep = texCoords[2] - texCoords[0];
    // Only the sign of the texture's area matters, since the result is normalized. It turns alongU
    // round where the texture lies mirrored; an area of 0 counts as positive.
    const float handedness = firstStep.Cross(secondStep) < 0 ? -1 : 1;
    const Vector3f alongU = (first * secondStep.y - second * firstStep.y) * handedness;
    return Vector4f::From(alongU.Normalized(), handedness);
}

}  // namespace

uint32_t LimitCount(double wanted, uint32_t limit) {
    // The comparison also fails for NaN, which gives 0. The limit is applied before the cast, as a
    // double too large for uint32_t has no defined result.
    return wanted > 0 ? uint32_t(std::min<double>(wanted, limit)) : 0;
}

void FaceBuilder::AddWithFaceVectors(Core::Types::Triangle triangle) {
    triangle.UpdateNormal();
    const Vector4f tangent = GetTangent(triangle);
    builder.AddTriangle(triangle, std::array{tangent, tangent, tangent}.data());
}

void FaceBuilder::AddFlat(const Four<Vector3f>& corners, const Four<Vector2f>& texCoords,
                          uint8_t edges) {
    for (const Half& half : mirrored ? mirroredHalves : halves)
        AddWithFaceVectors({{corners[half.a], corners[half.b], corners[half.c]},
                            {},
                            {texCoords[half.a], texCoords[half.b], texCoords[half.c]},
                            half.GetEdgeFlags(edges)});
}

void FaceBuilder::AddFlatTriangle(const std::array<Vector3f, 3>& corners,
                                  const std::array<Vector2f, 3>& texCoords) {
    // Swapping the outer two corners reverses the order: 2, 1, 0 normally, and 0, 1, 2 when
    // mirrored.
    const int first = mirrored ? 0 : 2, last = 2 - first;
    AddWithFaceVectors({{corners[first], corners[1], corners[last]},
                        {},
                        {texCoords[first], texCoords[1], texCoords[last]},
                        0b111});
}

void FaceBuilder::AddSmooth(const Four<Vertex>& corners, uint8_t edges) {
    for (const Half& half : mirrored ? mirroredHalves : halves) {
        const Vertex &a = corners[half.a], &b = corners[half.b], &c = corners[half.c];
        builder.AddTriangle({{a.position, b.position, c.position},
                             {a.normal, b.normal, c.normal},
                             {a.texCoord, b.texCoord, c.texCoord},
                             half.GetEdgeFlags(edges)},
                            std::array{a.tangent, b.tangent, c.tangent}.data());
    }
}

void FaceBuilder::AddLevel(std::span<const Vector2f> outline, float y, bool looksUp) {
    // The outline is flat, so the transform supplies its height. Afterwards the default transform
    // is set, not the one from before the call. `mirrored` has no effect here; looksUp alone
    // decides.
    builder.SetTransform(Core::Types::Composite::Matrix4f::FromTranslation({0, y, 0}));
    Core::Types::TriangulateOutline(outline, [&](const auto& corners, uint8_t edgeFlags) {
        builder.AddPlanarTriangle(corners, edgeFlags, looksUp);
    });
    builder.SetTransform({});
}

}  // namespace Model::Wizards
