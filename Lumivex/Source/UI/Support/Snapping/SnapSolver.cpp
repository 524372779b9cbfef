/*
 * Turns the lines, segments and connectors of a store into one snap, held in a SolveContext that
 * each phase may overwrite. Lines come first, then crossings of the best line with others, then
 * connectors on segments, then connectors on connectors; the later phases rely on the kind and the
 * distance left by the earlier ones. Connectors are tested for reach in the view plane but ranked
 * by distance in the world. Fields of an earlier phase stay filled when a later one wins, so the
 * kind says which to read.
 */
#include "UI/Support/Snapping/SnapSolver.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <span>

#include "UI/Support/Snapping/ConnectorSnapping.h"

namespace UI::Support {

using Core::Types::BoundingBox;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Kind = SnapResult::Kind;

namespace {

// A later line must be this much nearer than an earlier one, so that rounding decides nothing.
constexpr float margin = 0.00001f;
// Of tubes that are equally near, this prefers the lower, the right and the front one.
constexpr Vector3f segmentBias{-0.0001f, 0.0001f, -0.0001f};

using ReferencePoints = std::array<Vector2f, 5>;

// The middle comes first, so it keeps the snap when a corner is equally near to the same line.
ReferencePoints GetReferencePoints(const BoundingBox& rect) {
    const Vector3f &low = rect.minimum, &high = rect.maximum;
    return {{{(low.x + high.x) / 2, (low.y + high.y) / 2},
             {low.x, high.y},
             {high.x, high.y},
             {low.x, low.y},
             {high.x, low.y}}};
}

// The origin is the middle of the picture, so the limits are half the extent. In a picture of 200
// by 100, a vertical line at 90 from 60 to 80 is out, as 60 is beyond 50.
bool IsSegmentInView(const SnapLine& line, Vector2f extent) {
    const float across = (line.isVertical ? extent.x : extent.y) / 2;
    const float along = (line.isVertical ? extent.y : extent.x) / 2;
    return std::abs(line.position) <= across && line.to >= -along && line.from <= along;
}

// Only the coordinate across the line changes, so offsets to a vertical and a horizontal line add
// up to their crossing: from (3, 4) to x = 10 and y = 6 it is (7, 0) + (0, 2) = (7, 2).
Vector2f GetOffsetToLine(Vector2f point, const SnapLine& line) {
    return line.isVertical ? Vector2f{line.position - point.x, 0}
                           : Vector2f{0, line.position - point.y};
}

// The one pass over all lines of the project. It leaves the few that can matter, in their order.
void CollectNearLines(const CandidateStore& store, Vector2f extent, float tolerance,
                      std::vector<SnapLine>& nearLines) {
    const Vector3f &low = store.draggedRect.minimum, &high = store.draggedRect.maximum;
    const float levels[2][3] = {{low.y, (low.y + high.y) / 2, high.y},
                                {low.x, (low.x + high.x) / 2, high.x}};
    nearLines.clear();
    // Centre lines go first and so win a tie against edge lines.
    for (const auto* lines : {&store.centreLines, &store.edgeLines}) {
        for (const SnapLine& line : *lines) {
            const auto& [first, middle, last] = levels[line.isVertical];
            const float distance =
                std::min(std::min(std::abs(line.position - first), std::abs(line.position - last)),
                         std::abs(line.position - middle));
            // This loses no corner: its offset is at least as long as either of its two parts, so
            // both lines must be within the tolerance themselves.
            if (distance < tolerance && IsSegmentInView(line, extent))
                nearLines.push_back(line);
        }
    }
}

float GetDistanceInView(const SnapConnector& connector, const SnapSegment& segment) {
    const auto lift = [](Vector2f point) { return Vector3f{point.x, point.y, 0}; };
    const Vector3f point = lift(connector.viewPoint);
    return (point.NearestPointOnSegment(lift(segment.viewStart), lift(segment.viewEnd)) - point)
        .GetLength();
}

// The best snap so far. Each phase may replace it.
struct SolveContext {
    void SnapToLines(const ReferencePoints& points, std::span<const SnapLine> lines);
    void SnapToCorners(const ReferencePoints& points, std::span<const SnapLine> lines);
    void SnapToSegments(const CandidateStore& store);
    void SnapToConnectors(const CandidateStore& store);
    bool TakeOffset(Kind kind, Vector2f offset);

