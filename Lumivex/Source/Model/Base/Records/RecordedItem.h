#pragma once

#include <memory>

#include "Model/Base/Project/ProjectItem.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

// Base of an item that lists its record in VisitRecord: the functions that follow from the list.
// `elementName` is what tagged files call such an item; one without it is newer than they are.
//
//   class Layer final : public RecordedItem<Layer> {
//   public:
//       static constexpr Core::Types::String elementName = U"Layer";
//       void VisitRecord(RecordVisitor& record);
template <typename Item, typename Base = ProjectItem>
class RecordedItem : public Base {
public:
    using Base::Base;

    std::unique_ptr<Item> Clone(Project* target) const {
        auto copy = std::make_unique<Item>(target);
        RecordVisitor record(*copy, *this);
        copy->VisitRecord(record);
        return copy;
    }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
        RecordVisitor record(context, writer);
        static_cast<Item&>(*this).VisitRecord(record);
    }
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<Item> Deserialize(ProjectDeserializationContext& context,
                                             Core::IO::StreamReader& reader, Project* project) {
        return ReadNode<Item>(project, context, reader);
    }
    // Classes that tagged files have name theirs.
    static constexpr Core::Types::String elementName = nullptr;
    // Classes that are read otherwise have a function of their own.
    static RecordVisitor::TaggedForm GetTaggedForm(const ProjectDeserializationContext&) {
        return {};
    }
    // Null also for an element of another name.
    static std::unique_ptr<Item> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                      const Core::IO::BlockTree& element,
                                                      Project* project) {
        if (Item::elementName.IsNull() || element.GetName() != Item::elementName)
            return nullptr;
        return ReadNode<Item>(project, context, element, Item::GetTaggedForm(context));
    }
};

}  // namespace Model::Base
