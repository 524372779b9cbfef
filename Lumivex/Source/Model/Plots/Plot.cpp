#include "Model/Plots/Plot.h"

#include <algorithm>
#include <utility>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/Windows/Printer/PageSettings.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Plots/PlotHeader.h"

namespace Model::Plots {

using namespace Base;
using Core::Types::Uuid;

namespace {

constexpr uint32_t firstVersionWithIdentifier = 240000007;
constexpr uint32_t firstVersionWithUnderlay = 2023000004;

}  // namespace

Plot::Plot(Project* project) : ProjectItem(project, NodeType::Plot) {}

void Plot::NotifyPropertyChanged(PropertyChange change) {
    ProjectItem::NotifyPropertyChanged(change);
    if (change.id == attachmentChanged ||
        (IsAttached() && change.id >= PaperSize.GetId() && change.id <= Underlay.GetId()))
        NotifyPropertyChanged(change.WithId(pageChanged));
}

void Plot::Accept(ProjectVisitor& visitor) {
    visitor.VisitPlot(*this);
    for (PlotItem* item : Items)
        item->Accept(visitor);
}

uint32_t Plot::GetHighestZOrder() const {
    uint32_t highest = 0;
    for (const PlotItem* item : Items)
        highest = std::max(highest, item->ZOrder.Get());
    return highest;
}

void Plot::VisitPaper(FieldVisitor&& fields) {
    fields.VisitNumbers(PaperSize.Edit(), U"PaperSize");
    fields.VisitNumbers(TopLeftMarginSize.Edit(), U"TopLeftMarginSize");
    fields.VisitNumbers(BottomRightMarginSize.Edit(), U"TottomRightMarginSize");  // so in files
}

void Plot::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    if (context.Version >= firstVersionWithIdentifier)
        writer.WriteUuid(Identifier);
    writer.WriteString(Name);
    writer.WriteUInt32(0);  // the two sections of the printer's settings
    writer.WriteUInt32(0);
    VisitPaper(FieldWriter(writer, context.Version));
    if (context.Version >= firstVersionWithUnderlay) {
        writer.WriteUuid(Underlay ? Underlay->Identifier : Uuid());
        writer.WriteUInt32(uint32_t(AuxiliaryIndex.Get()));
    }
    uint32_t count = 0;
    for (const PlotItem* item : Items)
        count += item->CanSerialize(context);
    writer.WriteUInt32(count);
    for (PlotItem* item : Items)
        item->Serialize(context, writer);
}

std::unique_ptr<Plot> Plot::Deserialize(ProjectDeserializationContext& context,
                                        Core::IO::StreamReader& reader, Project* project) {
    auto plot = std::make_unique<Plot>(project);
    if (context.Version >= firstVersionWithIdentifier)
        plot->Identifier = reader.ReadUuid();
    plot->Name.Edit() = reader.ReadString();
    Core::Windows::Printer::PageSettings().Read(context, reader);
    plot->VisitPaper(FieldReader(reader, context.Version));
    if (context.Version >= firstVersionWithUnderlay) {
        plot->pendingUnderlay = reader.ReadUuid();
        plot->AuxiliaryIndex.Edit() = reader.ReadValue<int32_t>();
    }
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left) {
        const auto kind = PlotItem::Kinds(reader.ReadUInt32());
        if (kind == PlotItem::Kinds::Header)
            PlotHeader::Deserialize(context, reader).CreateTitleBlock(*plot);
        else if (auto item = PlotItem::Deserialize(context, reader, kind, *plot))
            plot->Items.AddWithoutUndo(std::move(item));
    }
    return context.HasFailedWith(reader) ? nullptr : std::move(plot);
}

std::unique_ptr<Plot> Plot::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                 const Core::IO::BlockTree& element,
                                                 Project* project) {
    if (element.GetName() != U"Plot")
        return nullptr;
    auto plot = std::make_unique<Plot>(project);
    TaggedFieldReader(context, element).Visit(plot->Name, U"Name");
    plot->VisitPaper(TaggedFieldReader(context, element));
    for (const auto& child : element.GetChildren()) {
        if (context.HasFailed())
            break;
        if (child->GetName() == U"PlotHeader")
            PlotHeader::DeserializeBlockTree(context, *child).CreateTitleBlock(*plot);
        else if (auto item = PlotItem::DeserializeBlockTree(context, *child, *plot))
            plot->Items.AddWithoutUndo(std::move(item));
    }
    return context.HasFailed() ? nullptr : std::move(plot);
}

bool Plot::ResolveReferences() {
    bool isWhole = true;
    if (!pendingUnderlay.IsNil()) {
        Underlay.Set(GetProject()->Plots.FindByIdentifier(std::exchange(pendingUnderlay, {})),
                     false);
        isWhole = bool(Underlay);
    }
    return ResolveItemReferences() && isWhole;
}

bool Plot::ResolveItemReferences() {
    bool isWhole = true;
    for (PlotItem* item : Items)
        isWhole = item->ResolveReferences() && isWhole;
    return isWhole;
}

}  // namespace Model::Plots
