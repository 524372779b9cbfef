/*
 * Measures snappers, hands out their handles to visitors and takes them through their records.
 * Type steers nearly every method: a line takes its extent from its two handles, while a circular
 * snapper samples its arc through GetArcPointCount and GetArcPoint. The constructor makes both
 * handles whatever the type, so the other methods use them unchecked, and once attached the
 * snapper passes its own changes on to them.
 */
#include "Model/Base/Drafting/Snapper.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

constexpr uint32_t firstVersionWithSnappers = 2020000010;
constexpr uint32_t firstVersionWithMatch = 2020000012;
constexpr uint32_t firstVersionWithLineSnappers = 2022000001;
constexpr uint32_t firstVersionWithCircularSnappers = 2024000023;

constexpr int32_t maxSections = 10'000;

}  // namespace

Snapper::Snapper(Project* project, Types type)
    : RecordedObject(project, ObjectKind::Snapper, true, NodeType::Snapper), Type(type) {
    HandleA.Set(std::make_unique<SnapperHandle>(*this), false);
    HandleB.Set(std::make_unique<SnapperHandle>(*this), false);
}

void Snapper::NotifyPropertyChanged(PropertyChange change) {
    Object::NotifyPropertyChanged(change);
    if (!IsAttached())
        return;
    HandleA->FollowOwner(change);
    HandleB->FollowOwner(change);
    // The call comes back here with drawingChanged, which is none of these three, so it ends after
    // one more round.
    if (change.IsOneOf(Radius, Angle, Sections))
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

uint32_t Snapper::GetArcPointCount() const {
    // Twenty sections give 21 points, zero or fewer give none. The limit comes before the cast and
    // the addition, so neither can overflow.
    return Sections < 1 ? 0 : uint32_t(std::min(Sections.Get(), maxSections)) + 1;
}

Vector3f Snapper::GetArcPoint(uint32_t index) const {
    // Needs at least one section and an index below the count. With 20 sections of a full turn,
    // index 5 has a share of 0.25 and an angle of 90 degrees, which gives (Radius, 0, 0).
    const float share = float(index) / float(GetArcPointCount() - 1);
    const float angle = share * Angle * std::numbers::pi_v<float> / 180;
    return {Radius * std::sin(angle), 0, -Radius * std::cos(angle)};
}

BoundingBox Snapper::GetMarkExtent(const Matrix4f& matrix, const ExtentQuery& query) {
    const float half = query.PointsOnly ? 0 : Handle::GetMarkSize(query.Style) / 2;
    BoundingBox box;
    box.IncludePoint(matrix.TransformPoint({-half, -half, -half}));
    box.IncludePoint(matrix.TransformPoint({half, half, half}));
    return box;
}

BoundingBox Snapper::GetExtent(const ExtentQuery& query) const {
    if (Type == Types::Line) {
        // A line counts from end to end, without the marks, even if the query asks for them.
        ExtentQuery points = query;
        points.PointsOnly = true;
        BoundingBox box = HandleA->GetExtent(points);
        box.Include(HandleB->GetExtent(points));
        return box;
    }
    if (Type != Types::Point && Type != Types::Directional && Type != Types::Circular)
        return {};
    const Matrix4f matrix = GetPlotTransformation(query.View, query.Space) * query.ViewMatrix;
    BoundingBox box = GetMarkExtent(matrix, query);
    if (Type == Types::Directional && !query.PointsOnly) {
        // The ends of the two lines that show its direction.
        box.IncludePoint(matrix.TransformPoint({-0.5f, 0, 0}));
        box.IncludePoint(matrix.TransformPoint({0, 0.2f, 0}));
    } else if (Type == Types::Circular) {
        for (uint32_t index = 0; index < GetArcPointCount(); ++index)
            box.IncludePoint(matrix.TransformPoint(GetArcPoint(index)));
    }
    return box;
}

void Snapper::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitSnapper(*this))
        Object::Accept(visitor);
}

void Snapper::AcceptParts(ProjectVisitor& visitor, bool /*matches*/) {
    if (Type != Types::Line || visitor.WalkScope == ProjectVisitor::Scope::None)
        return;
    HandleA->AcceptVisitor(visitor);
    HandleB->AcceptVisitor(visitor);
}

void Snapper::WalkParts(Visitor& visitor) {
    if (Type != Types::Line)
        return;
    visitor.WalkNode(*HandleA.Get());
    visitor.WalkNode(*HandleB.Get());
}

bool Snapper::CanSerialize(const ProjectSerializationContext& context) const {
    if (Type == Types::Line)
        return context.Version >= firstVersionWithLineSnappers;
    if (Type == Types::Circular)
        return context.Version >= firstVersionWithCircularSnappers;
    return context.Version >= firstVersionWithSnappers;
}

// The order is that of the file. Type goes before the arc, since the value just read decides
// whether an arc follows. The handles are there for all types from their version on, and Match
// comes last although it is older than they are.
void Snapper::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    record.Visit(Type);
    if (record.Has(firstVersionWithLineSnappers)) {
        record.VisitPart(HandleA);
        record.VisitPart(HandleB);
    }
    if (record.Has(firstVersionWithCircularSnappers) && Type == Types::Circular) {
        record.Visit(Radius);
        record.Visit(Angle);
        record.Visit(Sections);
    }
    if (record.Has(firstVersionWithMatch))
        record.Visit(Match);
}

}  // namespace Model::Base
