#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Drafting/Annotation.h"
#include "Model/Base/Objects/Object.h"

namespace Model::Base {

// Objects that are selected, hidden and moved together. Members keep their places in the scene
// itself; the group's own is a pivot that is set to their centre when the group is made.
class Group : public Object {
public:
    explicit Group(Project* project);

    void NotifyPropertyChanged(PropertyChange change) override;
    std::unique_ptr<Object> Clone(Project* target) const override;
    void Describe(const Core::Types::String& category, uint32_t indent) const override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void BeginAccept(ProjectVisitor& visitor) override;
    void Accept(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor, bool matches) override;
    void EndAccept(ProjectVisitor& visitor) override;
    void WalkParts(Visitor& visitor) override;
    void Assign(const Object& source, uint32_t flags) override;
    // That of the pivot, whatever the members are.
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    // Null, and a failed context, when the data is damaged.
    static std::unique_ptr<Group> Deserialize(ProjectDeserializationContext& context,
                                              Core::IO::StreamReader& reader, Project* project);
    // Null also for an element that is no group.
    static std::unique_ptr<Group> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                       const Core::IO::BlockTree& element,
                                                       Project* project);

    uint32_t CountSelectedMembers() const;  // without those of groups within
    Core::Types::BoundingBox GetMembersExtent() const;
    void CentreOnMembers();  // without undo

    DocumentNodeList<Object> Members{this, 0x020001};
    DocumentNodeProperty<Base::Annotation> Annotation{this, 0x020002};  // there always is one
    DocumentProperty<Core::Types::String> DrawingName{this, 0x020003};  // in drawing exchange
    DocumentProperty<Core::Types::String> DrawingBlockName{this, 0x020004};

private:
    void ForEachLabel(const LabelFunction& function) const override;
    void CompleteOldGroup();

    bool centreOnAttach = false;  // its file has no place for it
};

}  // namespace Model::Base
