#include "Model/Base/Project/Scene.h"

#include <vector>

#include "Core/IO/BlockTree.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using SceneObjectState = ProjectDeserializationContext::SceneObjectState;

namespace {

void VisitState(SceneObjectState& state, RecordVisitor& record) {
    record.Visit(state.Object, U"Identifier");
    record.Visit(state.Transformation, U"Transformation");
    record.Visit(state.Hidden, U"Hidden");
}

}  // namespace

Scene::Scene(Project* project) : RecordedItem(project, NodeType::Scene) {}

void Scene::VisitRecord(RecordVisitor& record) {
    record.Visit(Identifier, U"Identifier");
    record.Visit(Name, U"Name");
    record.Visit(DMXControlSlot, U"DMXControlSlot");
    if (record.IsReadingBefore(firstVersionWithStatesInObjects))
        ReadObjectStates(record);
    else if (!record.Has(firstVersionWithStatesInObjects) && GetProject())
        WriteObjectStates(record);
}

void Scene::WriteObjectStates(RecordVisitor& record) const {
    const ProjectSerializationContext& context = record.GetWriting();
    std::vector<SceneObjectState> states;
    ObjectVisitor([&](Object& object) {
        // Not of objects that have no identifier in the file, if they are there at all.
        const bool isKnown =
            object.CanSerialize(context) && object.Kind != ObjectKind::Annotation &&
            !object.IsHandle() &&
            (object.Kind != ObjectKind::Group || record.Has(firstVersionWithGroupRecords));
        if (!isKnown || !object.GetEffectiveIncludeInScenes())
            return;
        if (const Object::SceneState* state = object.FindSceneState(this))
            states.push_back({object.Identifier, state->Transformation, state->Hidden});
    }).Walk(*GetProject());
    record.VisitAll(states, [&](SceneObjectState& state) { VisitState(state, record); });
}

void Scene::ReadObjectStates(RecordVisitor& record) const {
    std::vector<SceneObjectState> states;
    if (record.IsTagged()) {
        record.GetElement().ForEachChildNamed(
            U"ObjectRecord", [&](const Core::IO::BlockTree& child) {
                RecordVisitor state(record.GetReading(), child, {.flagSize = sizeof(uint8_t)});
                VisitState(states.emplace_back(), state);
                return !record.HasFailed();
            });
    } else {
        record.VisitAll(states, [&](SceneObjectState& state) { VisitState(state, record); });
    }
    record.GetReading().AddSceneData(Identifier, states);
}

}  // namespace Model::Base
