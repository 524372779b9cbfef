#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Bodies/StoredBodyModel.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class TriangleCollector;

// Gives an object its visible mesh. The object reads and writes it.
class Body : public ProjectItem {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    explicit Body(Project* project, NodeType type = NodeType::Body);

    void NotifyPropertyChanged(PropertyChange change) override;

    std::unique_ptr<Body> CreateCopy(Project* project) const;
    // Sets the mesh that follows from a key, without undo. It is built when the project has none.
    void Build(const BodyModelKey& key, const std::function<void(BodyModelBuilder&)>& build);

    // Of the mesh when it is scaled, then transformed. The box is remembered, so one thread at a
    // time may ask.
    Core::Types::BoundingBox GetBoundingBox(const Matrix4f& transform) const;
    void CollectTriangles(const Matrix4f& transform, TriangleCollector& collector) const;

    static constexpr uint32_t modelId = 0x400001, scaleId = 0x400002;
    DocumentProperty<Core::Types::Ref<StoredBodyModel>> Model{this, modelId};
    DocumentProperty<float> Scale{this, scaleId, 1.0f};

private:
    // Without translation, so that moving a body costs no pass over its mesh.
    struct KnownBox {
        Matrix4f transform;
        Core::Types::BoundingBox box;
    };

    Matrix4f GetScaled(Matrix4f transform) const;

    mutable std::vector<KnownBox> knownBoxes;  // the one used last comes first
};

}  // namespace Model::Base
