/*
 * Works out the band of the grid, from which follow the space left inside, the largest corner
 * radius and what can be hit.
 */
#include "Model/Plots/PlotReferenceGrid.h"

#include <algorithm>

#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

PlotReferenceGrid::PlotReferenceGrid(Plot& owner, const Placement& placement)
    : PlotItem(owner, Base::NodeType::PlotReferenceGrid, Kinds::ReferenceGrid, placement) {}

PlotItem::Rectangle PlotReferenceGrid::GetUprightRectangle() const {
    const auto [a, b] = GetRectangle();
    return {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
}

Core::Types::BoundingBox PlotReferenceGrid::GetContentRectangle() const {
    // With a border of 1 point and a text of 11, each edge moves inwards by 12 points.
    const auto [minimum, maximum] = GetUprightRectangle().Widen(-GetBandWidth());
    return {{minimum.x, minimum.y, 0}, {maximum.x, maximum.y, 0}, true};
}

float PlotReferenceGrid::GetMaximumCornerRadius() const {
    return std::min(PlotItem::GetMaximumCornerRadius(), GetBandWidth());
}

bool PlotReferenceGrid::HitTest(Vector2f minimum, Vector2f maximum, bool contained) const {
    if (contained)
        return PlotItem::HitTest(minimum, maximum, true);
    // The band has half a border outside of it on either side.
    const float border = GetBorderWidth();
    // With a border of 1 and a text of 11 the rim is 13 points wide and runs from 0.5 outside the
    // edge to 12.5 inside.
    return GetUprightRectangle()
        .Widen(border / 2)
        .OverlapsRim(GetBandWidth() + border, {minimum, maximum});
}

void PlotReferenceGrid::VisitRecord(PlotRecord& record) {
    record.Visit(TextSize);
    record.Visit(ColumnCount);
}

}  // namespace Model::Plots
