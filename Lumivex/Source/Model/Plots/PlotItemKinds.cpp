// What PlotItem does by the table of its classes.

#include <algorithm>
#include <iterator>

#include "Core/IO/BlockTree.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Plots/PlotFrame.h"
#include "Model/Plots/PlotImage.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotRecord.h"
#include "Model/Plots/PlotReferenceGrid.h"
#include "Model/Plots/PlotReport.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotText.h"
#include "Model/Plots/PlotView.h"

namespace Model::Plots {

using namespace Base;

namespace {

// CanSerialize keeps the items of a class out of files below its number.
constexpr uint32_t firstVersionWithFrames = 2021000004;
constexpr uint32_t firstVersionWithReportItems = 2024000007;
constexpr uint32_t firstVersionWithReferenceGrids = 2024000015;

// Gives the constructors one common signature, so that the table can hold function pointers; C++
// has no pointer to a constructor.
template <typename Item>
std::unique_ptr<PlotItem> Create(Plot& plot, const PlotItem::Placement& placement) {
    return std::make_unique<Item>(plot, placement);
}

// What it takes to make an item from a kind or a tag when the concrete class is known only at run
// time.
struct ItemClass {
    PlotItem::Kinds kind;
    std::unique_ptr<PlotItem> (*create)(Plot&, const PlotItem::Placement&);
    // Clone hands this to the copying record, because a PlotItem reference does not tell the size
    // of the whole object.
    size_t size;
    Core::Types::String tag;  // null when tagged files have none
    uint32_t firstVersion = 0;
};
// Header has no line, so Deserialize fails on that kind and a caller has to deal with it first.
// Clone and CanSerialize use the line they find without a test, so a new class needs one here
// before either is called.
constexpr ItemClass classes[] = {
    {PlotItem::Kinds::View, Create<PlotView>, sizeof(PlotView), U"PlotView"},
    {PlotItem::Kinds::Image, Create<PlotImage>, sizeof(PlotImage), U"PlotImage"},
    {PlotItem::Kinds::Text, Create<PlotText>, sizeof(PlotText), U"PlotText"},
    {PlotItem::Kinds::LayerKey, Create<PlotLayerKey>, sizeof(PlotLayerKey), U"PlotLayerKey"},
    {PlotItem::Kinds::SymbolKey, Create<PlotSymbolKey>, sizeof(PlotSymbolKey), U"PlotSymbolKey"},
    {PlotItem::Kinds::Frame, Create<PlotFrame>, sizeof(PlotFrame), nullptr, firstVersionWithFrames},
    {PlotItem::Kinds::Report, Create<PlotReport>, sizeof(PlotReport), nullptr,
     firstVersionWithReportItems},
    {PlotItem::Kinds::ReferenceGrid, Create<PlotReferenceGrid>, sizeof(PlotReferenceGrid), nullptr,
     firstVersionWithReferenceGrids},
};

// Searches by whichever member is given, kind or tag, and returns the first match.
template <typename T>
const ItemClass* FindClass(T ItemClass::*member, const T& value) {
    const auto found = std::ranges::find(classes, value, member);
    return found == std::end(classes) ? nullptr : found;
}

// For items whose record gives the order: looking for the top would make reading quadratic.
constexpr PlotItem::Placement unplaced{.ZOrder = 0};

}  // namespace

// Position, Size and the appearance are copied one by one and only VisitRecord runs.
// VisitWholeRecord would also bring the source's ZOrder and so lose the place on top that the
// constructor has chosen.
std::unique_ptr<PlotItem> PlotItem::Clone(Plot& target) const {
    const ItemClass& itemClass = *FindClass(&ItemClass::kind, Kind);
    auto copy = itemClass.create(target, {Position, Size});
    copy->CopyAppearance(*this);
    PlotRecord record(*copy, *this, itemClass.size);
    copy->VisitRecord(record);
    return copy;
}

bool PlotItem::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= FindClass(&ItemClass::kind, Kind)->firstVersion;
}

// The kind goes in front, and Deserialize expects it to be read already. An item that is too new,
// such as a frame in version 2021000003, writes not even its kind, so a count written ahead must
// leave it out.
void PlotItem::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    if (!CanSerialize(context))
        return;
    writer.WriteUInt32(uint32_t(Kind));
    PlotRecord record(context, writer);
    VisitWholeRecord(record);
}

std::unique_ptr<PlotItem> PlotItem::Deserialize(ProjectDeserializationContext& context,
                                                Core::IO::StreamReader& reader, Kinds kind,
                                                Plot& plot) {
    const ItemClass* itemClass = FindClass(&ItemClass::kind, kind);
    if (!itemClass) {
        context.SetError();
        return nullptr;
    }
    auto item = itemClass->create(plot, unplaced);
    PlotRecord record(context, reader);
    item->VisitWholeRecord(record);
    // After a failure the item may be filled only in part, so it is dropped.
    return context.HasFailedWith(reader) ? nullptr : std::move(item);
}

std::unique_ptr<PlotItem> PlotItem::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                         const Core::IO::BlockTree& element,
                                                         Plot& plot) {
    const ItemClass* itemClass = FindClass(&ItemClass::tag, element.GetName());
    // Unlike an unknown kind in Deserialize, an unknown name sets no error. The null test is there
    // because a search by tag could also land on a class that tagged files do not have.
    if (!itemClass || itemClass->tag.IsNull())
        return nullptr;
    // With a ZOrder child the record sets the order; without one the empty Placement makes the
    // constructor choose the top.
    auto item = itemClass->create(plot, element.FindChild(U"ZOrder") ? unplaced : Placement());
    PlotRecord record(context, element, {.version = context.Version});
    item->VisitWholeRecord(record);
    return context.HasFailed() ? nullptr : std::move(item);
}

}  // namespace Model::Plots
