/*
 * Keeps a flat rectangular mesh in step with Width and Depth. It is built on construction, after a
 * record has set the sizes, and when a change of either is notified. Derived planes call VisitSize
 * from their own record.
 */
#include "Model/Base/Scenery/HorizontalPlane.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

HorizontalPlane::HorizontalPlane(Project* project, ObjectKind kind, NodeType type,
                                 uint32_t bodyIndex, uint32_t meshSeed)
    : Object(project, kind, false, type),
      Width(this, static_cast<uint32_t>(type) + 1, 12.0f),
      Depth(this, static_cast<uint32_t>(type) + 2, 8.0f),
      Body(this, static_cast<uint32_t>(type) + bodyIndex),
      meshSeed(meshSeed) {
    // BuildBodyModel goes through Body, so this has to come first.
    Body.Set(std::make_unique<Base::Body>(project), false);
    BuildBodyModel();
}

void HorizontalPlane::BuildBodyModel() {
    Body->Build(BodyModelKey(meshSeed).Add(Width, Depth), [&](BodyModelBuilder& builder) {
        constexpr uint8_t allSides = 0b1111;
        // Half sizes put the origin in the middle: 12 by 8 gives corners at x ±6 and z ±4.
        const float x = Width / 2, z = Depth / 2;
        builder.AddFlatQuad({{{-x, 0, -z}, {x, 0, -z}, {x, 0, z}, {-x, 0, z}}}, allSides);
    });
}

void HorizontalPlane::VisitSize(RecordVisitor& fields) {
    fields.Visit(Width);
    fields.Visit(Depth);
    // Visited values raise no notification, so the mesh is rebuilt by hand.
    if (fields.SetsValues())
        BuildBodyModel();
}

void HorizontalPlane::NotifyPropertyChanged(PropertyChange change) {
    const bool isResized = change.IsOneOf(Width, Depth);
    // Done before the base passes the change on, so that the new mesh is there by then.
    if (isResized)
        BuildBodyModel();
    Object::NotifyPropertyChanged(change);
    if (IsAttached() && isResized)
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

Core::Types::BoundingBox HorizontalPlane::GetExtent(const ExtentQuery& query) const {
    return Body->GetBoundingBox(GetSceneTransformation() * query.ViewMatrix);
}

}  // namespace Model::Base
