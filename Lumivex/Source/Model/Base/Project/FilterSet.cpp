/*
 * Keeps a set of items as records of their identifiers, adds to it without duplicates, and reads
 * and writes it.
 */
#include "Model/Base/Project/FilterSet.h"

#include "Model/Base/Document/Document.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::Uuid;

constexpr uint32_t firstVersionWithIncludeNewLayers = 2024000022;

FilterSet::ItemRecord::ItemRecord(Project* project, const Uuid& item)
    : RecordedItem(project, NodeType::FilterSetItemRecord), Item(item) {}

void FilterSet::ItemRecord::VisitRecord(RecordVisitor& record) {
    record.Visit(Item, U"Identifier");
}

FilterSet::FilterSet(Project* project) : RecordedItem(project, NodeType::FilterSet) {}

bool FilterSet::Contains(const DocumentNode& item) const {
    return Items.Find([&](const ItemRecord& r) { return r.Item == item.Identifier; }) != nullptr;
}

void FilterSet::AddItem(const DocumentNode& item, bool recordUndo) {
    // Without this test an item added twice would have two records.
    if (Contains(item))
        return;
    auto record = std::make_unique<ItemRecord>(GetProject(), item.Identifier);
    if (recordUndo)
        Items.Add(std::move(record));
    else
        Items.AddWithoutUndo(std::move(record));
}

void FilterSet::IncludeInFlaggedSets(DocumentNodeList<FilterSet>& sets, const DocumentNode& item) {
    // Held over the whole loop, so that the additions to all the sets are made under one lock.
    const DocumentWriteTransactionLock lock(sets.GetOwner().GetDocument());
    for (FilterSet* set : sets) {
        if (set->IncludeNewLayers)
            set->AddItem(item, true);
    }
}

void FilterSet::VisitRecord(RecordVisitor& record) {
    record.Visit(Identifier, U"Identifier");
    record.Visit(Name, U"Name");
    record.Visit(DMXControlSlot, U"DMXControlSlot");
    // An older file has no such value, so the property keeps its default, true, and the set goes
    // on to take in new layers.
    if (record.Has(firstVersionWithIncludeNewLayers))
        record.Visit(IncludeNewLayers);
    record.VisitList(Items);
}

}  // namespace Model::Base
