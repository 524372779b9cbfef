#pragma once

#include <vector>

#include "Core/Types/BoundingBox.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"

// The view plane has x to the right, y upwards and its origin in the middle of the picture. It is
// measured in metres, without perspective.
namespace UI::Support {

// Parallel to an axis of the view plane. It attracts beyond its ends, as long as some of it is in
// the picture.
struct SnapLine {
    bool operator==(const SnapLine&) const = default;

    bool isVertical = false;
    float position = 0;      // x of a vertical line, y of a horizontal one
    float from = 0, to = 0;  // along it, ascending
};

// Only connectors and segments with equal ids meet.
struct ConnectorId {
    enum class Family { Clamp, TrussEnd, Snapper };

    bool operator==(const ConnectorId&) const = default;

    Family family = Family::Snapper;
    Core::Types::String match = U"";  // of a snapper
};

// Along which a connector can hang: a tube of a truss, a line or a part of an arc.
struct SnapSegment {
    Core::Types::Composite::Vector2f viewStart, viewEnd;
    Core::Types::Composite::Vector3f start, end;  // in the world
    ConnectorId id;
};

struct SnapConnector {
    Core::Types::Composite::Vector2f viewPoint;
    Core::Types::Composite::Vector3f point;                 // in the world
    Core::Types::Composite::Vector3f direction, secondary;  // of any length; zero for none
    ConnectorId id;
};

// What is dragged, and all that it may snap to. Its memory stays from one query to the next.
struct CandidateStore {
    void Clear();
    // The middle lines and the edges of a box in the view plane. A point becomes a small cross.
    void AddBoxLines(const Core::Types::BoundingBox& box);

    std::vector<SnapLine> centreLines, edgeLines;
    std::vector<SnapSegment> segments;
    std::vector<SnapConnector> targets;

    Core::Types::BoundingBox draggedRect;  // in the view plane; z does not count
    std::vector<SnapConnector> dragged;
};

}  // namespace UI::Support
