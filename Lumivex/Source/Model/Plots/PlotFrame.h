#pragma once

#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

// A rectangle and nothing else.
class PlotFrame final : public PlotItem {
public:
    PlotFrame(Plot& owner, const Placement& placement)
        : PlotItem(owner, Base::NodeType::PlotFrame, Kinds::Frame, placement) {}

    // Only its border can be touched.
    bool HitTest(Vector2f minimum, Vector2f maximum, bool contained) const override {
        if (contained)
            return PlotItem::HitTest(minimum, maximum, true);
        const float width = GetBorderWidth();
        return GetRectangle().Widen(width / 2).OverlapsRim(width, {minimum, maximum});
    }
};

}  // namespace Model::Plots
