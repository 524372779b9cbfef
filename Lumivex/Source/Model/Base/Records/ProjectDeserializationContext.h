#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <span>

#include "Core/IO/StreamingContext.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Bodies/MaterialConverter.h"
#include "Model/Base/Bodies/StoredBodyModel.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
}  // namespace Core::IO

namespace Model::Base {

class Fixture;
class Object;
class Project;

// Travels through the reading of a project or of an entry of the library.
class ProjectDeserializationContext : public Core::IO::StreamingContext {
public:
    // Whether this or the reader has failed, which from then on this has too.
    bool HasFailedWith(const Core::IO::StreamReader& reader);

    // An object of any class, with all that it holds. Null, and a failed context, for damaged data
    // and for classes that the program does not know.
    std::unique_ptr<Object> DeserializeObject(Core::IO::StreamReader& reader, Project* project);
    // Likewise for one that must be of this class.
    template <typename T>
    std::unique_ptr<T> DeserializeObject(Core::IO::StreamReader& reader, Project* project) {
        std::unique_ptr<Object> object = DeserializeObject(reader, project);
        T* const wanted = dynamic_cast<T*>(object.get());
        if (!wanted)
            SetError();
        else
            object.release();
        return std::unique_ptr<T>(wanted);
    }
    std::unique_ptr<Object> DeserializeObjectBlockTree(const Core::IO::BlockTree& element,
                                                       Project* project);

    // Older files keep the places of objects in a scene with the scene.
    struct SceneObjectState {
        Core::Types::Uuid Object;
        Core::Types::Composite::Matrix4f Transformation;
        bool Hidden = false;
    };
    // The first data of a scene and the first state of an object count.
    void AddSceneData(const Core::Types::Uuid& scene, std::span<const SceneObjectState> states);
    const SceneObjectState* FindSceneData(const Core::Types::Uuid& scene,
                                          const Core::Types::Uuid& object) const;
    void ForEachSceneData(const Core::Types::Uuid& object,
                          const std::function<void(SceneObjectState&)>& function);
    void CopySceneData(const Core::Types::Uuid& object, const Core::Types::Uuid& heir);

    // Lets go of what a read has collected of its project, which this may outlive.
    void EndRead();

    // A picture that the file only names; null when nobody has it.
    Core::Types::Ref<Core::Imaging::Image> LookUpImage(const Core::Types::Uuid& identifier) const {
        return ImageLookup ? ImageLookup(identifier) : nullptr;
    }

    uint32_t Version = 0;  // of the file that is read
    std::function<Core::Types::Ref<Core::Imaging::Image>(const Core::Types::Uuid&)> ImageLookup;
    // The meshes read so far, by the hashes that the file knows them by. Empty after a read.
    std::map<uint32_t, Core::Types::Ref<StoredBodyModel>> BodyModels;
    MaterialConverter Materials;
    // Likewise the first fixture with each identifier. After a failure they may have been freed.
    std::map<Core::Types::Uuid, Fixture*> Fixtures;
    // What had to be mended in a file that gave two fixtures one identifier.
    uint32_t DuplicateFixtureIdentifiers = 0, DroppedFixtureGroupEntries = 0;

private:
    std::map<Core::Types::Uuid, std::map<Core::Types::Uuid, SceneObjectState>> sceneData;
    uint32_t depth = 0;  // of objects within objects
};

}  // namespace Model::Base
