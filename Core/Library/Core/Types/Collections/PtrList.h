#pragma once

#include <algorithm>
#include <memory>
#include <utility>

#include "Core/Comparer.h"
#include "Core/Destructable.h"
#include "Core/Types/Collections/LinkedList.h"
#include "Core/Types/Collections/ValBuffer.h"

namespace Core::Types::Collections {

template <typename T>
struct PtrListContent {
    T* value;
    std::unique_ptr<Destructable> owner;
};

// A linked list of pointers, each with an optional owner that is deleted with its node.
//
//   handlers.Append(&handler);                  the list only refers to it
//   items.Add(std::make_unique<Item>());        the list owns the item
//   for (Handler* handler : handlers)
//       handler->HandleChange();                may add handlers and remove any
template <typename T>
class PtrList : public LinkedList<PtrListContent<T>> {
public:
    using Node = typename LinkedList<PtrListContent<T>>::Node;

    Node* Append(T* value, std::unique_ptr<Destructable> owner = nullptr) {
        return this->Link({value, std::move(owner)});
    }
    template <typename U>
    U* Add(std::unique_ptr<U> object) {
        U* value = object.get();
        Append(value, std::move(object));
        return value;
    }

    void Sort(const Comparer<T>& comparer) {
        ValBuffer<Node*> nodes;
        nodes.Reserve(this->GetCount());
        for (Node* node = this->GetHead(); node; node = node->next)
            nodes.Append(node);
        // A merge sort stays within the array even when the comparer contradicts itself.
        std::stable_sort(nodes.begin(), nodes.end(), [&](const Node* a, const Node* b) {
            return comparer.Compare(a->value, b->value) < 0;
        });
        this->Unlink();
        for (Node* node : nodes)
            this->Link(node);
    }
};

}  // namespace Core::Types::Collections
