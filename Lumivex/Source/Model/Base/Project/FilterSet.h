#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class FieldVisitor;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// A named choice of layers and other items. It knows them by their identifiers, so that a deleted
// one that comes back is still in it.
class FilterSet final : public ProjectItem {
public:
    class ItemRecord final : public ProjectItem {
    public:
        ItemRecord(Project* project, const Core::Types::Uuid& item);

        const Core::Types::Uuid Item;
    };

    explicit FilterSet(Project* project);

    bool Contains(const DocumentNode& item) const;
    void AddItem(const DocumentNode& item, bool recordUndo);  // unless it is there

    // For whoever creates an item: puts it into all sets that want new ones, with undo.
    static void IncludeInFlaggedSets(DocumentNodeList<FilterSet>& sets, const DocumentNode& item);

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<FilterSet> Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<FilterSet> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& element,
                                                           Project* project);

    DocumentProperty<Core::Types::String> Name{this, 0x140001};
    DocumentProperty<bool> IncludeNewLayers{this, 0x140004, true};
    DocumentProperty<int32_t> DMXControlSlot{this, 0x140002};
    static constexpr uint32_t itemsId = 0x140003;
    DocumentNodeList<ItemRecord> Items{this, itemsId};

private:
    void VisitFields(FieldVisitor&& fields);
};

}  // namespace Model::Base
