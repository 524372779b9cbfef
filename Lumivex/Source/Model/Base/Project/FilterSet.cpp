#include "Model/Base/Project/FilterSet.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Types::Uuid;

constexpr uint32_t firstVersionWithIncludeNewLayers = 2024000022;

FilterSet::ItemRecord::ItemRecord(Project* project, const Uuid& item)
    : ProjectItem(project, NodeType::FilterSetItemRecord), Item(item) {}

FilterSet::FilterSet(Project* project) : ProjectItem(project, NodeType::FilterSet) {}

bool FilterSet::Contains(const DocumentNode& item) const {
    return Items.Find([&](const ItemRecord& r) { return r.Item == item.Identifier; }) != nullptr;
}

void FilterSet::AddItem(const DocumentNode& item, bool recordUndo) {
    if (Contains(item))
        return;
    auto record = std::make_unique<ItemRecord>(GetProject(), item.Identifier);
    if (recordUndo)
        Items.Add(std::move(record));
    else
        Items.AddWithoutUndo(std::move(record));
}

void FilterSet::IncludeInFlaggedSets(DocumentNodeList<FilterSet>& sets, const DocumentNode& item) {
    const DocumentWriteTransactionLock lock(sets.GetOwner().GetDocument());
    for (FilterSet* set : sets) {
        if (set->IncludeNewLayers)
            set->AddItem(item, true);
    }
}

void FilterSet::VisitFields(FieldVisitor&& fields) {
    fields.Visit(Identifier, U"Identifier");
    fields.Visit(Name, U"Name");
    fields.Visit(DMXControlSlot, U"DMXControlSlot");
    if (fields.GetVersion() >= firstVersionWithIncludeNewLayers)
        fields.Visit(IncludeNewLayers);
}

void FilterSet::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    VisitFields(FieldWriter(writer, context.Version));
    writer.WriteUInt32(Items.GetCount());
    for (const ItemRecord* record : Items)
        writer.WriteUuid(record->Item);
}

std::unique_ptr<FilterSet> FilterSet::Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader,
                                                  Project* project) {
    auto set = std::make_unique<FilterSet>(project);
    set->VisitFields(FieldReader(reader, context.Version));
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left)
        set->Items.AddWithoutUndo(std::make_unique<ItemRecord>(project, reader.ReadUuid()));
    return context.HasFailedWith(reader) ? nullptr : std::move(set);
}

std::unique_ptr<FilterSet> FilterSet::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& element,
                                                           Project* project) {
    if (element.GetName() != U"LayerSet")
        return nullptr;
    auto set = std::make_unique<FilterSet>(project);
    set->VisitFields(TaggedFieldReader(context, element));
    element.ForEachChildNamed(U"LayerRecord", [&](const Core::IO::BlockTree& child) {
        Uuid item;
        child.ReadUuid(context, U"Identifier", item);
        set->Items.AddWithoutUndo(std::make_unique<ItemRecord>(project, item));
        return !context.HasFailed();
    });
    return context.HasFailed() ? nullptr : std::move(set);
}

}  // namespace Model::Base
