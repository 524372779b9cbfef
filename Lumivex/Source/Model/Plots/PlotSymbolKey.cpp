/*
 * Builds the legend by sending a collector through the project, which groups the fixtures by
 * symbol and pair of colours and counts them. Each group becomes an entry with a symbol of its
 * own, and the new entries replace the old ones after taking over the labels of those that match.
 * A change of the layer set starts this, and later changes of an entry are passed on as changes of
 * the key. The rest reads and writes entries, including the forms that older versions used.
 */
#include "Model/Plots/PlotSymbolKey.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Plots/PlotRecord.h"

namespace Model::Plots {

using namespace Base;
using Core::Types::Color;
using Core::Types::String;
using Entry = PlotSymbolKey::SymbolConfiguration;

namespace {

// It brought the first of the display options, which moved the others up.
constexpr uint32_t firstVersionWithCounts = 230000017;
constexpr uint32_t firstVersionWithFifthDisplayOption = 240000013;

// Sorts the fixtures of a layer set by how they look on paper.
class SymbolCollector final : public ProjectVisitor {
public:
    // One group of fixtures that look alike. The symbol and the names point into the fixtures, so
    // a look must not outlive them or a change of their names. The set drops repeated names and
    // keeps them sorted.
    struct Look {
        const PlotSymbol* symbol;
        Color outline, solid;
        uint32_t count = 0;
        std::set<std::u32string_view> names;
    };

    explicit SymbolCollector(const FilterSet* layerSet) : layerSet(layerSet) {}

    bool VisitFixture(Fixture& fixture) override {
        // Without a layer set every fixture that has a symbol counts.
        if (!fixture.PlotSymbol || (layerSet && !fixture.IsInLayerSet(*layerSet)))
            return true;
        // A fixture without a layer gets a black outline on white, and so shares a look with
        // fixtures whose layer has just these colours.
        const Color outline = fixture.Layer ? fixture.Layer->PaperColor : Color{0, 0, 0, 255};
        const Color solid =
            fixture.Layer ? fixture.Layer->PaperSolidColor : Color{255, 255, 255, 255};
        // The stored number is the index that a new look is about to get, so the third one gets 2.
        // A known key keeps its index. An index stays valid when Looks grows, which a pointer
        // would not. The library identifier is the key, so separate symbol objects with the same
        // identifier fall together.
        const auto [place, isNew] = places.try_emplace(
            {fixture.PlotSymbol->LibraryIdentifier, outline.ToArgb(), solid.ToArgb()},
            Looks.size());
        if (isNew)
            Looks.push_back({fixture.PlotSymbol.Get(), outline, solid});
        Look& look = Looks[place->second];
        ++look.count;
        look.names.insert(fixture.Name->View());
        return true;
    }

