/*
 * Turns models into meshes on the graphics device and shares them among all who ask for the same
 * key. Extend finds the keys without an entry, prepares their data in parallel, then creates the
 * device buffers one after another on the calling thread. Entries stay until ReleaseUnusedMeshes
 * finds that nobody outside the cache holds the mesh.
 */
#include "UI/Gx/Bodies/BodyMeshCache.h"

#include <limits>

#include "Core/Concurrency/WorkerThread.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "UI/Gx/Bodies/MeshPreparation.h"
#include "UI/Gx/Device/Renderer.h"

namespace UI::Gx {

using Component = VertexElementDescriptor::Component;

namespace {

// Starts at 1, so the default serial 0 never names the first mesh made here. It is a plain
// counter, which works because CreateMesh runs outside the parallel loop.
uint32_t nextSerial = 1;

// Taken from the full layout, so shadows can read the first stream of the same vertex buffer.
VertexElementDescriptor DescribeShadowVertices(MeshAttributes attributes) {
    return {{GetVertexLayoutDescriptor(attributes).streams[0]}};
}

// Each corner carries both ends of its segment: two positions of 12 bytes make a stride of 24.
// With joints, each end adds four 16-bit indices and four float weights, 8 + 16 = 24 bytes, hence
// the stride of 48. These offsets must match the data in the prepared quads.
VertexElementDescriptor DescribeLineQuads(bool hasJoints) {
    VertexElementDescriptor layout;
    layout.streams[0] = {{{Component::Float, 3, Semantic::Position, 0, 0},
                          {Component::Float, 3, Semantic::Position, 1, 12}},
                         24};
    if (hasJoints)
        layout.streams[1] = {{{Component::UInt16, 4, Semantic::BlendIndices, 0, 0},
                              {Component::Float, 4, Semantic::BlendWeight, 0, 8},
                              {Component::UInt16, 4, Semantic::BlendIndices, 1, 24},
                              {Component::Float, 4, Semantic::BlendWeight, 1, 32}},
                             48};
    return layout;
}

template <typename T>
BufferHandle CreateBuffer(Renderer& renderer, const std::vector<T>& items, const char* name) {
    // Null for an empty list, and for one whose size in bytes doesn't fit in 32 bits, which the
    // cast below would cut short. The draws skip what has no buffer.
    const size_t size = items.size() * sizeof(T);
    if (!size || size > std::numeric_limits<uint32_t>::max())
        return nullptr;
    return renderer.CreateBuffer(uint32_t(size), items.data(), name);
}

}  // namespace

BodyMeshCache::BodyMeshCache(Renderer& renderer)
    : renderer(renderer),
      endLayout(new VertexLayout(DescribeShadowVertices({}))),
      quadLayout(new VertexLayout(DescribeLineQuads(false))),
      skinnedQuadLayout(new VertexLayout(DescribeLineQuads(true))) {}

BodyMeshCache::~BodyMeshCache() = default;

void BodyMeshCache::Extend(std::span<const Key> keys) {
    std::vector<Key> missing;
    for (const Key& key : keys) {
        // The entry is made at once, still without a mesh, so a key that occurs twice in the list
        // is built once. It also holds a reference to the model, which keeps it alive while it is
        // prepared.
        if (key.model && entries.try_emplace(key, Entry{key.model, nullptr}).second)
            missing.push_back(key);
    }
    if (missing.empty())
        return;
    std::vector<PreparedMesh> prepared(missing.size());
    // Each worker writes only its own element, so the vector needs no lock. The map isn't touched
    // here.
    Core::Concurrency::ParallelFor(uint32_t(missing.size()), [&](uint32_t i) {
        prepared[i] = BuildMesh(*missing[i].model, missing[i].needsTangents);
    });
    // The exchange moves the prepared data into a temporary, which frees it as soon as its buffers
    // exist, rather than keeping all of it until the end.
    for (size_t i = 0; i < missing.size(); ++i)
        entries[missing[i]].mesh = CreateMesh(std::exchange(prepared[i], {}));
}

std::shared_ptr<const BodyMesh> BodyMeshCache::AcquireMesh(const Key& key) {
    if (!key.model)
        return nullptr;
    Extend({&key, 1});
    return entries[key].mesh;
}

// A count of one is the cache's own pointer. Erasing the entry also lets go of the model.
void BodyMeshCache::ReleaseUnusedMeshes() {
    std::erase_if(entries, [](const auto& entry) { return entry.second.mesh.use_count() == 1; });
}

// The index count comes from the prepared data even if the buffer could not be created, which is
// how BodyMesh::Draw knows that indices are lacking.
std::shared_ptr<BodyMesh> BodyMeshCache::CreateMesh(const PreparedMesh& prepared) {
    const auto& [whole, shadow] = GetLayouts(prepared.attributes);
    return std::make_shared<BodyMesh>(BodyMesh{
        .serial = nextSerial++,
        .attributes = prepared.attributes,
        .bounds = prepared.bounds,
        .vertices = CreateBuffer(renderer, prepared.vertices, "Body Vertices"),
        .indices = CreateBuffer(renderer, prepared.indices, "Body Indices"),
        .shadowIndices = CreateBuffer(renderer, prepared.shadowIndices, "Body Shadow Indices"),
        .streamOffsets = prepared.streamOffsets,
        .layout = whole,
        .shadowLayout = shadow,
        .vertexCount = prepared.vertexCount,
        .indexCount = uint32_t(prepared.indices.size()),
        .edges = CreateSegments(prepared.edges, "Body edge vertices",
                                "Body polygon line width vertices"),
        .lines = CreateSegments(prepared.lines, "Body Lines Vertices",
                                "Body Line Width Line Vertices")});
}

BodyMesh::Segments BodyMeshCache::CreateSegments(const PreparedSegments& prepared,
                                                 const char* endsName, const char* quadsName) {
    // Two ends make a segment: 10 ends count as 5, for which DrawQuads expects 30 corners.
    return {.count = uint32_t(prepared.ends.size() / 2),
            .ends = CreateBuffer(renderer, prepared.ends, endsName),
            .quads = CreateBuffer(renderer, prepared.quads, quadsName),
            .quadJoints = CreateBuffer(renderer, prepared.quadJoints,
                                       "Body polygon line width joints vertices"),
            .endLayout = endLayout,
            .quadLayout = prepared.quadJoints.empty() ? quadLayout : skinnedQuadLayout};
}

// Meshes with equal attributes share their layouts. References into the map stay valid when others
// are added.
const BodyMeshCache::Layouts& BodyMeshCache::GetLayouts(MeshAttributes attributes) {
    Layouts& entry = layouts[attributes];
    if (!entry.whole)
        entry = {new VertexLayout(GetVertexLayoutDescriptor(attributes)),
                 new VertexLayout(DescribeShadowVertices(attributes))};
    return entry;
}

}  // namespace UI::Gx
