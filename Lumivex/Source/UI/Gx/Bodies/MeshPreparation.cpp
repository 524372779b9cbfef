/*
 * Turns a body model, a plain list of triangle corners, into a PreparedMesh: merged vertices in up
 * to three streams, an index buffer, a second one by position alone, and geometry for edges and
 * lines. BuildMesh leads the data through: Corners leaves out unusable arrays and merges equal
 * corners, TangentGenerator adds tangents when they are wanted and absent, Optimize reorders, and
 * WriteVertexStreams writes the bytes. Tangents come before optimizing because they can add
 * vertices. Edges refer to the original corners, so these are kept beyond the merge.
 */
#include "UI/Gx/Bodies/MeshPreparation.h"

#include <meshoptimizer.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <span>

#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector4f.h"
#include "Model/Base/Bodies/BodyModel.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Core::Types::Composite::Vector4f;
using Model::Base::BodyModel;

namespace {

// Working form of a vertex while the mesh is built. The position has to stay first: Optimize
// compares the leading bytes of each vertex to find equal positions. A handedness of 0 means that
// no tangent has been given yet.
struct PackedVertex {
    Vector3f position, normal, tangent;
    float handedness = 0;  // the bitangent is normal × tangent times this
    PackedJoints joints;
    Vector2f texCoord;
};

// The arrays of a model that have an entry for each corner. The others are null.
class Corners {
public:
    // Corners past the last whole triangle are dropped: 8 positions give a count of 6. Skin
    // weights count only for a model with a rig.
    explicit Corners(const BodyModel& model)
        : count(model.Positions.GetCount() / 3 * 3),
          positions(model.Positions.begin()),
          normals(Choose(model, model.Normals)),
          tangents(Choose(model, model.Tangents)),
          skins(model.Rig ? Choose(model, model.SkinWeights) : nullptr),
          texCoords(Choose(model, model.TexCoords)) {
        if (!normals || !std::all_of(normals, normals + count, std::mem_fn(&Vector3f::IsFinite)))
            RepairNormals();
    }

    // One vertex for all corners that are equal in every array, and the vertex of each corner.
    std::vector<PackedVertex> Merge(std::vector<uint32_t>& indices) const {
        std::vector<meshopt_Stream> streams;
        const auto add = [&streams](const auto* array) {
            if (array)
                streams.push_back({array, sizeof *array, sizeof *array});
        };
        add(positions);
        add(normals);
        add(tangents);
        add(skins);
        add(texCoords);
        indices.resize(count);
        // With no input indices, each corner is its own vertex, and the remap table that this
        // fills is already the index buffer. It returns the number of distinct vertices: two
        // triangles that share two equal corners give 4 for 6 corners.
        std::vector<uint32_t> sources(meshopt_generateVertexRemapMulti(
            indices.data(), nullptr, count, count, streams.data(), streams.size()));
        for (uint32_t corner = 0; corner < count; ++corner)
            sources[indices[corner]] = corner;
        std::vector<PackedVertex> vertices(sources.size());
        std::ranges::transform(sources, vertices.begin(),
                               [this](uint32_t corner) { return Pack(corner); });
        return vertices;
    }

    PackedJoints PackJoints(uint32_t corner) const {
        if (!skins)
            return {};
        PackedJoints joints{std::to_array(skins[corner].Joints),
                            std::to_array(skins[corner].Weights)};
        for (float& weight : joints.weights) {
            if (!std::isfinite(weight))
                weight = 0;
        }
        return joints;
    }

    const uint32_t count;  // of whole triangles
    const Vector3f* const positions;
    const Vector3f* normals;  // never null
    const Vector4f* const tangents;
    const BodyModel::VertexSkin* const skins;
    const Vector2f* const texCoords;

private:
    template <typename T>
    static const T* Choose(const BodyModel& model, const BodyModel::Array<T>& array) {
        // An array of another length cannot be matched to the corners, and counts as absent.
        return array.GetCount() == model.Positions.GetCount() ? array.begin() : nullptr;
    }