    std::vector<Look> Looks;  // as they first occur

private:
    const FilterSet* const layerSet;
    std::map<std::tuple<Core::Types::Uuid, uint32_t, uint32_t>, size_t> places;
};

std::unique_ptr<Entry> MakeEntry(const SymbolCollector::Look& look, Project* project) {
    std::u32string names;
    // The separator is empty for the first name only: "A" and "B" give "A, B". As the set is
    // sorted, the same names give the same text whatever the order of the fixtures, and
    // IsAboutTheSame depends on that.
    for (std::u32string_view separator; const std::u32string_view name : look.names) {
        names.append(separator).append(name);
        separator = U", ";
    }
    auto entry = std::make_unique<Entry>(project);
    // The look only points at the symbol of a fixture, so the entry gets a clone to own.
    entry->PlotSymbol.Set(look.symbol->Clone(project), false);
    entry->OutlineColor.Edit() = look.outline;
    entry->SolidColor.Edit() = look.solid;
    entry->Count.Edit() = look.count;
    entry->NamesText.Edit() = entry->CustomText.Edit() = String::FromUtf32(names);
    return entry;
}

// Count is left out, so an entry that goes from 3 fixtures to 5 still finds its former self and
// keeps its label.
bool IsAboutTheSame(const Entry& a, const Entry& b) {
    return a.PlotSymbol->LibraryIdentifier == b.PlotSymbol->LibraryIdentifier &&
           a.OutlineColor.Get() == b.OutlineColor.Get() &&
           a.SolidColor.Get() == b.SolidColor.Get() && a.NamesText.Get() == b.NamesText.Get();
}

// The oldest files name a symbol of the library by its number.
std::unique_ptr<PlotSymbol> ReadSymbol(ProjectDeserializationContext& context,
                                       const Core::IO::BlockTree& entry, Project* project) {
    std::unique_ptr<PlotSymbol> symbol;
    // Children that are not symbols read as null and are passed over. If several are symbols, the
    // last one counts.
    for (const auto& child : entry.GetChildren()) {
        if (auto read = PlotSymbol::DeserializeBlockTree(context, *child, project))
            symbol = std::move(read);
    }
    uint32_t type = 0;
    // The number is looked at only when no child was a symbol. Null comes back when there is
    // neither, or when the number is unknown, and VisitRecord turns that into an error.
    if (symbol || !entry.ReadUInt32(context, U"SymbolType", type))
        return symbol;
    const PlotSymbol* known = PlotSymbol::CreateFromLegacyType(type);
    return known ? known->Clone(project) : nullptr;
}

}  // namespace

Entry::SymbolConfiguration(Project* project)
    : RecordedItem(project, NodeType::PlotSymbolKeyConfiguration) {}

RecordVisitor::TaggedForm Entry::GetTaggedForm(const ProjectDeserializationContext& context) {
    return {.version = context.Version};
}

void Entry::VisitRecord(RecordVisitor& record) {
    // An entry without a symbol must not get into a key, as Accept and IsAboutTheSame dereference
    // it without a check.
    if (!record.IsTagged())
        record.VisitPart(PlotSymbol);
    else if (!PlotSymbol.Set(ReadSymbol(record.GetReading(), record.GetElement(), GetProject()),
                             false))
        record.GetReading().SetError();
    record.Visit(OutlineColor, U"OutlineColor");
    record.Visit(SolidColor, U"SolidColor");
    if (record.Has(firstVersionWithFifthDisplayOption)) {
        record.Visit(DisplayOption);
    } else {
        // Before counts, the numbers were one lower: a stored 0 is read as option 1, and option 3
        // is written as 2. Option 0 did not exist then and is written like option 1. Versions
        // between the two limits use the same numbers as now, but end at 3, so option 4 is written
        // as 3.
        const uint32_t shift = !record.Has(firstVersionWithCounts);
        uint32_t stored = shift ? std::max(uint32_t(DisplayOption.Get()), 1u) - 1
                                : uint32_t(std::min(DisplayOption.Get(), 3));
        record.Visit(stored, U"DisplayOption");
        // When writing, the option must stay as it is, since the stored number may have been
        // limited for the older form.
        if (record.SetsValues())
            DisplayOption.Edit() = int32_t(stored + shift);
    }
    if (record.Has(firstVersionWithCounts))
        record.Visit(Count);
    record.Visit(NamesText, U"NamesText");
    record.Visit(CustomText, U"CustomText");
}

PlotSymbolKey::PlotSymbolKey(Plot& owner, const Placement& placement)
    : PlotKey(owner, NodeType::PlotSymbolKey, Kinds::SymbolKey, placement) {}

// The layer set is not drawn itself. It shows only through the entries that are made from it.
bool PlotSymbolKey::ChangesLooks(PropertyChange change) const {
    return !change.IsOneOf(LayerSet) && PlotKey::ChangesLooks(change);
}

void PlotSymbolKey::NotifyPropertyChanged(PropertyChange change) {
    // A replayed change does not refresh, since the entries that were recorded with it come back
    // by themselves. Otherwise the new entries go into the undo record just when the change of the
    // layer set does. The refresh comes first, so the base class is notified with the new entries
    // in place.
    if (IsAttached() && change.id == LayerSet.GetId() && !change.replayed)
        RefreshSymbolsFromProject(change.recorded);
    PlotKey::NotifyPropertyChanged(change);
}

void PlotSymbolKey::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    PlotKey::NotifyChildPropertyChanged(child, change);
    if (!IsAttached() || child.GetType() != NodeType::PlotSymbolKeyConfiguration)
        return;
    const auto& entry = static_cast<const Entry&>(child);
    // A change of the count or the symbol alone is not passed on.
    if (change.IsOneOf(entry.OutlineColor, entry.SolidColor, entry.DisplayOption, entry.NamesText,
                       entry.CustomText))
        NotifyPropertyChanged(change.WithId(itemChanged));
}

void PlotSymbolKey::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitPlotSymbolKey(*this))
        PlotKey::Accept(visitor);
    // The symbols are visited even when the visitor has dealt with the key itself.
    for (const Entry* entry : SymbolConfigurations)
        visitor.VisitPlotSymbol(*entry->PlotSymbol.Get());
}

void PlotSymbolKey::RefreshSymbolsFromProject(bool recordUndo) {
    const DocumentWriteTransactionLock lock(GetDocument());
    SymbolCollector collector(LayerSet.Get());
    GetProject()->Accept(collector, true);
    // Looks with equal counts stay in the order in which the project first shows them, so they do
    // not change places from one refresh to the next.
    std::ranges::stable_sort(collector.Looks, std::greater(), &SymbolCollector::Look::count);

    std::vector<std::unique_ptr<Entry>> entries;
    for (const SymbolCollector::Look& look : collector.Looks) {
        Entry& entry = *entries.emplace_back(MakeEntry(look, GetProject()));
        // This must come before the old entries are removed below, as the label and its option are
        // taken from them.
        if (const Entry* former = SymbolConfigurations.Find(
                [&](const Entry& other) { return IsAboutTheSame(entry, other); })) {
            entry.DisplayOption.Edit() = former->DisplayOption;
            entry.CustomText.Edit() = former->CustomText;
        }
    }
    while (!SymbolConfigurations.IsEmpty())
        recordUndo ? SymbolConfigurations.RemoveAt(0) : SymbolConfigurations.DeleteAt(0);
    for (auto& entry : entries) {
        if (recordUndo)
            SymbolConfigurations.Add(std::move(entry));
        else
            SymbolConfigurations.AddWithoutUndo(std::move(entry));
    }
}

void PlotSymbolKey::VisitRecord(PlotRecord& record) {
    VisitLayerSet(record);
    record.VisitList(SymbolConfigurations);
    VisitTitle(record);
    VisitText(record);
}

}  // namespace Model::Plots
