/*
 * Puts a report on the sheet and links it in two steps, as VisitRecord keeps the identifier of a
 * report that it cannot find yet and ResolveReferences looks it up later.
 */
#include "Model/Plots/PlotReport.h"

#include "Model/Base/Project/Project.h"
#include "Model/Plots/PlotRecord.h"
#include "Model/Reports/Report.h"

namespace Model::Plots {

PlotReport::PlotReport(Plot& owner, const Placement& placement)
    : PlotItem(owner, Base::NodeType::PlotReport, Kinds::Report, placement) {}

void PlotReport::NotifyReferencedNodeChanged(DocumentNode& node, Base::PropertyChange change) {
    PlotItem::NotifyReferencedNodeChanged(node, change);
    // This id has the same upper half as the item's own properties, so ChangesLooks accepts it and
    // itemChanged follows.
    NotifyPropertyChanged(change.WithId(reportChanged));
}

void PlotReport::VisitRecord(PlotRecord& record) {
    const auto identifier = record.VisitReference(Report, GetProject()->Reports);
    if (record.SetsValues() && !record.IsCopying() && !Report)
        pendingReport = identifier;
    record.Visit(IncludeHeader);
    record.Visit(TextSize);
    record.Visit(MarginSize);
}

bool PlotReport::ResolveReferences() {
    if (Reports::Report* report = GetProject()->Reports.FindByIdentifier(pendingReport)) {
        pendingReport = {};
        Report.Set(report, false);
    }
    // Also true when nothing was pending. A report that is not found keeps its identifier here, so
    // a later call can try again.
    return pendingReport.IsNil();
}

}  // namespace Model::Plots
