/*
 * Builds meshes from boxes, cylinders, quads, grids and loose triangles. Shapes end in one of the
 * two AddTriangle overloads, which apply the current transform and hand the triangle to the model.
 * SetTransform therefore affects only what is added after it. A transform that mirrors would turn
 * faces inside out, so AddPlaced then reverses the corners. Finish completes the model and gives
 * it away, so it must be the last call.
 */
#include "Model/Base/Bodies/BodyModelBuilder.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "Model/Base/Fixtures/Rotations.h"

namespace Model::Base {

using Core::Types::Ref;
using Core::Types::Triangle;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;

namespace {

// The corners of a quad that make its two triangles.
constexpr int quadHalves[2][3] = {{3, 2, 1}, {1, 0, 3}};

// Flag bit 0 is the side from a to b, bit 1 from b to c, bit 2 from c to a.
Triangle MakeFlat(const Vector3f& a, const Vector3f& b, const Vector3f& c, uint8_t edgeFlags) {
    Triangle triangle{.corners = {a, b, c}, .edgeFlags = edgeFlags};
    triangle.UpdateNormal();
    return triangle;
}

Vector4f MakeTangent(const Vector3f& direction) {
    return Vector4f::From(direction.Normalized(), 1);
}

// Turns +Z onto the direction, which has length 1.
Matrix4f GetAlignment(const Vector3f& direction) {
    const double angle = std::atan2(std::hypot(direction.x, direction.y), double(direction.z));
    // Close to the Z axis the cross product is almost zero and gives no usable axis. The turn is
    // then by about 0 or 180 degrees, for which any axis across Z will do.
    const bool isAlongZ = angle <= 1e-5 || std::numbers::pi - angle <= 1e-5;
    Matrix4f rotation;
    rotation.SetRotation(isAlongZ ? Vector3f{0, 1, 0} : direction.Cross({0, 0, 1}).Normalized(),
                         float(angle));
    return rotation;
}

// A cylinder in its own frame, and the way from there to its place.
class CylinderShape {
public:
    CylinderShape(const BodyModelBuilder::Cylinder& cylinder, BodyModelBuilder& builder)
        : cylinder(cylinder), builder(builder) {
        // The start angle has to turn the shape about its own axis before that axis is tipped into
        // its direction; the move comes last. The division needs a length above 0, which
        // AddCylinder checks.
        placement.SetRotation({0, 0, 1}, -cylinder.startAngle * radiansPerDegree);
        placement.Multiply(GetAlignment((cylinder.to - cylinder.from) / length));
        placement.SetTranslation(cylinder.from);
    }

    void Add() {
        const bool hasWalls = cylinder.openFraction != 0 && cylinder.closeOpenSides;
        const Rib first = GetRib(0);
        Rib rib = first;
        // Each segment adds two triangles for the side and one for each cap, so 8 segments with
        // both caps and no walls make 32. With a single segment both walls come from the same
        // round.
        for (uint32_t segment = 0; segment < cylinder.segments; ++segment) {
            Rib next = GetRib(segment + 1);
            // The tip of a cone has no chords to measure.
            const Vector3f chord = fromRadius != 0 ? next.from - rib.from : next.to - rib.to;
            // The texture runs round the side in real lengths. Leaving z out keeps a slanted cut
            // from stretching it. With radius 1 and 4 segments over the full circle, u grows by
            // 1.41 each time.
            next.u = rib.u + std::hypot(chord.x, chord.y);
            AddSide(rib, next, MakeTangent(chord));
            // The caps face opposite ways, so their corners run in opposite order. The cuts tilt
            // about the axis, which is why the middle of each cap needs no shift.
            if (!cylinder.noFromCap)
                AddCap({next.from, rib.from, {}}, -1, MakeTangent(-first.from));
            if (!cylinder.noToCap)
                AddCap({rib.to, next.to, top}, 1, MakeTangent(first.to - top));
            if (hasWalls && segment == 0)
                AddWall(rib, true);
            if (hasWalls && segment + 1 == cylinder.segments)
                AddWall(next, false);
            rib = next;
        }
    }

private:
    // A line of the side from end to end.
    struct Rib {
        // GetRib leaves u at 0, as it depends on the ribs before; Add fills it in.
        Vector3f from, to, normal;
        float u = 0;
    };

