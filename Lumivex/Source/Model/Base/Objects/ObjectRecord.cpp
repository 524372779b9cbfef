/*
 * Writes the base record of an object to a stream and reads it back from a stream or a block tree.
 * The same Visit functions serve both directions, so the order of their calls is the layout of the
 * record: placement with the plot adjustments, then the scene states, then the settings. The
 * version in the context decides which parts exist and whether a value is the object's own or the
 * one in force. Values that need conversion go through local variables, which are stored in the
 * properties only when reading.
 */
#include <memory>
#include <utility>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Objects/Object.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/Scene.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

// What files hold of every object. Since version
//
//   2024000004   the states of all scenes; before, the scenes hold them, and the object has what is
//                in force in the current one
//   2022000020   InheritedText
//   2022000002   groups have this record too

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;

void Object::SceneState::VisitFields(RecordVisitor&& fields) {
    fields.Visit(Identifier);
    fields.Visit(SceneIdentifier);
    fields.Visit(Hidden);
    fields.Visit(Transformation);
    // A matrix that was read may be unusable, so it is checked before anything can place the
    // object with it.
    if (fields.SetsValues())
        Transformation.Edit().ResetIfInvalid();
}

// A prefix goes in front of each tag, so that "A" gives "APlotTopTransformation"; without one the
// tags stay as they are.
void Object::VisitPlotTransformations(RecordVisitor& fields, const String& prefix) {
    const auto visit = [&](DocumentProperty<Matrix4f>& matrix, const String& tag) {
        fields.Visit(
            matrix,
            prefix.IsEmpty()
                ? tag
                : String::Formatter(U"{0}{1}").AddArgument(prefix).AddArgument(tag).ToString());
        // A bad adjustment falls back to the default matrix on its own and does not count as a
        // repaired placement.
        if (fields.SetsValues() && !matrix.Get().IsFinite())
            matrix.Edit() = {};
    };
    visit(PlotTopTransformation, U"PlotTopTransformation");
    visit(PlotFrontTransformation, U"PlotFrontTransformation");
    visit(PlotSectionTransformation, U"PlotSectionTransformation");
}

// True when the stored placement was unusable.
bool Object::VisitPlacement(RecordVisitor& fields) {
    // Older files have room for one placement only, so they get the one in force in the current
    // scene. When reading, this is just the starting value that Visit replaces.
    Matrix4f placement = fields.GetVersion() < firstVersionWithStatesInObjects
                             ? GetSceneTransformation()
                             : Transformation;
    fields.Visit(placement, U"Transformation");
    VisitPlotTransformations(fields);
    if (fields.IsWriting())
        return false;
    const bool repaired = placement.ResetIfInvalid();
    Transformation.Edit() = placement;
    return repaired;
}

void Object::VisitSettings(RecordVisitor& fields) {
    // A file of version 2023000000, for example, gets the object's own IncludeInScenes, but the
    // hidden state of the current scene. Before groups had records, members write the effective
    // flag, as their group cannot store it.
    const bool holdsSceneStates = fields.GetVersion() >= firstVersionWithStatesInObjects;
    const bool groupsHaveSettings = fields.GetVersion() >= firstVersionWithGroupRecords;
    Uuid layer = Layer ? Layer->Identifier : Uuid();
    Uuid motionFixture = MotionFixture ? MotionFixture->Identifier : Uuid();
    bool includeInScenes = groupsHaveSettings ? IncludeInScenes : GetEffectiveIncludeInScenes();
    bool hidden = holdsSceneStates ? Hidden : GetSceneHidden();

    fields.Visit(layer, U"Layer");
    fields.Visit(motionFixture, U"MotionFixture");
    fields.Visit(includeInScenes, U"IncludeInScenes");
    fields.Visit(hidden, U"Hidden");
    fields.Visit(AffectsLight, U"AffectsLight");
    fields.Visit(Unit, U"Unit");
    fields.Visit(Note, U"Note");
    if (fields.GetVersion() >= firstVersionWithInheritedText)
        fields.Visit(InheritedText);

    if (fields.IsWriting())
        return;
    // The layer is looked up at once, so the project's layers must be there before its objects are
    // read. Without a project or with a nil identifier, Layer stays as it was.
    if (const Project* project = GetProject(); project && !layer.IsNil())
        Layer.Set(project->Layers.Find([&](const auto& l) { return l.Identifier == layer; }),
                  false);
    PendingMotionFixture = motionFixture;
    IncludeInScenes.Edit() = includeInScenes;
    Hidden.Edit() = hidden;
}

