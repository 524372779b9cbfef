#include "Model/Plots/PlotReport.h"

#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotRecord.h"
#include "Model/Reports/Report.h"

namespace Model::Plots {

PlotReport::PlotReport(Plot& owner, const Placement& placement)
    : PlotItem(owner, Base::NodeType::PlotReport, Kinds::Report, placement) {}

void PlotReport::NotifyReferencedNodeChanged(DocumentNode& node, Base::PropertyChange change) {
    PlotItem::NotifyReferencedNodeChanged(node, change);
    NotifyPropertyChanged(change.WithId(reportChanged));
}

void PlotReport::VisitRecord(PlotRecord& record) {
    const auto identifier =
        record.VisitReference(*this, &PlotReport::Report, GetProject()->Reports);
    if (record.Fields.IsReading() && !record.IsCopying() && !Report)
        pendingReport = identifier;
    record.Fields.Visit(IncludeHeader);
    record.Fields.Visit(TextSize);
    record.Fields.Visit(MarginSize);
}

bool PlotReport::ResolveReferences() {
    if (Reports::Report* report = GetProject()->Reports.FindByIdentifier(pendingReport)) {
        pendingReport = {};
        Report.Set(report, false);
    }
    return pendingReport.IsNil();
}

}  // namespace Model::Plots
