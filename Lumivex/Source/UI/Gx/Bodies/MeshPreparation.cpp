#include "UI/Gx/Bodies/MeshPreparation.h"

#include <meshoptimizer.h>

#include <cstring>

#include "Model/Base/Bodies/BodyModel.h"

namespace UI::Gx {

using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::BodyModel;

namespace {

// For each item the number of the first that has the same bytes, counting only such firsts.
template <typename T>
std::vector<uint32_t> NumberDistinct(const std::vector<T>& items, size_t& distinctCount) {
    std::vector<uint32_t> numbers(items.size());
    distinctCount = meshopt_generateVertexRemap(numbers.data(), nullptr, items.size(), items.data(),
                                                items.size(), sizeof(T));
    return numbers;
}

Vector3f Flatten(const Vector3f& v, const Vector3f& normal) {
    return (v - normal * normal.Dot(v)).Normalized();
}

// Sets the handedness of a triangle's corners, and their tangents weighted by their angles.
void ComputeFaceTangents(std::span<PackedVertex, 3> face) {
    const Vector3f side1 = face[1].position - face[0].position;
    const Vector3f side2 = face[2].position - face[0].position;
    const Vector2f step1 = face[1].texCoord - face[0].texCoord;
    const Vector2f step2 = face[2].texCoord - face[0].texCoord;
    const float area = step1.x * step2.y - step1.y * step2.x;
    const float sign = area < 0 ? -1.0f : 1.0f;
    const Vector3f alongU = (side1 * step2.y - side2 * step1.y) * sign;
    const Vector3f alongV = (side2 * step1.x - side1 * step2.x) * sign;
    for (size_t i = 0; i < 3; ++i) {
        PackedVertex& corner = face[i];
        const Vector3f normal = corner.normal.Normalized();
        const float angle =
            Vector3f::AngleBetween(Flatten(face[(i + 1) % 3].position - corner.position, normal),
                                   Flatten(face[(i + 2) % 3].position - corner.position, normal));
        const Vector3f tangent = Flatten(alongU, normal) * angle;
        corner.tangent = area != 0 && tangent.IsFinite() ? tangent : Vector3f{};
        corner.handedness = normal.Cross(alongU).Dot(alongV) < 0 ? -1.0f : 1.0f;
    }
}

// Files are checked for their positions only, and one such number would spread over the picture.
void DropNonFiniteValues(PackedVertex& corner) {
    if (!std::isfinite(corner.texCoord.x + corner.texCoord.y))
        corner.texCoord = {};
    if (!corner.tangent.IsFinite() || !std::isfinite(corner.handedness)) {
        corner.tangent = {};
        corner.handedness = 0;
    }
    for (float& weight : corner.joints.weights) {
        if (!std::isfinite(weight))
            weight = 0;
    }
}

std::vector<PackedVertex> PackMeshVertices(const BodyModel& model, bool needsTangents,
                                           MeshAttributes& attributes) {
    const uint32_t count = model.Positions.GetCount();
    const bool hasNormals = model.Normals.GetCount() == count;
    const bool hasTangents = model.Tangents.GetCount() == count;
    attributes = {.tangents = hasTangents || needsTangents,
                  .texCoords = model.TexCoords.GetCount() == count,
                  .joints = model.SkinWeights.GetCount() == count && model.Rig};

    std::vector<PackedVertex> corners(count / 3 * 3);
    for (uint32_t i = 0; i < corners.size(); ++i) {
        PackedVertex& corner = corners[i];
        const Vector3f* face = &model.Positions[i / 3 * 3];
        corner.position = model.Positions[i];
        corner.normal = hasNormals && model.Normals[i].IsFinite()
                            ? model.Normals[i]
                            : (face[1] - face[0]).Cross(face[2] - face[0]).Normalized();
        if (hasTangents) {
            const auto& [x, y, z, handedness] = model.Tangents[i];
            corner.tangent = {x, y, z};
            corner.handedness = handedness;
        }
        if (attributes.joints)
            corner.joints = {std::to_array(model.SkinWeights[i].Joints),
                             std::to_array(model.SkinWeights[i].Weights)};
        if (attributes.texCoords)
            corner.texCoord = model.TexCoords[i];
        DropNonFiniteValues(corner);
    }
    if (needsTangents && !hasTangents)
        GenerateTangents(corners);
    return corners;
}

// Gives the distinct vertices, and orders them and the triangles for the device's caches.
std::vector<PackedVertex> Optimize(const std::vector<PackedVertex>& corners, PreparedMesh& mesh) {
    constexpr size_t stride = sizeof(PackedVertex);
    size_t count = 0;
    mesh.indices = NumberDistinct(corners, count);
    uint32_t* const indices = mesh.indices.data();
    const size_t indexCount = mesh.indices.size();
    std::vector<PackedVertex> vertices(count);
    meshopt_remapVertexBuffer(vertices.data(), corners.data(), corners.size(), stride, indices);

    meshopt_optimizeVertexCache(indices, indices, indexCount, count);
    meshopt_optimizeVertexCacheFifo(indices, indices, indexCount, count, 16);
    meshopt_optimizeOverdraw(indices, indices, indexCount, &vertices[0].position.x, count, stride,
                             3);
    meshopt_optimizeVertexFetch(vertices.data(), indices, indexCount, vertices.data(), count,
                                stride);

    mesh.shadowIndices.resize(indexCount);
    uint32_t* const shadowIndices = mesh.shadowIndices.data();
    meshopt_generateShadowIndexBuffer(shadowIndices, indices, indexCount, vertices.data(), count,
                                      sizeof(Vector3f), stride);
    meshopt_optimizeVertexCache(shadowIndices, shadowIndices, indexCount, count);
    return vertices;
}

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
    corners.insert(corners.end(), {a, b, b, a, b, a, b, a, a, b, a, b});
}

void AppendSegment(PreparedSegments& segments, const Vector3f& a, const Vector3f& b) {
    segments.ends.insert(segments.ends.end(), {a, b});
    AppendLineQuad(segments.quads, a, b);
}

void CollectEdges(const BodyModel& model, const std::vector<PackedVertex>& corners,
                  PreparedMesh& mesh) {
    for (uint32_t i = 0; i + 1 < model.EdgeIndices.GetCount(); i += 2) {
        const uint32_t from = model.EdgeIndices[i], to = model.EdgeIndices[i + 1];
        if (from >= corners.size() || to >= corners.size())
            continue;
        AppendSegment(mesh.edges, corners[from].position, corners[to].position);
        if (mesh.attributes.joints)
            AppendLineQuad(mesh.edges.quadJoints, corners[from].joints, corners[to].joints);
    }
}

}  // namespace

