/*
 * Builds the layer legend, offers it to visitors and lays out its record.
 */
#include "Model/Plots/PlotLayerKey.h"

#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

PlotLayerKey::PlotLayerKey(Plot& owner, const Placement& placement)
    : PlotKey(owner, Base::NodeType::PlotLayerKey, Kinds::LayerKey, placement) {}

void PlotLayerKey::Accept(Base::ProjectVisitor& visitor) {
    // A visitor that returns false gets the legend again through VisitPlotItem, as a plain item.
    if (!visitor.VisitPlotLayerKey(*this))
        PlotKey::Accept(visitor);
}

void PlotLayerKey::VisitRecord(PlotRecord& record) {
    VisitTitle(record);
    VisitLayerSet(record);
    record.Visit(ShowSolidColor, U"ShowSolidColor");
    VisitText(record);
}

}  // namespace Model::Plots
