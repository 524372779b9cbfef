/*
 * Visits the values that both legends store, in three groups that each legend can call in its own
 * order.
 */
#include "Model/Plots/PlotKey.h"

#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

void PlotKey::VisitTitle(PlotRecord& record) {
    record.Visit(Title, U"Title");
    record.VisitTextSize(TitleSize, U"TitleSize", 11);
}

void PlotKey::VisitLayerSet(PlotRecord& record) {
    record.VisitReference(LayerSet, GetProject()->LayerSets, U"LayerSet");
}

void PlotKey::VisitText(PlotRecord& record) {
    record.Visit(Text, U"Text");
    const float storedSize = record.VisitTextSize(TextSize, U"TextSize", 8);
    // The margin is half of the stored size, not of the enlarged one: 8 gives 4 beside a text of
    // 10.4 points.
    if (record.Has(PlotRecord::firstVersionWithTextLayout))
        record.Visit(MarginSize);
    else if (record.SetsValues())
        MarginSize.Edit() = storedSize / 2;
}

}  // namespace Model::Plots
