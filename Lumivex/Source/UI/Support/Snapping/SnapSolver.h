#pragma once

#include <vector>

#include "Core/Types/Composite/Matrix4f.h"
#include "UI/Support/Snapping/CandidateStore.h"

namespace UI::Support {

struct SnapResult {
    enum class Kind {
        None,
        Line,    // the middle or a corner of the dragged rectangle lies on a line
        Corner,  // or where two lines cross
        ConnectorToConnector,
        ConnectorToSegment,
    };

    Kind kind = Kind::None;

    // Of lines and corners
    Core::Types::Composite::Vector2f offset;  // the move in the view plane
    SnapLine line, secondLine;

    // Of connectors, in the world
    Core::Types::Composite::Matrix4f transformation;  // moves and turns; never scales or mirrors
    Core::Types::Composite::Vector3f targetPoint;
};

// Finds the best snap in a store. Corners win over lines, and connectors over both; within a kind
// the nearest wins, and of equally near ones the first.
class SnapSolver {
public:
    // The extent is the size of the picture. It and the tolerance are lengths in the view plane.
    SnapResult Solve(const CandidateStore& store, Core::Types::Composite::Vector2f extent,
                     float tolerance);

private:
    std::vector<SnapLine> nearLines;  // kept for its memory
};

}  // namespace UI::Support
