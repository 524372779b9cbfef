/*
 * Places a stored model in space, for its bounds and its triangles. GetBoundingBox and
 * CollectTriangles both apply the scale through GetScaled together with the caller's transform, so
 * they agree on where the body is. Boxes already measured are kept in knownBoxes until the model
 * changes.
 */
#include "Model/Base/Bodies/Body.h"

#include <algorithm>

#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Bodies/TriangleCollector.h"
#include "Model/Base/Project/Project.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr size_t maxKnownBoxes = 10;

BoundingBox Measure(const BodyModel& model, const Matrix4f& transform) {
    // Transforms the points and not a finished box, so the result stays tight when the body is
    // turned.
    BoundingBox box;
    for (const Vector3f& position : model.Positions)
        box.IncludePoint(transform.TransformPoint(position));
    for (const BodyModel::Line& line : model.Lines) {
        box.IncludePoint(transform.TransformPoint(line.Start));
        box.IncludePoint(transform.TransformPoint(line.End));
    }
    return box;
}

}  // namespace

Body::Body(Project* project, NodeType type) : ProjectItem(project, type) {}

void Body::NotifyPropertyChanged(PropertyChange change) {
    // A new scale needs no clearing, since it is part of the transform that the boxes are known
    // by.
    if (change.id == Model.GetId())
        knownBoxes.clear();
    ProjectItem::NotifyPropertyChanged(change);
}

std::unique_ptr<Body> Body::CreateCopy(Project* project) const {
    auto copy = std::make_unique<Body>(project);
    copy->Model.Edit() = StoredBodyModel::CopyToProject(Model, project);
    copy->Scale.Edit() = Scale;
    return copy;
}

void Body::Build(const BodyModelKey& key, const std::function<void(BodyModelBuilder&)>& build) {
    Model.SetWithoutUndo(StoredBodyModel::FindOrBuild(key, GetProject(), build));
}

Matrix4f Body::GetScaled(Matrix4f transform) const {
    // The fourth row stays as it is. GetBoundingBox relies on an unscaled translation, because it
    // adds that of the given transform.
    for (int axis = 0; axis < 3; ++axis)
        transform.SetRow(axis, Scale * transform.GetRow(axis));
    return transform;
}

BoundingBox Body::GetBoundingBox(const Matrix4f& transform) const {
    if (!Model.Get())
        return {};
    Matrix4f unmoved = GetScaled(transform);
    // Without the translation, a body that only moves finds its box again: 0 to 2 along an axis,
    // moved by 5, gives 5 to 7.
    unmoved.SetTranslation({});
    auto known = std::ranges::find(knownBoxes, unmoved, &KnownBox::transform);
    if (known == knownBoxes.end()) {
        // Grows up to the limit; then the last box, the one unused for longest, is overwritten.
        knownBoxes.resize(std::min(knownBoxes.size() + 1, maxKnownBoxes));
        known = knownBoxes.end() - 1;
        *known = {unmoved, Measure(*Model.Get()->Model, unmoved)};
    }
    std::rotate(knownBoxes.begin(), known, known + 1);
    const BoundingBox& box = knownBoxes.front().box;
    // A model without points has no bounds to move.
    if (!box.valid)
        return {};
    return {box.minimum + transform.GetTranslation(), box.maximum + transform.GetTranslation(),
            true};
}

void Body::CollectTriangles(const Matrix4f& transform, TriangleCollector& collector) const {
    if (!Model.Get())
        return;
    const BodyModel& model = *Model.Get()->Model;
    const Matrix4f placement = GetScaled(transform);
    for (const BodyModel::Line& line : model.Lines)
        collector.CollectLine(placement.TransformPoint(line.Start),
                              placement.TransformPoint(line.End));
    for (uint32_t index = 0; index < model.GetTriangleCount(); ++index) {
        Core::Types::Triangle triangle = model.GetTriangle(index);
        for (Vector3f& corner : triangle.corners)
            corner.Transform(placement);
        // The normal from before does not fit the transformed corners.
        triangle.UpdateNormal();
        collector.CollectTriangle(triangle);
    }
}

}  // namespace Model::Base