    // Those that are absent or not finite become the normal of the face.
    void RepairNormals() {
        repairedNormals.resize(count);
        for (uint32_t i = 0; i < count; ++i) {
            // The first corner of the triangle: for corner 7 it is 7 / 3 * 3 = 6.
            const Vector3f* const face = &positions[i / 3 * 3];
            repairedNormals[i] = normals && normals[i].IsFinite()
                                     ? normals[i]
                                     : (face[1] - face[0]).Cross(face[2] - face[0]).Normalized();
        }
        normals = repairedNormals.data();
    }

    // Files are checked for their positions only, and a number that is not finite would spread over
    // the picture.
    PackedVertex Pack(uint32_t corner) const {
        PackedVertex vertex{
            .position = positions[corner], .normal = normals[corner], .joints = PackJoints(corner)};
        if (tangents) {
            const auto& [x, y, z, handedness] = tangents[corner];
            // A sum is infinite or not a number as soon as one part is, so one test covers all
            // four. The vertex then keeps its initial tangent and a handedness of 0.
            if (std::isfinite(x + y + z + handedness)) {
                vertex.tangent = {x, y, z};
                vertex.handedness = handedness;
            }
        }
        if (texCoords && std::isfinite(texCoords[corner].x + texCoords[corner].y))
            vertex.texCoord = texCoords[corner];
        return vertex;
    }

    std::vector<Vector3f> repairedNormals;
};

// Follows Mikkelsen 2008, as the programs do that bake normal maps.
class TangentGenerator {
public:
    explicit TangentGenerator(std::vector<PackedVertex>& vertices)
        : vertices(vertices), twins(vertices.size()) {}

    void Add(std::span<uint32_t, 3> face) {
        const PackedVertex &a = vertices[face[0]], &b = vertices[face[1]], &c = vertices[face[2]];
        // Copied, and the sides and steps computed, before the loop: ChooseTwin may grow the
        // vector, after which the references a, b and c are no longer valid.
        const Vector3f positions[] = {a.position, b.position, c.position};
        const Vector3f side1 = b.position - a.position, side2 = c.position - a.position;
        const Vector2f step1 = b.texCoord - a.texCoord, step2 = c.texCoord - a.texCoord;
        const float area = step1.Cross(step2);
        const float sign = area < 0 ? -1.0f : 1.0f;
        // The directions on the surface in which u and v grow, not divided by the area since only
        // the direction counts; the sign keeps it right for mirrored faces. With texture
        // coordinates (0, 0), (1, 0) and (0, 1) they are side1 and side2.
        const Vector3f alongU = (side1 * step2.y - side2 * step1.y) * sign;
        const Vector3f alongV = (side2 * step1.x - side1 * step2.x) * sign;
        for (size_t k = 0; k < 3; ++k) {
            const Vector3f normal = vertices[face[k]].normal.Normalized();
            face[k] = ChooseTwin(face[k], normal.Cross(alongU).Dot(alongV) < 0 ? -1.0f : 1.0f);
            const auto flatten = [&](const Vector3f& v) { return v - normal * normal.Dot(v); };
            // Weighting by the corner's angle keeps the sum from depending on how a flat surface
            // is cut into triangles.
            const float angle =
                Vector3f::AngleBetween(flatten(positions[(k + 1) % 3] - positions[k]),
                                       flatten(positions[(k + 2) % 3] - positions[k]));
            const Vector3f tangent = flatten(alongU).Normalized() * angle;
            // A face without area in the texture has no usable direction for u, and adds nothing.
            if (area != 0 && tangent.IsFinite())
                vertices[face[k]].tangent += tangent;
        }
    }

    void Finish() {
        for (PackedVertex& vertex : vertices)
            vertex.tangent.Normalize();
    }

private:
    // A vertex where the texture is mirrored becomes two.
    uint32_t ChooseTwin(uint32_t index, float handedness) {
        // Vertex 5 of 100 with handedness 1, wanted with -1, gets twin 100, which later mirrored
        // faces use again. A fresh vertex has 0, which is opposite to neither sign, and takes that
        // of its first face.
        if (vertices[index].handedness == -handedness) {
            uint32_t& twin = twins[index];
            if (twin == 0) {
                twin = uint32_t(vertices.size());
                vertices.push_back(vertices[index]);
                // The sum so far belongs to the other side of the mirror line.
                vertices[twin].tangent = {};
            }
            index = twin;
        }
        vertices[index].handedness = handedness;
        return index;
    }

