#pragma once

#include <memory>
#include <utility>

#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"

namespace Core::Types::Collections {

template <typename K, typename V>
struct ValPtrMapPair : Destructable {
    ValPtrMapPair(K key, V* value, std::unique_ptr<Destructable> owner)
        : key(std::move(key)), value(value), owner(std::move(owner)) {}

    const K key;
    V* const value;
    const std::unique_ptr<Destructable> owner;
};

// A small map from values to objects, in the order in which they were added and searched in that
// order. Keys may repeat: the first one is found.
//
//   for (auto* pair : map) pair->key, pair->value
template <typename K, typename V>
class ValPtrMap : public Destructable {
public:
    using Pair = ValPtrMapPair<K, V>;

    void Add(K key, V* value, std::unique_ptr<Destructable> owner = nullptr) {
        pairs.Add(std::make_unique<Pair>(std::move(key), value, std::move(owner)));
    }
    template <typename U>
    U* Add(K key, std::unique_ptr<U> object) {
        U* value = object.get();
        Add(std::move(key), value, std::move(object));
        return value;
    }
    V* Find(const K& key) const {
        const Pair* pair = FindPair(key);
        return pair ? pair->value : nullptr;
    }
    bool Remove(const K& key) { return pairs.Remove(FindPair(key)); }
    void Clear() { pairs.Clear(); }

    uint32_t GetCount() const { return pairs.GetCount(); }
    auto begin() const { return pairs.begin(); }
    auto end() const { return pairs.end(); }

private:
    const Pair* FindPair(const K& key) const {
        for (auto* node = pairs.GetHead(); node; node = node->next) {
            if (node->value->key == key)
                return node->value;
        }
        return nullptr;
    }

    PtrList<Pair> pairs;
};

}  // namespace Core::Types::Collections
