/*
 * Keeps a draggable point on its owner's layer and stores its placement. Attach fetches the layer
 * and FollowOwner keeps it current, but the placement is the handle's own and is not taken from
 * the owner.
 */
#include "Model/Base/Drafting/Handle.h"

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::Composite::Matrix4f;

Handle::Handle(Object& owner, ObjectKind kind, NodeType type)
    : Object(owner.GetProject(), kind, owner.PlotAdjustable, type), owner(owner) {}

// The layer is set first, so that the handle already has it when it is attached.
void Handle::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    Layer.Set(owner.Layer.Get(), false);
    Object::Attach(newParent, replayed, silent);
}

void Handle::FollowOwner(PropertyChange change) {
    if (!IsAttached())
        return;
    if (change.id == Layer.GetId())
        Layer.Set(owner.Layer.Get(), false);
    else if (change.id == sceneModeChanged)
        NotifyPropertyChanged(change);
}

float Handle::GetMarkSize(const Plots::PlotStyle* style) {
    return style ? style->MeasurementSize : Plots::PlotStyle::defaultTextSize;
}

void Handle::SerializeRecord(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    // Versions with states in objects get the base placement followed by the states. For earlier
    // ones, the placement in the current scene is written in its stead.
    const bool holdsSceneStates = context.Version >= firstVersionWithStatesInObjects;
    Matrix4f placement = holdsSceneStates ? Transformation : GetSceneTransformation();
    RecordVisitor(context, writer).Visit(placement);
    SerializeSceneStates(context, writer);
}

void Handle::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    RecordVisitor(context, reader).Visit(Transformation);
    // A matrix from a file may be unusable, so it is checked before anything builds on it.
    Transformation.Edit().ResetIfInvalid();
    DeserializeSceneStates(context, reader);
}

void Handle::DeserializeBlockTree(ProjectDeserializationContext& context,
                                  const Core::IO::BlockTree& element,
                                  const Core::Types::String& tag) {
    RecordVisitor(context, element).Visit(Transformation, tag);
    Transformation.Edit().ResetIfInvalid();
}

}  // namespace Model::Base
