#pragma once

#include "Model/Base/Objects/Object.h"

namespace Model::Base {

// A point of a measure or a snapper that the user drags on its own. It has its place in the scene
// itself, not in its owner, and follows the owner's layer and scene mode.
class Handle : public Object {
public:
    void Attach(DocumentNode* newParent, bool replayed, bool silent) override;
    // Only its placements: files know no identifier of it.
    void SerializeRecord(ProjectSerializationContext& context,
                         Core::IO::StreamWriter& writer) override;
    void Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    // From the element of the owner.
    void DeserializeBlockTree(ProjectDeserializationContext& context,
                              const Core::IO::BlockTree& element, const Core::Types::String& tag);

    // The owner passes its own news on with this.
    void FollowOwner(PropertyChange change);

    // No scene means the current one.
    Core::Types::Composite::Vector3f GetPosition(const Scene* scene = nullptr) const {
        return GetSceneTransformation(scene).GetTranslation();
    }
    // Of the marks that are drawn at such points, in metres.
    static float GetMarkSize(const Plots::PlotStyle* style);

protected:
    Handle(Object& owner, ObjectKind kind, NodeType type);

private:
    const Object& owner;
};

}  // namespace Model::Base
