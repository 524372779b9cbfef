#pragma once

#include <map>
#include <memory>
#include <span>

#include "Core/Types/Ref.h"
#include "UI/Gx/Bodies/BodyMesh.h"

namespace Model::Base {
class BodyModel;
}

namespace UI::Gx {

class Renderer;
struct PreparedMesh;
struct PreparedSegments;

// The meshes of the models in use, each built once however many bodies show it.
class BodyMeshCache {
public:
    struct Key {
        const Model::Base::BodyModel* model = nullptr;
        bool needsTangents = false;  // for a normal map
        auto operator<=>(const Key&) const = default;
    };

    explicit BodyMeshCache(Renderer& renderer);
    ~BodyMeshCache();

    // Builds those that are missing, side by side on the workers.
    void Extend(std::span<const Key> keys);
    std::shared_ptr<const BodyMesh> AcquireMesh(const Key& key);  // null without a model
    void ReleaseUnusedMeshes();

private:
    struct Entry {
        Core::Types::Ref<const Model::Base::BodyModel> model;  // keeps its address from others
        std::shared_ptr<const BodyMesh> mesh;
    };
    struct Layouts {
        Core::Types::Ref<VertexLayout> whole, shadow;
    };

    std::shared_ptr<BodyMesh> CreateMesh(const PreparedMesh& prepared);
    BodyMesh::Segments CreateSegments(const PreparedSegments& prepared, const char* endsName,
                                      const char* quadsName);
    const Layouts& GetLayouts(MeshAttributes attributes);

    Renderer& renderer;
    std::map<Key, Entry> entries;
    std::map<MeshAttributes, Layouts> layouts;
    const Core::Types::Ref<VertexLayout> endLayout, quadLayout, skinnedQuadLayout;
};

}  // namespace UI::Gx
