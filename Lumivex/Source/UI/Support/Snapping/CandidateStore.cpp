/*
 * Empties the store between queries and turns boxes into horizontal and vertical lines to snap to.
 */
#include "UI/Support/Snapping/CandidateStore.h"

namespace UI::Support {

void CandidateStore::Clear() {
    centreLines.clear();
    edgeLines.clear();
    segments.clear();
    targets.clear();
    draggedRect = {};
    dragged.clear();
}

void CandidateStore::AddBoxLines(const Core::Types::BoundingBox& box) {
    constexpr float crossArm = 1;
    const auto add = [&](bool isVertical, float firstEdge, float secondEdge, float from, float to) {
        const float middle = (firstEdge + secondEdge) / 2;
        // Without extent along the line there are no edges, only a middle line with two arms. The
        // point (2, 3) gives a horizontal line from x 1 to 3 and a vertical one from y 2 to 4.
        if (from == to) {
            centreLines.push_back({isVertical, middle, from - crossArm, to + crossArm});
            return;
        }
        centreLines.push_back({isVertical, middle, from, to});
        edgeLines.push_back({isVertical, firstEdge, from, to});
        edgeLines.push_back({isVertical, secondEdge, from, to});
    };
    add(false, box.maximum.y, box.minimum.y, box.minimum.x, box.maximum.x);
    add(true, box.minimum.x, box.maximum.x, box.minimum.y, box.maximum.y);
}

}  // namespace UI::Support