    std::vector<PackedVertex>& vertices;
    std::vector<uint32_t> twins;  // 0 for none
};

void GenerateTangents(std::vector<PackedVertex>& vertices, std::span<uint32_t> indices) {
    TangentGenerator generator(vertices);
    for (size_t i = 0; i < indices.size(); i += 3)
        generator.Add(indices.subspan(i).first<3>());
    generator.Finish();
}

// Orders vertices and triangles for the device's caches.
void Optimize(std::vector<PackedVertex>& vertices, PreparedMesh& mesh) {
    constexpr size_t stride = sizeof(PackedVertex);
    const size_t count = vertices.size(), indexCount = mesh.indices.size();
    uint32_t* const indices = mesh.indices.data();
    // The order matters: overdraw sorting starts from triangles already ordered for the vertex
    // cache, and the fetch step, which moves the vertices themselves, follows the final order of
    // the triangles.
    meshopt_optimizeVertexCache(indices, indices, indexCount, count);
    meshopt_optimizeVertexCacheFifo(indices, indices, indexCount, count, 16);
    meshopt_optimizeOverdraw(indices, indices, indexCount, &vertices[0].position.x, count, stride,
                             3);
    meshopt_optimizeVertexFetch(vertices.data(), indices, indexCount, vertices.data(), count,
                                stride);

    mesh.shadowIndices.resize(indexCount);
    uint32_t* const shadowIndices = mesh.shadowIndices.data();
    // Corners of equal position share an index here, whatever their normals or texture
    // coordinates. The indices point into the same vertices as the main ones, so this has to
    // follow the step that moves them.
    meshopt_generateShadowIndexBuffer(shadowIndices, indices, indexCount, vertices.data(), count,
                                      sizeof(Vector3f), stride);
    meshopt_optimizeVertexCache(shadowIndices, shadowIndices, indexCount, count);
}

// The type of each value must fill just the bytes that GetVertexLayoutDescriptor counts for its
// semantic. That layout has no colours, so nothing is written for them.
void WriteElement(const PackedVertex& vertex, Semantic semantic, uint8_t* destination) {
    const auto write = [destination](const auto& value) {
        std::memcpy(destination, &value, sizeof value);
    };
    switch (semantic) {
        case Semantic::Position:
            return write(vertex.position);
        case Semantic::Normal:
            return write(vertex.normal);
        case Semantic::Tangent:
            return write(vertex.tangent);
        case Semantic::Bitangent:
            return write(vertex.normal.Cross(vertex.tangent) * vertex.handedness);
        case Semantic::TexCoord:
            return write(vertex.texCoord);
        case Semantic::BlendIndices:
            return write(vertex.joints.indices);
        case Semantic::BlendWeight:
            return write(vertex.joints.weights);
        case Semantic::Color:
            return;
    }
}

// The streams lie one after another in one buffer. For 100 vertices without joints, with 12 bytes
// each in streams 0 and 1, they start at 0, 1200 and 2400.
void WriteVertexStreams(const std::vector<PackedVertex>& vertices, PreparedMesh& mesh) {
    const VertexElementDescriptor layout = GetVertexLayoutDescriptor(mesh.attributes);
    mesh.vertexCount = uint32_t(vertices.size());
    for (size_t index = 0; index < mesh.streamOffsets.size(); ++index) {
        const VertexElementDescriptor::Stream& stream = layout.streams[index];
        const size_t start = mesh.vertices.size();
        mesh.streamOffsets[index] = uint32_t(start);
        mesh.vertices.resize(start + vertices.size() * stream.stride);
        uint8_t* destination = mesh.vertices.data() + start;
        for (const PackedVertex& vertex : vertices) {
            for (const VertexElementDescriptor::Element& element : stream.elements)
                WriteElement(vertex, element.semantic, destination + element.offset);
            destination += stream.stride;
        }
    }
}

// Six corners, each with what belongs to its own end and then to the other.
template <typename T>
void AppendLineQuad(std::vector<T>& corners, const T& a, const T& b) {
    // The corners' own ends are a, b, b and b, a, a, which makes two triangles without width. As
    // each also has the other end, the direction of the line is known at every corner.
    corners.insert(corners.end(), {a, b, b, a, b, a, b, a, a, b, a, b});
}

void AppendSegment(PreparedSegments& segments, const Vector3f& a, const Vector3f& b) {
    segments.ends.insert(segments.ends.end(), {a, b});
    AppendLineQuad(segments.quads, a, b);
}

void CollectEdges(const BodyModel& model, const Corners& corners, PreparedMesh& mesh) {
    for (uint32_t i = 0; i + 1 < model.EdgeIndices.GetCount(); i += 2) {
        const uint32_t from = model.EdgeIndices[i], to = model.EdgeIndices[i + 1];
        // Edges name corners, not merged vertices. Those with a dropped or nonexistent corner are
        // skipped, and an odd last index never enters the loop.
        if (from >= corners.count || to >= corners.count)
            continue;
        AppendSegment(mesh.edges, corners.positions[from], corners.positions[to]);
        // In the same corner order as the quads, so that equal positions in both arrays belong
        // together.
        if (corners.skins)
            AppendLineQuad(mesh.edges.quadJoints, corners.PackJoints(from), corners.PackJoints(to));
    }
}

}  // namespace