    Rib GetRib(uint32_t index) const {
        const float cosine = std::cos(index * step), sine = std::sin(index * step);
        // On a flattened circle the normal is not the direction from the axis: the roundness goes
        // with x here, but with y in the position. The z part tilts it along the taper: narrowing
        // from radius 2 to 1 over length 1 gives (0.71, 0, 0.71) at angle 0.
        const Vector3f normal{taperCosine * roundness * cosine, taperCosine * sine, -taperSine};
        // A cut shifts z in proportion to x: at 45 degrees and radius 0.5 the rim runs from 0.5
        // above to 0.5 below.
        return {
            {fromRadius * cosine, roundness * fromRadius * sine, fromRadius * cosine * fromSlope},
            {toRadius * cosine, roundness * toRadius * sine, length + toRadius * cosine * toSlope},
            normal.Normalized()};
    }

    void AddSide(const Rib& a, const Rib& b, const Vector4f& tangent) {
        // Sides in order: the diagonal, rib a, the rim. So 6 flags rib and rim, 2 the rib alone,
        // and the diagonal stays unflagged.
        Place({{b.from, a.to, a.from},
               {b.normal, a.normal, a.normal},
               {{b.u, b.from.z}, {a.u, a.to.z}, {a.u, a.from.z}},
               uint8_t(cylinder.noFromRimEdge ? 2 : 6)},
              tangent);
        // Here the order is rib b, the rim, the diagonal, so 3 flags rib and rim, and 1 the rib
        // alone.
        Place({{b.from, b.to, a.to},
               {b.normal, b.normal, a.normal},
               {{b.u, b.from.z}, {b.u, b.to.z}, {a.u, a.to.z}},
               uint8_t(cylinder.noToRimEdge ? 1 : 3)},
              tangent);
    }

    void AddCap(const std::array<Vector3f, 3>& corners, float uSign, const Vector4f& tangent) {
        // No side is flagged, as the rim is left to AddSide and the spokes are no edges.
        Triangle cap = MakeFlat(corners[0], corners[1], corners[2], 0);
        for (int k = 0; k < 3; ++k)
            cap.textureCoordinates[k] = {uSign * (corners[k].x - fromRadius),
                                         corners[k].y - roundness * fromRadius};
        Place(cap, tangent);
    }

    // From the axis to a rib, whose ends are not cut here.
    void AddWall(const Rib& rib, bool isStart) {
        const float side = isStart ? 1.0f : -1.0f;
        const Vector3f from{rib.from.x, rib.from.y, 0}, to{rib.to.x, rib.to.y, length};
        // The two walls face opposite ways, hence the reversed corners. The flags mark the axis
        // and both radii. The diagonal is no edge, and the outer side is a rib that AddSide has
        // flagged.
        const std::array halves =
            isStart ? std::array{MakeFlat(to, top, {}, 3), MakeFlat({}, from, to, 1)}
                    : std::array{MakeFlat({}, top, to, 3), MakeFlat(to, from, {}, 2)};
        for (Triangle half : halves) {
            for (int k = 0; k < 3; ++k) {
                const Vector3f& corner = half.corners[k];
                half.textureCoordinates[k] = {side * std::hypot(corner.x, corner.y), corner.z};
            }
            Place(half, MakeTangent(isStart ? to - top : top - to));
        }
    }

    void Place(Triangle triangle, const Vector4f& tangent) {
        for (int k = 0; k < 3; ++k) {
            triangle.corners[k].Transform(placement);
            triangle.normals[k] = placement.TransformVector(triangle.normals[k]);
        }
        // This only reaches the place of the cylinder; the builder's own transform follows in
        // AddTriangle.
        const Vector4f turned = Vector4f::From(placement.TransformVector(tangent.GetXyz()), 1);
        builder.AddTriangle(triangle, std::array{turned, turned, turned}.data());
    }

