#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <unordered_map>

#include "Model/Base/Bodies/BodyModel.h"

namespace Model::Base {

// Keeps each mesh of a project once, under a hash of its content or of its parameters. An entry
// goes with its last use. Objects hold meshes through StoredBodyModel, which keeps the store alive:
// steps of the history may outlast the project. All operations are safe on any thread.
class BodyModelStore : public Core::ReferenceCounted {
public:
    // A hash is only a hint: the entry counts when `isWanted` says so. A result counts as a use.
    Core::Types::Ref<const BodyModel> Find(uint32_t hash,
                                           const std::function<bool(const BodyModel&)>& isWanted);
    // The first use. False when the hash is taken.
    bool Add(uint32_t hash, const Core::Types::Ref<const BodyModel>& model);
    void Remove(uint32_t hash);  // one use

    size_t GetCount() const;

private:
    struct Entry {
        Core::Types::Ref<const BodyModel> model;
        uint32_t uses;
    };

    mutable std::mutex lock;
    std::unordered_map<uint32_t, Entry> entries;
};

}  // namespace Model::Base
