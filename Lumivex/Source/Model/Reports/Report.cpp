#include "Model/Reports/Report.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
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

Report::Report(Project* project) : ProjectItem(project, NodeType::Report) {}

void Report::NotifyPropertyChanged(PropertyChange change) {
    ProjectItem::NotifyPropertyChanged(change);
    if (IsAttached() && change.id >= Name.GetId() && change.id <= Tables.GetId())
        NotifyPropertyChanged(change.WithId(reportChanged));
}

void Report::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    ProjectItem::NotifyChildPropertyChanged(child, change);
    const bool isOfTable = NodeType(change.id & 0xFFFF0000) == NodeType::ReportTable;
    if (IsAttached() && (isOfTable || change.id == ReportColumn::titleChanged ||
                         change.id == ReportSortingColumn::directionChanged))
        NotifyPropertyChanged(change.WithId(reportChanged));
}

void Report::VisitFields(FieldVisitor& fields, uint32_t version) {
    fields.Visit(Name, U"Name");
    if (version >= firstVersionWithPaper) {
        fields.VisitNumbers(PaperSize.Edit());
        fields.VisitNumbers(TopLeftMarginSize.Edit());
        fields.VisitNumbers(BottomRightMarginSize.Edit());
    }
    fields.Visit(GeneralText, U"GeneralText");
    Core::Types::Uuid layerSet = LayerSet ? LayerSet->Identifier : Core::Types::Uuid();
    fields.Visit(layerSet, U"Layers");
    if (fields.IsReading())
        LayerSet.Set(GetProject()->LayerSets.FindByIdentifier(layerSet), false);
    if (version >= firstVersionWithOptionFlag)
        fields.Visit(OptionFlag);
    if (version >= firstVersionWithOptionValue)
        fields.Visit(OptionValue);
}

bool Report::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithTables;
}

void Report::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    if (!CanSerialize(context))
        return;
    ProjectItem::Serialize(writer);
    FieldWriter fields(writer, context.Version);
    VisitFields(fields, context.Version);
    writer.WriteUInt32(Tables.GetCount());
    for (ReportTable* table : Tables)
        table->Serialize(context, writer);
}

std::unique_ptr<Report> Report::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, Project* project) {
    const uint32_t version = context.Version;
    auto report = std::make_unique<Report>(project);
    FieldReader fields(reader, version);
    if (version >= firstVersionWithTables) {
        report->ProjectItem::Deserialize(context, reader, {});
        report->VisitFields(fields, version);
        for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader);
             --left) {
            if (auto table = ReportTable::Deserialize(context, reader, project))
                report->Tables.AddWithoutUndo(std::move(table));
        }
    } else if (const FixedReportKind* kind = FixedReportKind::Find(reader.ReadUInt32())) {
        if (version >= firstVersionWithIdentifier)
            fields.Visit(report->Identifier);
        report->VisitFields(fields, version);
        kind->ReadTables(fields, version, *report);
    } else {
        context.SetError();
    }
    return context.HasFailedWith(reader) ? nullptr : std::move(report);
}

std::unique_ptr<Report> Report::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                     const Core::IO::BlockTree& element,
                                                     Project* project) {
    const FixedReportKind* kind = FixedReportKind::Find(element.GetName());
    if (!kind)
        return nullptr;
    auto report = std::make_unique<Report>(project);
    TaggedFieldReader fields(context, element);
    report->VisitFields(fields, context.Version);
    kind->ReadTables(fields, context.Version, *report);
    return context.HasFailed() ? nullptr : std::move(report);
}

}  // namespace Model::Reports