VertexElementDescriptor GetVertexLayoutDescriptor(MeshAttributes attributes) {
    using Component = VertexElementDescriptor::Component;
    VertexElementDescriptor layout;
    const auto add = [&layout](size_t index, Semantic semantic, uint32_t count,
                               Component type = Component::Float) {
        VertexElementDescriptor::Stream& stream = layout.streams[index];
        // Each element starts where its stream ended so far, so the order of the calls below sets
        // the offsets. With joints, stream 0 has the indices at 12, the weights at 20 and a final
        // stride of 36.
        stream.elements.push_back({type, count, semantic, 0, stream.stride});
        stream.stride += count * (type == Component::Float ? 4 : 2);
    };
    add(0, Semantic::Position, 3);
    if (attributes.joints) {
        add(0, Semantic::BlendIndices, 4, Component::UInt16);
        add(0, Semantic::BlendWeight, 4);
    }
    add(1, Semantic::Normal, 3);
    if (attributes.tangents) {
        add(2, Semantic::Tangent, 3);
        add(2, Semantic::Bitangent, 3);
    }
    if (attributes.texCoords)
        add(2, Semantic::TexCoord, 2);
    return layout;
}

PreparedMesh BuildMesh(const BodyModel& model, bool needsTangents) {
    PreparedMesh mesh;
    mesh.bounds = {model.BoundingSphereCenter, model.BoundingSphereRadius};
    // Fewer than three positions make no triangle, and the mesh then has lines at most.
    if (model.Positions.GetCount() >= 3) {
        const Corners corners(model);
        // Set before the streams are written, since their layout is taken from it. Tangents that
        // are asked for have their place even if the model lacks texture coordinates.
        mesh.attributes = {.tangents = corners.tangents || needsTangents,
                           .texCoords = bool(corners.texCoords),
                           .joints = bool(corners.skins)};
        std::vector<PackedVertex> vertices = corners.Merge(mesh.indices);
        // Tangents that the model brings along are kept, and not computed again.
        if (needsTangents && !corners.tangents)
            GenerateTangents(vertices, mesh.indices);
        Optimize(vertices, mesh);
        WriteVertexStreams(vertices, mesh);
        CollectEdges(model, corners, mesh);
    }
    for (const auto& line : model.Lines)
        AppendSegment(mesh.lines, line.Start, line.End);
    return mesh;
}

}  // namespace UI::Gx
