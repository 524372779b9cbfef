#pragma once

#include <utility>

#include "Core/Types/Collections/LinkedList.h"
#include "Core/Types/Ref.h"

namespace Core::Types::Collections {

template <typename T>
struct RefListContent {
    Ref<T> value;
};

// A linked list that shares the objects it holds. `for (const Ref<T>& object : list)` keeps the
// current object alive, so that a call made from the loop may remove any object, this one too.
template <typename T>
class RefList : public LinkedList<RefListContent<T>> {
public:
    using Node = typename LinkedList<RefListContent<T>>::Node;

    // Null, and nothing is added, for a null reference.
    Node* Append(Ref<T> object) { return object ? this->Link({std::move(object)}) : nullptr; }
};

}  // namespace Core::Types::Collections
