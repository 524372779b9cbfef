#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class FieldVisitor;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// One arrangement of the project's objects, which keep their places in it themselves.
class Scene final : public ProjectItem {
public:
    explicit Scene(Project* project);

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer);
    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<Scene> Deserialize(ProjectDeserializationContext& context,
                                              Core::IO::StreamReader& reader, Project* project);
    // Null also for an element of another name.
    static std::unique_ptr<Scene> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                       const Core::IO::BlockTree& element,
                                                       Project* project);

    DocumentProperty<Core::Types::String> Name{this, 0x150001};
    DocumentProperty<int32_t> DMXControlSlot{this, 0x150002};

private:
    void VisitFields(FieldVisitor&& fields);
};

}  // namespace Model::Base
