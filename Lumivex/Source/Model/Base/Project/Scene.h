#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// One arrangement of the project's objects, which keep their places in it themselves.
class Scene final : public RecordedItem<Scene> {
public:
    explicit Scene(Project* project);

    static constexpr Core::Types::String elementName = U"Scene";
    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Core::Types::String> Name{this, 0x150001};
    DocumentProperty<int32_t> DMXControlSlot{this, 0x150002};

private:
    // Of older files, which keep the places of all objects with the scene.
    void WriteObjectStates(RecordVisitor& record) const;
    void ReadObjectStates(RecordVisitor& record) const;
};

}  // namespace Model::Base
