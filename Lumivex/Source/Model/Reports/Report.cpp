/*
 * Reads and writes a report and condenses changes in it and its tables into one notice. The
 * version of the data picks the path: newer records carry their tables as a list, while older ones
 * name a fixed kind by element name or number, whose reader fills in the tables last. The older
 * forms are read only, so writing them yields nothing.
 */
#include "Model/Reports/Report.h"

#include "Core/IO/BlockTree.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Reports/FixedReportKind.h"
#include "Model/Reports/ReportTable.h"

namespace Model::Reports {

using namespace Base;

namespace {

constexpr uint32_t firstVersionWithIdentifier = 2019001000;
constexpr uint32_t firstVersionWithTables = 2020000003;
constexpr uint32_t firstVersionWithOptionFlag = 2020000005;
constexpr uint32_t firstVersionWithPaper = 2023000001;
constexpr uint32_t firstVersionWithOptionValue = 2023000004;

}  // namespace

Report::Report(Project* project) : RecordedItem(project, NodeType::Report) {}

void Report::NotifyPropertyChanged(PropertyChange change) {
    ProjectItem::NotifyPropertyChanged(change);
    // reportChanged is not in this list itself, so the nested call goes no deeper.
    if (IsAttached() && change.IsOneOf(Name, PaperSize, TopLeftMarginSize, BottomRightMarginSize,
                                       GeneralText, LayerSet, OptionFlag, Tables))
        NotifyPropertyChanged(change.WithId(reportChanged));
}

void Report::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    ProjectItem::NotifyChildPropertyChanged(child, change);
    // The upper half of an id tells the type of node: 0x4B0002, for Grouping, is masked to
    // 0x4B0000. Columns have other upper halves and are matched by single ids.
    const bool isOfTable = NodeType(change.id & 0xFFFF0000) == NodeType::ReportTable;
    if (IsAttached() && (isOfTable || change.id == ReportColumn::titleChanged ||
                         change.id == ReportSortingColumn::directionChanged))
        NotifyPropertyChanged(change.WithId(reportChanged));
}

void Report::VisitRecord(RecordVisitor& record) {
    if (record.IsWriting() && !record.Has(firstVersionWithTables))
        return;
    const FixedReportKind* fixedKind = nullptr;
    if (record.Has(firstVersionWithTables)) {
        record.VisitItem(*this);
    } else if (record.IsTagged()) {
        fixedKind = FixedReportKind::Find(record.GetElement().GetName());
    } else {
        uint32_t number = 0;
        record.Visit(number);
        fixedKind = FixedReportKind::Find(number);
        // Without a known kind nobody can tell which switches follow, so reading has to stop here.
        if (!fixedKind)
            return record.GetReading().SetError();
        if (record.Has(firstVersionWithIdentifier))
            record.Visit(Identifier);
    }
    record.Visit(Name, U"Name");
    // Fields that a version lacks keep their defaults, so an older report stays at 0.21 by 0.297.
    if (record.Has(firstVersionWithPaper)) {
        record.VisitNumbers(PaperSize.Edit());
        record.VisitNumbers(TopLeftMarginSize.Edit());
        record.VisitNumbers(BottomRightMarginSize.Edit());
    }
    record.Visit(GeneralText, U"GeneralText");
    record.VisitReference(LayerSet, GetProject()->LayerSets, U"Layers");
    if (record.Has(firstVersionWithOptionFlag))
        record.Visit(OptionFlag);
    if (record.Has(firstVersionWithOptionValue))
        record.Visit(OptionValue);
    // Set only for data from before the tables, whose switches follow the common fields.
    if (fixedKind)
        fixedKind->ReadTables(record, *this);
    else
        record.VisitList(Tables);
}

bool Report::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithTables;
}

std::unique_ptr<Report> Report::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& element,
                                                     Project* project) {
    // An element of another name gives null before anything is read or marked as failed.
    if (!FixedReportKind::Find(element.GetName()))
        return nullptr;
    auto report = std::make_unique<Report>(project);
    RecordVisitor record(context, element, {.version = context.Version});
    report->VisitRecord(record);
    // A half-read report is dropped with its tables.
    return record.HasFailed() ? nullptr : std::move(report);
}

}  // namespace Model::Reports