    // The order of these members matters, since later ones are computed from earlier ones: length
    // needs the cylinder, the taper needs both radii and the length.
    const BodyModelBuilder::Cylinder& cylinder;
    BodyModelBuilder& builder;
    const float length = (cylinder.to - cylinder.from).GetLength();
    const Vector3f top{0, 0, length};
    const float fromRadius = cylinder.fromDiameter / 2, toRadius = cylinder.toDiameter / 2;
    const float roundness = 1 - cylinder.flattening;
    const float fromSlope = std::tan(cylinder.fromCutAngle * radiansPerDegree);
    const float toSlope = std::tan(cylinder.toCutAngle * radiansPerDegree);
    const float taper = std::atan((toRadius - fromRadius) / length);
    const float taperCosine = std::cos(taper), taperSine = std::sin(taper);
    const float step =
        (1 - cylinder.openFraction) * 2 * std::numbers::pi_v<float> / cylinder.segments;
    Matrix4f placement;
};

}  // namespace

// The model is changed in place, so it must not be one that others already share. Its parameters
// are cleared because, with more triangles, it no longer follows from that key.
BodyModelBuilder::BodyModelBuilder(Ref<BodyModel> copy) : Model(std::move(copy)) {
    Model->Parameters.clear();
}

void BodyModelBuilder::SetTransform(const Matrix4f& matrix) {
    transform = matrix;
    isTransformed = matrix != Matrix4f();
    // Scaling x by -1 gives a determinant of -1 and mirrors. Written this way round, the test also
    // counts NaN as mirroring, but not 0.
    mirrors = !(matrix.Determinant() >= 0);
}

void BodyModelBuilder::AddTriangle(Triangle triangle, const Vector4f* tangents) {
    if (!isTransformed)
        return Model->AddTriangle(triangle, tangents);
    // Normals are not brought back to length 1 here, as the other overload does.
    for (Vector3f& normal : triangle.normals)
        normal = transform.TransformVector(normal);
    if (!tangents)
        return AddPlaced(triangle, nullptr);
    Vector4f turned[3];
    for (int k = 0; k < 3; ++k)
        turned[k] = Vector4f::From(transform.TransformVector(tangents[k].GetXyz()), tangents[k].w);
    AddPlaced(triangle, turned);
}

// Triangles added this way have no tangents. One of them in a model is enough for Finish to drop
// the tangents of all the others, so mixing, say, AddFlatQuad with AddBox costs the box its
// tangents.
void BodyModelBuilder::AddTriangle(Triangle triangle) {
    if (!isTransformed)
        return Model->AddTriangle(triangle);
    for (Vector3f& normal : triangle.normals)
        normal = transform.TransformVector(normal).Normalized();
    AddPlaced(triangle, nullptr);
}

// Normals and tangents are transformed already.
void BodyModelBuilder::AddPlaced(Triangle& triangle, Vector4f* tangents) {
    for (Vector3f& corner : triangle.corners)
        corner.Transform(transform);
    if (mirrors) {
        std::swap(triangle.corners[1], triangle.corners[2]);
        std::swap(triangle.normals[1], triangle.normals[2]);
        std::swap(triangle.textureCoordinates[1], triangle.textureCoordinates[2]);
        if (tangents)
            std::swap(tangents[1], tangents[2]);
        const uint8_t flags = triangle.edgeFlags;
        // With corners 1 and 2 swapped, the first side and the last trade places and the middle
        // one stays: 0b011 becomes 0b110.
        triangle.edgeFlags = (flags & 1) << 2 | (flags & 2) | (flags & 4) >> 2;
    }
    Model->AddTriangle(triangle, tangents);
}

void BodyModelBuilder::AddFace(Triangle triangle, const Vector4f& tangent) {
    triangle.UpdateNormal();
    AddTriangle(triangle, std::array{tangent, tangent, tangent}.data());
}

void BodyModelBuilder::AddQuad(const Four<Vector3f>& corners, const Vector4f& tangent,
                               const Four<Vector2f>& texCoords) {
    // The halves run through the corners backwards, so the front is where corners 0 to 3 appear
    // clockwise. Flags 3 mark the outer sides and leave out the diagonal.
    for (const auto [a, b, c] : quadHalves)
        AddFace({{corners[a], corners[b], corners[c]},
                 {},
                 {texCoords[a], texCoords[b], texCoords[c]},
                 3},
                -tangent);
}

void BodyModelBuilder::AddQuadWithCornerVectors(const Four<Vector3f>& corners,
                                                const Four<Vector3f>& normals,
                                                const Four<Vector4f>& tangents,
                                                const Four<Vector2f>& texCoords) {
    // Split as in AddQuad, but the normals are taken as given, so the quad can be shaded as part
    // of a curved surface.
    for (const auto [a, b, c] : quadHalves)
        AddTriangle({{corners[a], corners[b], corners[c]},
                     {normals[a], normals[b], normals[c]},
                     {texCoords[a], texCoords[b], texCoords[c]},
                     3},
                    std::array{-tangents[a], -tangents[b], -tangents[c]}.data());
}

void BodyModelBuilder::AddFlatQuad(const Four<Vector3f>& corners, uint8_t edgeFlags) {
    // Bit k flags the side from corner k to the next. 0b1001 gives the first half 0b01 and the
    // second 0b10, so sides 0 and 3 are marked and the diagonal is not. Unlike in AddQuad, the
    // front is where the corners appear counter-clockwise.
    AddTriangle(MakeFlat(corners[0], corners[1], corners[2], edgeFlags & 3));
    AddTriangle(MakeFlat(corners[2], corners[3], corners[0], edgeFlags >> 2 & 3));
}

void BodyModelBuilder::AddGrid(const Vector3f& origin, const Vector3f& edgeA, const Vector3f& edgeB,
                               uint32_t cellsB, uint32_t cellsA) {
    // Points are computed from the origin rather than summed up, so neighbouring cells get exactly
    // the same corners. With a count of 0 no cell is made and nothing is divided.
    const auto at = [&](uint32_t a, uint32_t b) {
        return origin + edgeA * (float(a) / cellsA) + edgeB * (float(b) / cellsB);
    };
    for (uint32_t a = 0; a < cellsA; ++a) {
        for (uint32_t b = 0; b < cellsB; ++b) {
            // Each cell flags its two near sides, and the far ones only at the border, so that no
            // line is flagged twice. For 2 cells along A and 1 along B the flags are 0b1011 and
            // 0b1111.
            const uint8_t farSides = (b + 1 == cellsB) << 1 | (a + 1 == cellsA) << 2;
            AddFlatQuad({at(a, b), at(a, b + 1), at(a + 1, b + 1), at(a + 1, b)},
                        0b1001 | farSides);
        }
    }
}

void BodyModelBuilder::AddBox(const Vector3f& size) {
    struct Face {
        int corners[4];  // bit 0 is +x, bit 1 +z, bit 2 -y
        Vector3f u, v;   // of the texture
    };
    static constexpr Face faces[] = {
        {{3, 1, 0, 2}, {1, 0, 0}, {0, 0, -1}}, {{0, 1, 5, 4}, {-1, 0, 0}, {0, 1, 0}},
        {{6, 2, 0, 4}, {0, 0, 1}, {0, 1, 0}},  {{7, 5, 1, 3}, {0, 0, -1}, {0, 1, 0}},
        {{7, 3, 2, 6}, {1, 0, 0}, {0, 1, 0}},  {{4, 5, 7, 6}, {1, 0, 0}, {0, 0, 1}},
    };
    const Face &top = faces[0], &left = faces[2], &front = faces[4];
    // A box without thickness gets a single face, or two would lie in the same place. The first
    // size that is 0 decides.
    const Face* const only = size.x == 0   ? &left
                             : size.y == 0 ? &top
                             : size.z == 0 ? &front
                                           : nullptr;
    for (const Face& face : only ? std::span(only, 1) : std::span<const Face>(faces)) {
        // Starting at 0 and at 2 splits the face into corners 0, 1, 2 and 2, 3, 0. Flags 3 leave
        // out the diagonal.
        for (const int start : {0, 2}) {
            Triangle triangle{.edgeFlags = 3};
            for (int k = 0; k < 3; ++k) {
                const int corner = face.corners[(start + k) % 4];
                const Vector3f signs{corner & 1 ? 1.0f : -1.0f, corner & 4 ? -1.0f : 1.0f,
                                     corner & 2 ? 1.0f : -1.0f};
                const auto along = [&](const Vector3f& axis) {
                    // Texture coordinates are lengths that start at 0 on one side. The second
                    // product takes the sign off a negative axis: with size 2 along x and axis -x,
                    // the corner at -1 gets -2 * -1 = 2 and the one at +1 gets 0.
                    return signs.Dot(axis) > 0 ? size.Dot(axis) * axis.Dot({1, 1, 1}) : 0.0f;
                };
                triangle.corners[k] =
                    Vector3f{signs.x * size.x, signs.y * size.y, signs.z * size.z} / 2;
                triangle.textureCoordinates[k] = {along(face.u), along(face.v)};
            }
            AddFace(triangle, Vector4f::From(face.u, 1));
        }
    }
}

void BodyModelBuilder::AddBoxAt(const Vector3f& centre, const Vector3f& size) {
    // This replaces a transform set earlier, and afterwards there is none.
    SetTransform(Matrix4f::FromTranslation(centre));
    AddBox(size);
    SetTransform({});
}

void BodyModelBuilder::AddCylinder(const Cylinder& cylinder) {
    // Without segments the step would divide by zero, and without length there is no direction.
    // Such a cylinder adds nothing.
    if (cylinder.segments > 0 && (cylinder.to - cylinder.from).GetLength() > 0)
        CylinderShape(cylinder, *this).Add();
}

void BodyModelBuilder::AddModel(const BodyModel& model) {
    // Only what GetTriangle returns is taken over: no images, colours, tangents, skins or lines.
    // The count is read anew each time, so the model must not be the one being built.
    for (uint32_t index = 0; index < model.GetTriangleCount(); ++index)
        AddTriangle(model.GetTriangle(index));
}

void BodyModelBuilder::AddTriangles(
    std::span<const Core::Types::Composite::Mesh::Triangle> triangles) {
    // All three sides are flagged as edges; DetectEdges with `keep` can thin them out afterwards.
    for (const auto& [p, n] : triangles)
        AddTriangle({{p[0], p[1], p[2]}, {n[0], n[1], n[2]}, {}, 7});
}

void BodyModelBuilder::AddPlanarTriangle(const std::array<Vector2f, 3>& corners, uint8_t edgeFlags,
                                         bool upper) {
    Triangle triangle;
    for (int k = 0; k < 3; ++k) {
        // Corners that run counter-clockwise in the plane face -Y once y becomes z, so the upper
        // side takes them backwards.
        const Vector2f& point = corners[upper ? 2 - k : k];
        triangle.corners[k] = {point.x, 0, point.y};
        triangle.normals[k] = {0, upper ? 1.0f : -1.0f, 0};
        triangle.textureCoordinates[k] = {point.x, upper ? -point.y : point.y};
    }
    // Backwards, the first two sides trade places and the third stays: 0b101 becomes 0b110.
    triangle.edgeFlags =
        upper ? (edgeFlags & 1) << 1 | (edgeFlags & 2) >> 1 | (edgeFlags & 4) : edgeFlags;
    constexpr Vector4f tangents[] = {{1, 0, 0, 1}, {1, 0, 0, 1}, {1, 0, 0, 1}};
    AddTriangle(triangle, tangents);
}

Ref<BodyModel> BodyModelBuilder::Finish() {
    Model->Finish();
    return std::move(Model);
}

}  // namespace Model::Base
