#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "Core/Types/Composite/Mesh.h"
#include "Model/Base/Bodies/BodyModel.h"

namespace Model::Base {

// Makes a model of simple shapes, in metres. A texture repeats once a metre.
//
//   body.Build(BodyModelKey(seed).Add(Width), [&](BodyModelBuilder& builder) {
//       builder.AddBox({Width, 1, 1});
//       builder.AddCylinder({.to = {0, 2, 0}, .fromDiameter = 0.1f, .segments = 12});
//       builder.DetectEdges();
//   });
class BodyModelBuilder {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using Vector4f = Core::Types::Composite::Vector4f;
    template <typename T>
    using Four = std::array<T, 4>;

    // A tube or cone. Its own z runs along its axis, and turns there from +Z by the shortest way;
    // its ring begins at its own x.
    struct Cylinder {
        Vector3f from, to;
        float fromDiameter = 0, toDiameter = 0;
        float openFraction = 0;  // of the ring, which is left out at its end
        float flattening = 0;    // of its own y: 0 is round
        bool noFromCap = false, noToCap = false;
        bool noFromRimEdge = false, noToRimEdge = false;
        uint32_t segments = 0;
        float fromCutAngle = 0, toCutAngle = 0;  // degrees; the ends rise with its own x
        float startAngle = 0;                    // degrees about its own z
        bool closeOpenSides = false;
    };

    BodyModelBuilder() = default;
    // Goes on with a copy of a finished model.
    explicit BodyModelBuilder(Core::Types::Ref<BodyModel> copy);

    // Places the shapes that follow. One that mirrors leaves their fronts outside.
    void SetTransform(const Matrix4f& matrix);

    // With three tangents, or null. Transformed normals keep their new length.
    void AddTriangle(Core::Types::Triangle triangle, const Vector4f* tangents);
    // Without tangents. Transformed normals get length 1.
    void AddTriangle(Core::Types::Triangle triangle);
    // These two face whoever sees their corners clockwise, and negate the tangents.
    void AddQuad(const Four<Vector3f>& corners, const Vector4f& tangent,
                 const Four<Vector2f>& texCoords);
    void AddQuadWithCornerVectors(const Four<Vector3f>& corners, const Four<Vector3f>& normals,
                                  const Four<Vector4f>& tangents, const Four<Vector2f>& texCoords);
    // Counter-clockwise and without texture. Bit k flags the side from corner k on.
    void AddFlatQuad(const Four<Vector3f>& corners, uint8_t edgeFlags);
    // Faces edgeB x edgeA, with every line of the grid as an edge.
    void AddGrid(const Vector3f& origin, const Vector3f& edgeA, const Vector3f& edgeB,
                 uint32_t cellsB, uint32_t cellsA);
    void AddBox(const Vector3f& size);  // about the origin; one face when it is flat
    // In place of the transform, which it ends.
    void AddBoxAt(const Vector3f& centre, const Vector3f& size);
    void AddCylinder(const Cylinder& cylinder);  // nothing when it has no length
    void AddModel(const BodyModel& model);       // its bare triangles
    void AddTriangles(std::span<const Core::Types::Composite::Mesh::Triangle> triangles);
    // A triangle of TriangulateOutline at (x, 0, y), as part of an upper or a lower face.
    void AddPlanarTriangle(const std::array<Vector2f, 3>& corners, uint8_t edgeFlags, bool upper);

    // Snap data is not transformed.
    void SetSnapPoint(const Vector3f& point) { Model->SnapPoint = point; }
    void AddSnapLine(const Vector3f& point, const Vector3f& direction) {
        Model->SnapLines.Append({point, direction});
    }
    void AddSnapEdge(const Vector3f& start, const Vector3f& end) {
        Model->SnapEdges.Append({start, end});
    }

    // Leaves every side an edge but those within flat faces.
    void DetectEdges(bool keep = false) { Model->DetectEdges(0.1f, keep); }
    void DropTangents() { Model->Tangents = {}; }
    // The end of the builder.
    Core::Types::Ref<BodyModel> Finish();

    Core::Types::Ref<BodyModel> Model{new BodyModel};

private:
    // With the normal of its face.
    void AddFace(Core::Types::Triangle triangle, const Vector4f& tangent);
    void AddPlaced(Core::Types::Triangle& triangle, Vector4f* tangents);

    Matrix4f transform;
    bool isTransformed = false;
    bool mirrors = false;
};

}  // namespace Model::Base
