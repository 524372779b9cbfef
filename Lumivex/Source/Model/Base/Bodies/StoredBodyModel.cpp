/*
 * Shares equal meshes between the objects of a project, and keeps that sharing in files. A request
 * looks in the project's store first, by hash and then by a test of the mesh itself, because
 * different meshes can have the same hash; after a miss it makes a new handle and offers the mesh
 * to the store. Handles with a Store give their entry back when they die. In files the first mesh
 * with a hash is written whole, and equal ones after it as that hash, which the context's table
 * resolves on reading.
 */
#include "Model/Base/Bodies/StoredBodyModel.h"

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/BodyModelKey.h"
#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::Ref;

namespace {

BodyModelStore* GetStore(Project* project) {
    return project ? project->GetBodyModelStore() : nullptr;
}

// Only what the file holds: the same number in the store may stand for anything.
Ref<StoredBodyModel> FindInFile(const ProjectDeserializationContext& context, uint32_t hash) {
    const auto found = context.BodyModels.find(hash);
    return found == context.BodyModels.end() ? nullptr : found->second;
}

// Shares a model just read and makes it known to later references. `try_emplace` keeps the first
// model of a hash, the same one that Write means by a reference. A null model stays null and is
// not listed.
Ref<StoredBodyModel> TakeFromFile(ProjectDeserializationContext& context,
                                  const Ref<BodyModel>& model, Project* project) {
    const Ref<StoredBodyModel> stored = StoredBodyModel::FindOrCreate(model, project);
    if (stored)
        context.BodyModels.try_emplace(model->ContentHash, stored);
    return stored;
}

}  // namespace

StoredBodyModel::StoredBodyModel(uint32_t hash, Ref<const BodyModel> model, BodyModelStore* store)
    : Hash(hash), Model(std::move(model)), Store(store) {}

// Balances the Find or Add of the store that this handle came from. A private handle has no entry
// there, and removing its hash could hit the mesh of another.
StoredBodyModel::~StoredBodyModel() {
    if (Store)
        Store->Remove(Hash);
}

// Null without a project or a match. A hit makes a new handle around the shared mesh, with its own
// Remove to come.
Ref<StoredBodyModel> StoredBodyModel::Find(uint32_t hash, Project* project,
                                           const std::function<bool(const BodyModel&)>& isWanted) {
    BodyModelStore* const store = GetStore(project);
    const Ref<const BodyModel> model = store ? store->Find(hash, isWanted) : nullptr;
    return model ? new StoredBodyModel(hash, model, store) : nullptr;
}

// When the store does not accept the mesh, the handle gets no Store and so stays private, yet
// remains usable.
Ref<StoredBodyModel> StoredBodyModel::Create(uint32_t hash, const Ref<const BodyModel>& model,
                                             Project* project) {
    BodyModelStore* const store = GetStore(project);
    return new StoredBodyModel(hash, model, store && store->Add(hash, model) ? store : nullptr);
}

Ref<StoredBodyModel> StoredBodyModel::FindOrCreate(const Ref<const BodyModel>& model,
                                                   Project* project) {
    if (!model)
        return nullptr;
    const auto isEqual = [&](const BodyModel& other) { return model->HasSameContent(other); };
    if (auto found = Find(model->ContentHash, project, isEqual))
        return found;
    return Create(model->ContentHash, model, project);
}

// Looks up by the hash of the parameters, not of the content, so a hit saves the whole build.
Ref<StoredBodyModel> StoredBodyModel::FindOrBuild(
    const BodyModelKey& key, Project* project,
    const std::function<void(BodyModelBuilder&)>& build) {
    const auto hasKey = [&](const BodyModel& model) { return model.Parameters == key.Words; };
    if (auto found = Find(key.Hash, project, hasKey))
        return found;
    BodyModelBuilder builder;
    build(builder);
    // Later calls compare these words with their key, so without them the mesh would never be
    // found again.
    builder.Model->Parameters = key.Words;
    return Create(key.Hash, builder.Finish(), project);
}

Ref<StoredBodyModel> StoredBodyModel::CopyToProject(const Ref<StoredBodyModel>& stored,
                                                    Project* project) {
    // Also covers a private handle when there is no project or store: both sides are null then.
    if (!stored || stored->Store == GetStore(project))
        return stored;
    const auto isEqual = [&](const BodyModel& other) {
        return stored->Model->HasSameContent(other);
    };
    if (auto found = Find(stored->Hash, project, isEqual))
        return found;
    // The copy keeps the hash of the original, which may come from a key, so it is found in the
    // new store under the same number.
    return Create(stored->Hash, stored->Model->CreateCopy(project), project);
}

void StoredBodyModel::Write(ProjectSerializationContext& context,
                            Core::IO::StreamWriter& writer) const {
    // Computes the hash once for each model in a file, for the version being written. It can
    // differ from the member Hash, which may belong to a key.
    const auto [known, isUnknown] = context.BodyModelHashes.try_emplace(Model.Get());
    if (isUnknown)
        known->second = Model->ComputeHash(context.Version);
    const uint32_t hash = known->second;
    // A reference means the first model of the file with that hash.
    const auto [first, isFirst] = context.WrittenBodyModels.try_emplace(hash, Model.Get());
    // Say A and B differ but both hash to 7: A is written whole, B too, and a later A becomes a
    // reference to 7. The content check keeps B from turning into A on reading. A private model is
    // written whole each time.
    const bool isReference = Store && !isFirst && first->second->HasSameContent(*Model);
    writer.WriteUInt8(isReference);
    if (isReference)
        writer.WriteUInt32(hash);
    else
        Model->Write(context, writer);
}

// The flag decides between a lookup and a whole model. A hash that has not occurred in the file
// gives null.
Ref<StoredBodyModel> StoredBodyModel::Read(ProjectDeserializationContext& context,
                                           Core::IO::StreamReader& reader, Project* project) {
    if (reader.ReadUInt8() != 0)
        return FindInFile(context, reader.ReadUInt32());
    return TakeFromFile(context, BodyModel::Read(context, reader, project), project);
}

Ref<StoredBodyModel> StoredBodyModel::ReadBlockTree(ProjectDeserializationContext& context,
                                                    const BlockTree& parent, Project* project,
                                                    const Core::Types::String& modelName,
                                                    const Core::Types::String& hashName) {
    if (uint32_t hash = 0; parent.ReadUInt32(context, hashName, hash)) {
        // A hash that is not known yet is no failure, as the model itself may follow beside it.
        if (auto found = FindInFile(context, hash))
            return found;
    }
    const BlockTree* element = parent.FindChild(modelName);
    if (!element)
        return nullptr;
    return TakeFromFile(context, BodyModel::ReadBlockTree(context, *element, project), project);
}

// Has to run before the objects that name these models. Entries lacking a hash or a model are
// skipped.
void StoredBodyModel::ReadStoreElement(ProjectDeserializationContext& context,
                                       const BlockTree& element, Project* project) {
    element.ForEachChildNamed(U"BodyModelReference", [&](const BlockTree& entry) {
        const BlockTree* model = entry.FindChild(U"BodyModel");
        // Filed under the number that the file states, not under the computed hash, since the
        // objects refer to the former. If a number repeats, the later entry replaces the earlier.
        if (uint32_t hash = 0; entry.ReadUInt32(context, U"BodyModelHash", hash) && model)
            context.BodyModels[hash] =
                FindOrCreate(BodyModel::ReadBlockTree(context, *model, project), project);
        return !context.HasFailed();
    });
}

}  // namespace Model::Base
