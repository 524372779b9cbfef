#pragma once

#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

// A frame with a band along its edge that numbers the columns and rows of the sheet.
class PlotReferenceGrid final : public PlotItem {
public:
    PlotReferenceGrid(Plot& owner, const Placement& placement);

    Core::Types::BoundingBox GetContentRectangle() const override;
    float GetMaximumCornerRadius() const override;
    // Only the band can be touched.
    bool HitTest(Vector2f minimum, Vector2f maximum, bool contained) const override;

    Property<float> TextSize{this, 0x600001, 11.0f};
    Property<int32_t> ColumnCount{this, 0x600002, 10};

private:
    void VisitRecord(PlotRecord& record) override;
    Rectangle GetUprightRectangle() const;  // also for a negative size
    float GetBandWidth() const { return (BorderSize + TextSize) * metresOfPoint; }
};

}  // namespace Model::Plots
