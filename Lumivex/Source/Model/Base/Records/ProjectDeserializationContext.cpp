/*
 * Holds what a project read collects before it can be used, above all the object states that older
 * files keep with their scenes. AddSceneData fills a map from scene to object to state, and the
 * other scene methods look up, change or duplicate entries in it. EndRead empties the collections.
 */
#include "Model/Base/Records/ProjectDeserializationContext.h"

#include "Core/IO/StreamReader.h"

namespace Model::Base {

using Core::Types::Uuid;

bool ProjectDeserializationContext::HasFailedWith(const Core::IO::StreamReader& reader) {
    // The reader's failure is stored in the context, so later checks of the context alone see it.
    if (reader.HasFailed())
        SetError();
    return HasFailed();
}

void ProjectDeserializationContext::AddSceneData(const Uuid& scene,
                                                 std::span<const SceneObjectState> states) {
    const auto [data, isFirst] = sceneData.try_emplace(scene);
    for (const SceneObjectState& state : states) {
        // A scene that already has data takes nothing from a later call, not even states of
        // objects it lacks.
        if (isFirst)
            data->second.try_emplace(state.Object, state);
    }
}

const ProjectDeserializationContext::SceneObjectState* ProjectDeserializationContext::FindSceneData(
    const Uuid& scene, const Uuid& object) const {
    const auto data = sceneData.find(scene);
    if (data == sceneData.end())
        return nullptr;
    const auto state = data->second.find(object);
    return state == data->second.end() ? nullptr : &state->second;
}

void ProjectDeserializationContext::ForEachSceneData(
    const Uuid& object, const std::function<void(SceneObjectState&)>& function) {
    for (auto& [scene, states] : sceneData) {
        if (const auto state = states.find(object); state != states.end())
            function(state->second);
    }
}

void ProjectDeserializationContext::CopySceneData(const Uuid& object, const Uuid& heir) {
    for (auto& [scene, states] : sceneData) {
        // Replaces any state the heir already has in that scene; scenes without the object are
        // left alone.
        if (const auto state = states.find(object); state != states.end())
            states[heir] = {heir, state->second.Transformation, state->second.Hidden};
    }
}

// Version, ImageLookup and the counts of mended identifiers stay readable afterwards.
void ProjectDeserializationContext::EndRead() {
    BodyModels.clear();
    Materials = {};
    Fixtures.clear();
    sceneData.clear();
}

}  // namespace Model::Base
