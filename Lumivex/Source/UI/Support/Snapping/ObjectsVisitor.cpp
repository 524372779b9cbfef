/*
 * Sorts the objects of a view into what is dragged and what can be snapped to. Visit drops what
 * the view does not show and chooses by kind which boxes, connectors and segments an object adds.
 * AddObjectBox and AddConnector then ask IsDragged which side of the store theirs belong to.
 * Connectors and segments keep their world position beside the one in the view plane, since the
 * final matrix is built in the world.
 */
#include "UI/Support/Snapping/ObjectsVisitor.h"

#include <algorithm>

#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/Snapper.h"
#include "Model/Base/Lighting/LightingFixture.h"
#include "Model/Base/Objects/As.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Base/Views/ObjectVisibleInView.h"
#include "Model/Base/Views/SimulatorView.h"
#include "UI/Gx/Scene/RenderView.h"

namespace UI::Support {

using namespace Model::Base;
using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Family = ConnectorId::Family;

namespace {

constexpr float clampHeight = 0.05f;  // metres from the top of a fixture to the middle of its tube

// Such a label moves along with the handle, which would chase it.
bool FollowsSelectedHandle(const Annotation& label) {
    const auto* measure = As<Measure>(label.Owner);
    return measure &&
           measure->Handles.Find([](const MeasureHandle& handle) { return handle.Selected.Get(); });
}

}  // namespace

// The view and the store are held by reference and must outlive the visitor. The store is not
// cleared here, so what it holds already stays.
ObjectsVisitor::ObjectsVisitor(const SimulatorView& view, const TextMetrics* textMetrics,
                               std::optional<VisitorFilter> draggedSet, CandidateStore& store)
    : view(view),
      query{.View = Gx::ClassifySimulatorView(view),
            .ViewMatrix = view.Camera->GetViewMatrix(),
            .Space = view.GetModelSpace(),
            .PointsOnly = true,
            .Style = view.PlotStyle.Get(),
            .TextMetrics = textMetrics},
      draggedSet(draggedSet),
      store(store) {}

void ObjectsVisitor::Visit(Object& object) {
    // Handles are passed over here because AddMeasure and AddSnapper fetch them from their owners.
    if (object.IsHandle() || !ObjectVisibleInView(object, view))
        return;
    switch (object.Kind) {
        case ObjectKind::Camera:
            // A fixed camera gives no lines; a dragged one still counts for the dragged rectangle.
            if (IsDragged(object))
                AddObjectBox(object);
            break;
        case ObjectKind::Annotation:
            if (IsDragged(object) || !FollowsSelectedHandle(static_cast<Annotation&>(object)))
                AddObjectBox(object);
            break;
        case ObjectKind::Smoke:
            if (object.Selected)
                AddObjectBox(object);
            break;
        case ObjectKind::Measure:
            AddMeasure(static_cast<Measure&>(object));
            break;
        case ObjectKind::Truss:
            AddTruss(static_cast<Truss&>(object));
            break;
        case ObjectKind::Snapper:
            AddSnapper(static_cast<Snapper&>(object));
            break;
        default:
            // Fixtures are told by their type, not by Kind. What is left brings only its box.
            if (const auto* lamp = As<LightingFixture>(object))
                AddFixture(*lamp);
            else
                AddObjectBox(object);
    }
}

bool ObjectsVisitor::IsDragged(const Object& object) const {
    // Without a dragged set everything counts as fixed.
    return draggedSet && object.Matches(*draggedSet);
}

Vector2f ObjectsVisitor::ToView(const Vector3f& point) const {
    const Vector3f inView = query.ViewMatrix.TransformPoint(point);
    // Depth is dropped, so things far apart along the line of sight can still line up.
    return {inView.x, inView.y};
}

void ObjectsVisitor::AddObjectBox(const Object& object) {
    BoundingBox box = object.GetExtent(query);
    if (!box.valid)
        return;
    // A group counts as the middle of its box: one from x 0 to 4 snaps at 2, and not at its edges.
    if (object.Kind == ObjectKind::Group)
        box.minimum = box.maximum = (box.minimum + box.maximum) / 2;
    if (IsDragged(object))
        store.draggedRect.Include(box);
    else
        store.AddBoxLines(box);
}

void ObjectsVisitor::AddFixture(const LightingFixture& fixture) {
    AddObjectBox(fixture);
    // A fixed fixture offers only its lines, as its clamp is no target for others.
    if (!IsDragged(fixture))
        return;
    const ConnectorId id{Family::Clamp};
    const Matrix4f& placement = fixture.GetSceneTransformation();
    const BoundingBox box = fixture.GetPartsExtent({});
    // With parts reaching up to 0.3, the clamp sits at 0.35.
    const float height = box.maximum.y + clampHeight;
    // The clamp of a mirror sits above the middle of its box and that of a moving head above its
    // own origin; both follow the placement. Only the moving head passes directions, so only it
    // can be turned by SnapConnectorToSegment, while the others are just moved.
    if (fixture.Type == LightingFixture::Types::Mirror) {
        const Vector3f middle = (box.minimum + box.maximum) / 2;
        AddConnector(fixture, id, placement.TransformPoint({middle.x, height, middle.z}));
    } else if (fixture.Type == LightingFixture::Types::MovingHead) {
        AddConnector(fixture, id, placement.TransformPoint({0, height, 0}), -placement.GetRow(1),
                     placement.GetRow(2));
    } else {
        // Its yoke hangs straight down, however the lamp is turned.
        AddConnector(fixture, id, placement.GetTranslation() + Vector3f{0, height, 0});
    }
}

void ObjectsVisitor::AddTruss(const Truss& truss) {
    AddObjectBox(truss);
    const auto& stored = truss.Body->Model.Get();
    // A truss whose body has no model yet still has its box, but neither tubes nor ends.
    if (!draggedSet || !stored)
        return;
    const Matrix4f& placement = truss.GetSceneTransformation();
    // The tubes of a dragged truss would move along with it, so they are no place to hang it from.
    if (!IsDragged(truss)) {
        const ConnectorId tube{Family::Clamp};
        for (const BodyModel::SnapEdge& edge : stored->Model->SnapEdges)
            AddSegment(tube, placement.TransformPoint(edge.Start),
                       placement.TransformPoint(edge.End));
    }
    // Ends are added in both cases; AddConnector puts them among the dragged ones or the targets.
    // They carry no secondary direction, so two trusses come to face each other without a twist
    // about their axis.
    for (const BodyModel::SnapLine& end : stored->Model->SnapLines)
        AddConnector(truss, {Family::TrussEnd}, placement.TransformPoint(end.Point),
                     placement.TransformVector(end.Direction));
}

void ObjectsVisitor::AddMeasure(const Measure& measure) {
    if (measure.Type == Measure::Types::Angle)
        AddObjectBox(measure);
    // Each handle is judged by itself: when one end is dragged, it widens the rectangle while the
    // other end gives lines.
    for (const MeasureHandle* handle : measure.Handles)
        AddObjectBox(*handle);
}

void ObjectsVisitor::AddSnapper(const Snapper& snapper) {
    if (snapper.Type == Snapper::Types::Line) {
        // A line counts by its two ends, as a box around a slanting one would give edges where
        // nothing is to be seen.
        AddObjectBox(*snapper.HandleA.Get());
        AddObjectBox(*snapper.HandleB.Get());
    } else {
        AddObjectBox(snapper);
    }
    if (draggedSet)
        AddSnapperShape(snapper);
}

void ObjectsVisitor::AddSnapperShape(const Snapper& snapper) {
    ConnectorId id{Family::Snapper};
    // Part of the id, so snappers with different texts do not meet.
    if (!snapper.Match.Get().IsEmpty())
        id.match = snapper.Match;
    const Matrix4f& placement = snapper.GetSceneTransformation();
    const SnapperHandle &a = *snapper.HandleA.Get(), &b = *snapper.HandleB.Get();
    switch (snapper.Type) {
        case Snapper::Types::Point:
            AddConnector(snapper, id, placement.GetTranslation());
            break;
        case Snapper::Types::Directional:
            AddConnector(snapper, id, placement.GetTranslation(), placement.GetRow(0),
                         placement.GetRow(1));
            break;
        case Snapper::Types::Line:
            // If the line or just one of its ends is dragged, it would shift under the very snap
            // it caused.
            if (!IsDragged(snapper) && !IsDragged(a) && !IsDragged(b))
                AddSegment(id, a.GetPosition(), b.GetPosition());
            break;
        case Snapper::Types::Circular:
            if (IsDragged(snapper))
                break;
            // Joins each point to the one before, so 9 points give 8 segments. Starting at 1 also
            // covers a count of 0 or 1, which gives none.
            for (uint32_t index = 1; index < snapper.GetArcPointCount(); ++index)
                AddSegment(id, placement.TransformPoint(snapper.GetArcPoint(index - 1)),
                           placement.TransformPoint(snapper.GetArcPoint(index)));
            break;
    }
}

void ObjectsVisitor::AddConnector(const Object& owner, const ConnectorId& id, const Vector3f& point,
                                  const Vector3f& direction, const Vector3f& secondary) {
    (IsDragged(owner) ? store.dragged : store.targets)
        .push_back({ToView(point), point, direction, secondary, id});
}

// Segments only serve as targets, so callers must leave out dragged owners before they come here.
void ObjectsVisitor::AddSegment(const ConnectorId& id, const Vector3f& start, const Vector3f& end) {
    store.segments.push_back({ToView(start), ToView(end), start, end, id});
}

}  // namespace UI::Support
