#pragma once

#include <memory>

#include "Model/Base/Objects/Object.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

// Base of an object that lists its record in VisitRecord, as a RecordedItem does. The list begins
// with VisitObject, and a copy has had Assign before.
template <typename T, typename Base = Object>
class RecordedObject : public Base {
public:
    using Base::Base;

    std::unique_ptr<Object> Clone(Project* target) const override {
        auto copy = std::make_unique<T>(target);
        copy->Assign(*this, Object::AssignForClone);
        RecordVisitor record(*copy, *this);
        copy->VisitRecord(record);
        return copy;
    }

    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override {
        RecordVisitor record(context, writer);
        static_cast<T&>(*this).VisitRecord(record);
    }
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<T> Deserialize(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader, Project* project) {
        return ReadNode<T>(project, context, reader);
    }

    // For classes that name their element in tagged files. Null also for an element of another
    // name.
    static std::unique_ptr<T> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& element,
                                                   Project* project) requires requires {
        T::elementName;
    }
    {
        return element.GetName() == T::elementName ? ReadNode<T>(project, context, element)
                                                   : nullptr;
    }
};

}  // namespace Model::Base
