/*
 * Shares models by hash and counts their uses under one mutex; each successful Add and each Find
 * with a result is balanced by one Remove.
 */
#include "Model/Base/Bodies/BodyModelStore.h"

namespace Model::Base {

using Core::Types::Ref;

Ref<const BodyModel> BodyModelStore::Find(uint32_t hash,
                                          const std::function<bool(const BodyModel&)>& isWanted) {
    const std::lock_guard hold(lock);
    const auto found = entries.find(hash);
    // isWanted runs while the lock is held, so it must not call back into this store.
    if (found == entries.end() || !isWanted(*found->second.model))
        return nullptr;
    ++found->second.uses;
    return found->second.model;
}

bool BodyModelStore::Add(uint32_t hash, const Ref<const BodyModel>& model) {
    const std::lock_guard hold(lock);
    // A taken hash keeps its model and count, so a false result owes no Remove.
    return entries.try_emplace(hash, Entry{model, 1}).second;
}

void BodyModelStore::Remove(uint32_t hash) {
    const std::lock_guard hold(lock);
    const auto found = entries.find(hash);
    if (--found->second.uses == 0)
        entries.erase(found);
}

size_t BodyModelStore::GetCount() const {
    const std::lock_guard hold(lock);
    return entries.size();
}

}  // namespace Model::Base
