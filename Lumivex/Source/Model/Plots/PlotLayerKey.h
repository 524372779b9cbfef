#pragma once

#include "Model/Plots/PlotKey.h"

namespace Model::Plots {

// The legend of the layers of a layer set.
class PlotLayerKey final : public PlotKey {
public:
    PlotLayerKey(Plot& owner, const Placement& placement);

    void Accept(Base::ProjectVisitor& visitor) override;

    Property<bool> ShowSolidColor{this, 0x1A0004};

private:
    void VisitRecord(PlotRecord& record) override;
};

}  // namespace Model::Plots