VertexElementDescriptor GetVertexLayoutDescriptor(MeshAttributes attributes) {
    using Component = VertexElementDescriptor::Component;
    VertexElementDescriptor layout;
    const auto add = [&layout](size_t index, Semantic semantic, uint32_t count,
                               Component type = Component::Float) {
        VertexElementDescriptor::Stream& stream = layout.streams[index];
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

// Corners share a tangent when all else is equal, so a seam stays where the texture is mirrored.
void GenerateTangents(std::span<PackedVertex> corners) {
    struct Identity {
        Vector3f position, normal;
        Vector2f texCoord;
        float handedness;
    };
    for (size_t i = 0; i + 3 <= corners.size(); i += 3)
        ComputeFaceTangents(corners.subspan(i).first<3>());
    std::vector<Identity> identities;
    identities.reserve(corners.size());
    for (const PackedVertex& corner : corners)
        identities.push_back({corner.position, corner.normal, corner.texCoord, corner.handedness});

    size_t count = 0;
    const std::vector<uint32_t> groups = NumberDistinct(identities, count);
    std::vector<Vector3f> sums(count);
    for (size_t i = 0; i < corners.size(); ++i)
        sums[groups[i]] += corners[i].tangent;
    for (size_t i = 0; i < corners.size(); ++i)
        corners[i].tangent = sums[groups[i]].Normalized();
}

PreparedMesh BuildMesh(const BodyModel& model, bool needsTangents) {
    PreparedMesh mesh;
    mesh.bounds = {model.BoundingSphereCenter, model.BoundingSphereRadius};
    if (model.Positions.GetCount() >= 3) {
        const auto corners = PackMeshVertices(model, needsTangents, mesh.attributes);
        WriteVertexStreams(Optimize(corners, mesh), mesh);
        CollectEdges(model, corners, mesh);
    }
    for (const auto& line : model.Lines)
        AppendSegment(mesh.lines, line.Start, line.End);
    return mesh;
}

}  // namespace UI::Gx
