#include "Model/Plots/PlotKey.h"

#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

void PlotKey::VisitTitle(PlotRecord& record) {
    record.Fields.Visit(Title, U"Title");
    record.VisitTextSize(TitleSize, U"TitleSize", 11);
}

void PlotKey::VisitLayerSet(PlotRecord& record) {
    record.VisitReference(*this, &PlotKey::LayerSet, GetProject()->LayerSets, U"LayerSet");
}

void PlotKey::VisitText(PlotRecord& record) {
    record.Fields.Visit(Text, U"Text");
    const float storedSize = record.VisitTextSize(TextSize, U"TextSize", 8);
    if (record.Version >= PlotRecord::firstVersionWithTextLayout)
        record.Fields.Visit(MarginSize);
    else if (record.Fields.IsReading())
        MarginSize.Edit() = storedSize / 2;
}

}  // namespace Model::Plots