void Object::SerializeSceneStates(ProjectSerializationContext& context,
                                  Core::IO::StreamWriter& writer) {
    // DeserializeSceneStates has the same condition; if the two differed, the reader would take
    // the settings for a count.
    if (context.Version < firstVersionWithStatesInObjects)
        return;
    writer.WriteUInt32(SceneStates.GetCount());
    for (SceneState* state : SceneStates)
        state->VisitFields(RecordVisitor(context, writer));
}

void Object::DeserializeSceneStates(ProjectDeserializationContext& context,
                                    Core::IO::StreamReader& reader) {
    if (context.Version < firstVersionWithStatesInObjects)
        return;
    // The reader is tested before each state, so a damaged count cannot keep the loop running past
    // the end of the data.
    for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader); --left) {
        // The nil scene identifier is a placeholder that VisitFields fills in.
        auto state = std::make_unique<SceneState>(GetProject(), Uuid());
        state->VisitFields(RecordVisitor(context, reader));
        SceneStates.AddWithoutUndo(std::move(state));
    }
}

void Object::SerializeRecord(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    // Not even the part of ProjectItem is written for a group in such a file.
    if (Kind == ObjectKind::Group && context.Version < firstVersionWithGroupRecords)
        return;
    ProjectItem::Serialize(writer);
    RecordVisitor fields(context, writer);
    VisitPlacement(fields);
    SerializeSceneStates(context, writer);
    VisitSettings(fields);
}

void Object::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    if (!CanSerialize(context))
        return;
    const bool isGroup = Kind == ObjectKind::Group;
    // Old files begin with a flag for groups: a group writes 1 and no kind, a truss writes 0, then
    // its kind 6 and its record. Newer files begin with the kind.
    if (context.Version < firstVersionWithGroupRecords)
        writer.WriteUInt32(isGroup);
    if (context.Version >= firstVersionWithGroupRecords || !isGroup)
        writer.WriteUInt32(static_cast<uint32_t>(Kind));
    SerializeRecord(context, writer);
}

void Object::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                         const IdentifierPolicy& policy, bool* repaired) {
    ProjectItem::Deserialize(context, reader, policy);
    RecordVisitor fields(context, reader);
    // The placement is visited first, so it is read even when the caller passes no pointer. The
    // flag is never set to false here, which leaves its initial value to the caller.
    if (VisitPlacement(fields) && repaired)
        *repaired = true;
    DeserializeSceneStates(context, reader);
    VisitSettings(fields);
    context.HasFailedWith(reader);
}

void Object::DeserializeBlockTree(ProjectDeserializationContext& context,
                                  const Core::IO::BlockTree& element,
                                  const IdentifierPolicy& policy, bool* repaired) {
    ProjectItem::DeserializeBlockTree(context, element, policy);
    RecordVisitor fields(context, element);
    if (VisitPlacement(fields) && repaired)
        *repaired = true;
    // Here the states come from the data of the scenes, found by scene and object identifier, so
    // the scenes must already be in the project. A scene without data for this object gets no
    // entry, and Transformation and Hidden apply there.
    if (const Project* project = GetProject()) {
        for (const Scene* scene : project->Scenes) {
            if (const auto* state = context.FindSceneData(scene->Identifier, Identifier)) {
                Matrix4f placement = state->Transformation;
                placement.ResetIfInvalid();
                AddSceneState(scene->Identifier, state->Hidden, placement, false);
            }
        }
    }
    VisitSettings(fields);
}

}  // namespace Model::Base
