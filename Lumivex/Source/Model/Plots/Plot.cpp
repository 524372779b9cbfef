/*
 * Keeps a plot with its items and reads and writes its record. One function, VisitRecord, serves
 * writing, untagged reading and tagged reading, so the order of its visits is the layout of the
 * untagged form. The underlay is read as an identifier and becomes a reference in
 * ResolveReferences, which has to run after all plots have been read. Old headers do not survive
 * as items: they are turned into text cells while reading.
 */
#include "Model/Plots/Plot.h"

#include <algorithm>
#include <utility>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/Windows/Printer/PageSettings.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Plots/PlotHeader.h"

namespace Model::Plots {

using namespace Base;
using Core::Types::Uuid;

namespace {

constexpr uint32_t firstVersionWithIdentifier = 240000007;
constexpr uint32_t firstVersionWithUnderlay = 2023000004;

}  // namespace

Plot::Plot(Project* project) : RecordedItem(project, NodeType::Plot) {}

void Plot::NotifyPropertyChanged(PropertyChange change) {
    ProjectItem::NotifyPropertyChanged(change);
    // Reports a change of the page in addition to the change itself. The call made here carries
    // the id pageChanged, which leads to no further call. While the plot is not attached, a new
    // paper size or margin is not reported as a change of the page; the attaching itself is.
    if (change.id == attachmentChanged ||
        (IsAttached() &&
         change.IsOneOf(PaperSize, TopLeftMarginSize, BottomRightMarginSize, Underlay)))
        NotifyPropertyChanged(change.WithId(pageChanged));
}

void Plot::Accept(ProjectVisitor& visitor) {
    // The plot comes before its items.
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

void Plot::VisitRecord(RecordVisitor& record) {
    if (!record.IsTagged() && record.Has(firstVersionWithIdentifier))
        record.Visit(Identifier);
    record.Visit(Name, U"Name");
    if (record.IsWriting()) {
        record.GetWriter().WriteUInt32(0);  // the two sections of the printer's settings
        record.GetWriter().WriteUInt32(0);
    } else if (!record.IsTagged()) {
        // Read for the sake of the position alone: the settings are dropped, but the reader must
        // be past them before the paper size. On writing, two zeros take their place.
        Core::Windows::Printer::PageSettings().Read(record.GetReading(), record.GetReader());
    }
    record.VisitNumbers(PaperSize.Edit(), U"PaperSize");
    record.VisitNumbers(TopLeftMarginSize.Edit(), U"TopLeftMarginSize");
    record.VisitNumbers(BottomRightMarginSize.Edit(), U"TottomRightMarginSize");  // so in files
    if (record.Has(firstVersionWithUnderlay)) {
        // The identifier is stored and not a pointer, since the underlay may be a plot that comes
        // later in the project. A nil identifier stands for none.
        Uuid underlay = Underlay ? Underlay->Identifier : Uuid();
        record.Visit(underlay);
        if (record.SetsValues())
            pendingUnderlay = underlay;
        record.Visit(AuxiliaryIndex);
    }
    VisitItems(record);
}

void Plot::VisitItems(RecordVisitor& record) {
    if (record.IsWriting()) {
        const auto isWritten = [&](const PlotItem* item) {
            return item->CanSerialize(record.GetWriting());
        };
        // The reader relies on this count, so it leaves out items that cannot be written in this
        // context. Serialize is still called for all of them below and must write nothing for
        // those left out.
        record.GetWriter().WriteUInt32(uint32_t(std::ranges::count_if(Items, isWritten)));
        for (PlotItem* item : Items)
            item->Serialize(record.GetWriting(), record.GetWriter());
        return;
    }
    ProjectDeserializationContext& context = record.GetReading();
    const auto add = [&](std::unique_ptr<PlotItem> item) {
        // An item that could not be made comes back as null and is dropped, while the reading goes
        // on.
        if (item)
            Items.AddWithoutUndo(std::move(item));
    };
    if (record.IsTagged()) {
        for (const auto& child : record.GetElement().GetChildren()) {
            // Stops at the first failure; the items added before it stay in the plot.
            if (context.HasFailed())
                return;
            if (child->GetName() == U"PlotHeader")
                PlotHeader::DeserializeBlockTree(context, *child).CreateTitleBlock(*this);
            else
                add(PlotItem::DeserializeBlockTree(context, *child, *this));
        }
        return;
    }
    uint32_t left = 0;
    // The loop also ends on a failed read, so a damaged count cannot keep it running past the end
    // of the data.
    for (record.Visit(left); left > 0 && !record.HasFailed(); --left) {
        // The kind stands before the fields of each item and decides who reads them.
        const auto kind = PlotItem::Kinds(record.GetReader().ReadUInt32());
        if (kind == PlotItem::Kinds::Header)
            PlotHeader::Deserialize(context, record.GetReader()).CreateTitleBlock(*this);
        else
            add(PlotItem::Deserialize(context, record.GetReader(), kind, *this));
    }
}

bool Plot::ResolveReferences() {
    bool isWhole = true;
    if (!pendingUnderlay.IsNil()) {
        // The exchange empties the pending identifier, so a second call does not search again. If
        // no plot has this identifier the reference stays empty and the result is false.
        Underlay.Set(GetProject()->Plots.FindByIdentifier(std::exchange(pendingUnderlay, {})),
                     false);
        isWhole = bool(Underlay);
    }
    // The items are resolved first, as a missing underlay would otherwise cut the expression short
    // and leave them unresolved. The loop in ResolveItemReferences is ordered likewise.
    return ResolveItemReferences() && isWhole;
}

bool Plot::ResolveItemReferences() {
    bool isWhole = true;
    for (PlotItem* item : Items)
        isWhole = item->ResolveReferences() && isWhole;
    return isWhole;
}

}  // namespace Model::Plots
