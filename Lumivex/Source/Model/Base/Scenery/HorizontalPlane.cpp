#include "Model/Base/Scenery/HorizontalPlane.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

HorizontalPlane::HorizontalPlane(Project* project, ObjectKind kind, NodeType type,
                                 uint32_t lastShown)
    : Object(project, kind, false, type),
      Width(this, static_cast<uint32_t>(type) + 1, 12.0f),
      Depth(this, static_cast<uint32_t>(type) + 2, 8.0f),
      firstShown(Width.GetId()),
      lastShown(static_cast<uint32_t>(type) + lastShown) {}

void HorizontalPlane::NotifyPropertyChanged(PropertyChange change) {
    Object::NotifyPropertyChanged(change);
    if (IsAttached() && change.id >= firstShown && change.id <= lastShown)
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

Core::Types::BoundingBox HorizontalPlane::GetExtent(const ExtentQuery& query) const {
    const Core::Types::Composite::Matrix4f toView = GetSceneTransformation() * query.ViewMatrix;
    Core::Types::BoundingBox extent;
    for (const float x : {-Width / 2, Width / 2}) {
        for (const float z : {-Depth / 2, Depth / 2})
            extent.IncludePoint(toView.TransformPoint({x, 0.0f, z}));
    }
    return extent;
}

}  // namespace Model::Base