    const float tolerance;
    SnapResult result;
    float bestDistance = std::numeric_limits<float>::max();
};

bool SolveContext::TakeOffset(Kind kind, Vector2f offset) {
    const float distance = offset.GetLength();
    // A higher kind is taken even when it is farther away. Within a kind, 0.499995 does not
    // replace 0.5, as 0.499995 + 0.00001 is more than that.
    const bool isBetter = result.kind < kind || distance + margin < bestDistance;
    if (!(distance < tolerance && isBetter))
        return false;
    result.kind = kind;
    result.offset = offset;
    bestDistance = distance;
    return true;
}

void SolveContext::SnapToLines(const ReferencePoints& points, std::span<const SnapLine> lines) {
    for (const SnapLine& line : lines) {
        for (const Vector2f point : points) {
            if (TakeOffset(Kind::Line, GetOffsetToLine(point, line)))
                result.line = line;
        }
    }
}

// Where the best line crosses another.
void SolveContext::SnapToCorners(const ReferencePoints& points, std::span<const SnapLine> lines) {
    for (const SnapLine& line : lines) {
        if (line.isVertical == result.line.isVertical)
            continue;
        for (const Vector2f point : points) {
            // With a tolerance of 5, offsets of 3 and 2 make a corner of length 3.6. Offsets of 3
            // and 4 have length 5, which is not below the tolerance, so the line snap stays.
            const Vector2f offset =
                GetOffsetToLine(point, result.line) + GetOffsetToLine(point, line);
            if (TakeOffset(Kind::Corner, offset))
                result.secondLine = line;
        }
    }
}

// What is in reach is decided in the picture, what is best in the world.
void SolveContext::SnapToSegments(const CandidateStore& store) {
    for (const SnapSegment& segment : store.segments) {
        for (const SnapConnector& connector : store.dragged) {
            if (connector.id != segment.id || !(GetDistanceInView(connector, segment) < tolerance))
                continue;
            const Vector3f nearest =
                connector.point.NearestPointOnSegment(segment.start, segment.end);
            const Vector3f offset = nearest - connector.point;
            // Nearest points 0.5 above and 0.5 below the connector come to 0.50005 and 0.49995, so
            // the lower wins.
            const float distance = offset.GetLength() + offset.Dot(segmentBias);
            // Until a segment is taken, bestDistance may be that of a line in the view plane,
            // which must not be compared with one in the world.
            if (result.kind == Kind::ConnectorToSegment && distance >= bestDistance)
                continue;
            result.kind = Kind::ConnectorToSegment;
            result.targetPoint = nearest;
            result.transformation = SnapConnectorToSegment(segment, connector);
            bestDistance = distance;
        }
    }
}

void SolveContext::SnapToConnectors(const CandidateStore& store) {
    for (const SnapConnector& target : store.targets) {
        for (const SnapConnector& connector : store.dragged) {
            const bool isInReach = (target.viewPoint - connector.viewPoint).GetLength() < tolerance;
            if (!isInReach || connector.id != target.id)
                continue;
            const float distance = (target.point - connector.point).GetLength();
            // This phase must follow the segments, which would replace a connector snap without
            // comparing. A segment gives way only to a nearer connector, a line or a corner to the
            // first one in reach.
            if (result.kind >= Kind::ConnectorToConnector && distance >= bestDistance)
                continue;
            result.kind = Kind::ConnectorToConnector;
            result.targetPoint = target.point;
            result.transformation = SnapConnectorToConnector(target, connector);
            bestDistance = distance;
        }
    }
}

}  // namespace

SnapResult SnapSolver::Solve(const CandidateStore& store, Vector2f extent, float tolerance) {
    SolveContext context{tolerance};
    if (store.draggedRect.valid) {
        const ReferencePoints points = GetReferencePoints(store.draggedRect);
        CollectNearLines(store, extent, tolerance, nearLines);
        context.SnapToLines(points, nearLines);
        // SnapToCorners reads result.line, which is set only once a line has been taken.
        if (context.result.kind == Kind::Line)
            context.SnapToCorners(points, nearLines);
    }
    context.SnapToSegments(store);
    context.SnapToConnectors(store);
    return context.result;
}

}  // namespace UI::Support
