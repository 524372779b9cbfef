/*
 * Gives the box that a handle takes up in the view, either its bare point or the mark that the
 * measure draws there. The mark depends on the type of the measure and on the neighbouring
 * handles, so the handle looks itself up in the owner's list. Each mark is first reduced to
 * centres half a mark from the point, and the box around them is then widened by another half.
 */
#include "Model/Base/Drafting/MeasureHandle.h"

#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Objects/ProjectVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Vector3f;
using Types = Measure::Types;

MeasureHandle::MeasureHandle(Base::Measure& measure)
    : Handle(measure, ObjectKind::MeasureHandle, NodeType::MeasureHandle), Measure(measure) {}

void MeasureHandle::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitMeasureHandle(*this))
        Object::Accept(visitor);
}

BoundingBox MeasureHandle::GetExtent(const ExtentQuery& query) const {
    const Types type = Measure.Type;
    const Vector3f position = GetPosition();
    const float half = GetMarkSize(query.Style) / 2;
    BoundingBox box;
    const auto include = [&](const Vector3f& direction) {
        box.IncludePoint(query.ViewMatrix.TransformPoint(position + direction * half));
    };
    const bool hasMark = type == Types::Distance || type == Types::Angle || type == Types::Ruler;
    if (!hasMark && type != Types::Line && type != Types::Cable)
        return {};
    // PointsOnly leaves the index at none, which the next test treats as out of range, so just the
    // point is included.
    const uint32_t index = query.PointsOnly ? Measure.Handles.none : Measure.Handles.IndexOf(this);
    const uint32_t count = Measure.Handles.GetCount();
    if (!hasMark || index >= count || count < 2) {
        include({});
        return box;
    }

    const auto towards = [&](uint32_t other) {
        return (Measure.Handles[other]->GetPosition() - position).Normalized();
    };
    // The first handle looks at the second, and the others look at the first.
    const uint32_t other = index == 0 ? 1 : 0;
    if (type == Types::Ruler) {
        include(towards(other));
    } else if (type == Types::Angle) {
        // The mark points along the arc, inside the leg.
        const Vector3f vertex = Measure.GetSceneTransformation().GetTranslation();
        const Vector3f leg = position - vertex;
        const Vector3f axis =
            leg.Cross(Measure.Handles[other]->GetPosition() - vertex).Normalized();
        // The double cross product is at right angles to the leg, on the side of the other handle.
        // With this leg along x and the other along y, the centre moves half a mark along y and
        // half a mark back along x.
        include(axis.Cross(leg).Normalized() - leg.Normalized());
    } else {
        if (index > 0)
            include(towards(index - 1));
        // Cumulative marks point back towards the previous handle only. The first handle has none,
        // so its own point is included to give the widening below something to start from.
        if (!Measure.Cumulative && index + 1 < count)
            include(towards(index + 1));
        else if (index == 0)
            include({});
    }
    // With a mark of 0.2 at x = 1 pointing along x in an unturned view, the centre is 1.1 and the
    // box runs from 1.0 to 1.2.
    box.minimum -= {half, half, half};
    box.maximum += {half, half, half};
    return box;
}

}  // namespace Model::Base
