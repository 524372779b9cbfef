#include "Model/Base/Project/Scene.h"

#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FieldVisitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using SceneObjectState = ProjectDeserializationContext::SceneObjectState;

namespace {

void VisitState(SceneObjectState& state, FieldVisitor&& fields) {
    fields.Visit(state.Object, U"Identifier");
    fields.Visit(state.Transformation, U"Transformation");
    fields.Visit(state.Hidden, U"Hidden");
}

}  // namespace

Scene::Scene(Project* project) : ProjectItem(project, NodeType::Scene) {}

void Scene::VisitFields(FieldVisitor&& fields) {
    fields.Visit(Identifier, U"Identifier");
    fields.Visit(Name, U"Name");
    fields.Visit(DMXControlSlot, U"DMXControlSlot");
}

void Scene::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    VisitFields(FieldWriter(writer, context.Version));
    Project* const project = GetProject();
    if (context.Version >= firstVersionWithStatesInObjects || !project)
        return;
    std::vector<SceneObjectState> states;
    ObjectVisitor([&](Object& object) {
        // Not of objects that have no identifier in the file, if they are there at all.
        const bool isKnown =
            object.CanSerialize(context) && object.Kind != ObjectKind::Annotation &&
            !object.IsHandle() &&
            (object.Kind != ObjectKind::Group || context.Version >= firstVersionWithGroupRecords);
        if (!isKnown || !object.GetEffectiveIncludeInScenes())
            return;
        if (const Object::SceneState* state = object.FindSceneState(this))
            states.push_back({object.Identifier, state->Transformation, state->Hidden});
    }).Walk(*project);
    writer.WriteUInt32(static_cast<uint32_t>(states.size()));
    for (SceneObjectState& state : states)
        VisitState(state, FieldWriter(writer, context.Version));
}

std::unique_ptr<Scene> Scene::Deserialize(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader, Project* project) {
    auto scene = std::make_unique<Scene>(project);
    scene->VisitFields(FieldReader(reader, context.Version));
    if (context.Version < firstVersionWithStatesInObjects) {
        std::vector<SceneObjectState> states;
        for (uint32_t left = reader.ReadUInt32(); left > 0 && !context.HasFailedWith(reader);
             --left)
            VisitState(states.emplace_back(), FieldReader(reader, context.Version));
        context.AddSceneData(scene->Identifier, states);
    }
    return context.HasFailedWith(reader) ? nullptr : std::move(scene);
}

std::unique_ptr<Scene> Scene::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& element,
                                                   Project* project) {
    if (element.GetName() != U"Scene")
        return nullptr;
    auto scene = std::make_unique<Scene>(project);
    scene->VisitFields(TaggedFieldReader(context, element));
    std::vector<SceneObjectState> states;
    element.ForEachChildNamed(U"ObjectRecord", [&](const Core::IO::BlockTree& child) {
        VisitState(states.emplace_back(), TaggedFieldReader(context, child, 1));
        return !context.HasFailed();
    });
    context.AddSceneData(scene->Identifier, states);
    return context.HasFailed() ? nullptr : std::move(scene);
}

}  // namespace Model::Base
