#pragma once

#include <cstdint>
#include <functional>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

namespace Core::IO {
class BlockTree;
class StreamReader;
class StreamWriter;
}  // namespace Core::IO

namespace Model::Base {

class BodyModel;
class BodyModelBuilder;
class BodyModelStore;
class Project;
class ProjectDeserializationContext;
class ProjectSerializationContext;
struct BodyModelKey;

// A finished mesh as objects hold it: shared with all others of the project that have an equal one.
// Without a project, or when another mesh has its hash, it stays private.
class StoredBodyModel : public Core::ReferenceCounted {
public:
    template <typename T>
    using Ref = Core::Types::Ref<T>;

    // Null for a null model.
    static Ref<StoredBodyModel> FindOrCreate(const Ref<const BodyModel>& model, Project* project);
    // Calls `build`, and finishes the model, only when the project has none with this key.
    static Ref<StoredBodyModel> FindOrBuild(const BodyModelKey& key, Project* project,
                                            const std::function<void(BodyModelBuilder&)>& build);
    // The same handle when it is null or of that project already.
    static Ref<StoredBodyModel> CopyToProject(const Ref<StoredBodyModel>& stored, Project* project);
    ~StoredBodyModel() override;

    // u8 0 and the model, or 1 and its hash alone when the file has it already.
    void Write(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null for damaged data, and without an error for a model that is nowhere to be found.
    static Ref<StoredBodyModel> Read(ProjectDeserializationContext& context,
                                     Core::IO::StreamReader& reader, Project* project);
    // From the children of these names; the hash comes first.
    static Ref<StoredBodyModel> ReadBlockTree(ProjectDeserializationContext& context,
                                              const Core::IO::BlockTree& parent, Project* project,
                                              const Core::Types::String& modelName,
                                              const Core::Types::String& hashName);
    // The element "BodyModelStore" of older files, whose models the objects then name by hash.
    static void ReadStoreElement(ProjectDeserializationContext& context,
                                 const Core::IO::BlockTree& element, Project* project);

    const uint32_t Hash;
    const Ref<const BodyModel> Model;  // never null
    const Ref<BodyModelStore> Store;   // null while it is private

private:
    StoredBodyModel(uint32_t hash, Ref<const BodyModel> model, BodyModelStore* store);

    static Ref<StoredBodyModel> Find(uint32_t hash, Project* project,
                                     const std::function<bool(const BodyModel&)>& isWanted);
    static Ref<StoredBodyModel> Create(uint32_t hash, const Ref<const BodyModel>& model,
                                       Project* project);
};

}  // namespace Model::Base
