#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Project/ProjectItem.h"

namespace Model::Base {

class Fixture;
class ProjectDeserializationContext;
class ProjectSerializationContext;

// Fixtures in an order, as consoles group them. A fixture may be in several groups; when it is
// deleted it leaves them, and undo brings it back to its places.
class FixtureGroup final : public ProjectItem {
public:
    class FixtureEntry final : public ProjectItem {
    public:
        FixtureEntry(Project* project, Base::Fixture& fixture);

        DocumentNodeReferenceProperty<Base::Fixture> Fixture{this, 0x4A0001};
    };

    explicit FixtureGroup(Project* project);

    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // After the fixtures. Null, and a failed context, when the data is damaged.
    static std::unique_ptr<FixtureGroup> Deserialize(ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader,
                                                     Project* project);

    DocumentProperty<int32_t> Number{this, 0x490001};
    DocumentProperty<Core::Types::String> Name{this, 0x490002};
    DocumentNodeList<FixtureEntry> Entries{this, 0x490003};
};

}  // namespace Model::Base
