#include "Model/Base/Records/ProjectDeserializationContext.h"

#include "Core/IO/StreamReader.h"

namespace Model::Base {

using Core::Types::Uuid;

bool ProjectDeserializationContext::HasFailedWith(const Core::IO::StreamReader& reader) {
    if (reader.HasFailed())
        SetError();
    return HasFailed();
}

void ProjectDeserializationContext::AddSceneData(const Uuid& scene,
                                                 std::span<const SceneObjectState> states) {
    const auto [data, isFirst] = sceneData.try_emplace(scene);
    for (const SceneObjectState& state : states) {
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

}  // namespace Model::Base
