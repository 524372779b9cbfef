#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// A named choice of layers and other items. It knows them by their identifiers, so that a deleted
// one that comes back is still in it.
class FilterSet final : public RecordedItem<FilterSet> {
public:
    class ItemRecord final : public RecordedItem<ItemRecord> {
    public:
        explicit ItemRecord(Project* project, const Core::Types::Uuid& item = {});

        static constexpr Core::Types::String elementName = U"LayerRecord";
        void VisitRecord(RecordVisitor& record);

        Core::Types::Uuid Item;
    };

    explicit FilterSet(Project* project);

    bool Contains(const DocumentNode& item) const;
    void AddItem(const DocumentNode& item, bool recordUndo);  // unless it is there

    // For whoever creates an item: puts it into all sets that want new ones, with undo.
    static void IncludeInFlaggedSets(DocumentNodeList<FilterSet>& sets, const DocumentNode& item);

    static constexpr Core::Types::String elementName = U"LayerSet";
    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Core::Types::String> Name{this, 0x140001};
    DocumentProperty<bool> IncludeNewLayers{this, 0x140004, true};
    DocumentProperty<int32_t> DMXControlSlot{this, 0x140002};
    static constexpr uint32_t itemsId = 0x140003;
    DocumentNodeList<ItemRecord> Items{this, itemsId};
};

}  // namespace Model::Base
