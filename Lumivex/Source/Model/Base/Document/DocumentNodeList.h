#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

#include "Core/Types/Collections/ValBuffer.h"
#include "Model/Base/Document/DocumentStructuralPropertyBase.h"

namespace Model::Base {

class DocumentNodeListBase : public DocumentStructuralPropertyBase {
public:
    static constexpr uint32_t none = 0xFFFFFFFF;

    uint32_t GetCount() const { return nodes.GetCount(); }
    bool IsEmpty() const { return nodes.IsEmpty(); }
    uint32_t IndexOf(const DocumentNode* node) const;  // or none

    void RemoveAt(uint32_t index);  // with undo, which keeps the node
    void DeleteAt(uint32_t index);  // without
    void Clear();                   // without

protected:
    using DocumentStructuralPropertyBase::DocumentStructuralPropertyBase;
    ~DocumentNodeListBase();

    void Insert(std::unique_ptr<DocumentNode> node, uint32_t index, bool recordUndo);
    void Move(uint32_t index, DocumentNodeListBase& target, uint32_t targetIndex);

    Core::Types::Collections::ValBuffer<DocumentNode*> nodes;

private:
    class UndoData;
    class MoveStep;
    // Where a node stands: behind its neighbour, wherever that is by now, else at the front.
    struct Place {
        const DocumentNode* neighbour;
        uint32_t index;
    };

    void OnAttach(bool replayed) override;
    void OnDetach(bool replayed) override;
    DocumentNode* FindNode(const DocumentNode::Predicate& predicate) const override;

    Place GetPlace(uint32_t index) const { return {index > 0 ? nodes[index - 1] : nullptr, index}; }
    void Put(DocumentNode* node, uint32_t index);
    uint32_t GetIndex(const Place& place) const;
    bool Take(const DocumentNode* node, const Place& place);
};

// Owns any number of nodes in order. A loop survives the removal of the node that it is at, and
// ends when the list has changed there in any other way.
//
//   DocumentNodeList<Layer> Layers{this, 0x60014};
//   project.Layers.Add(std::make_unique<Layer>(project));
//   for (Layer* layer : project.Layers) ...
template <typename T>
class DocumentNodeList : public DocumentNodeListBase {
public:
    DocumentNodeList(DocumentNode* owner, uint32_t id) : DocumentNodeListBase(owner, id) {}

    T* operator[](uint32_t index) const { return static_cast<T*>(nodes[index]); }

    template <typename U>
    U* Add(std::unique_ptr<U> node) {
        return InsertAt(std::move(node), GetCount());
    }
    template <typename U>
    U* InsertAt(std::unique_ptr<U> node, uint32_t index) {
        return Insert(std::move(node), index, true);
    }
    template <typename U>
    U* AddWithoutUndo(std::unique_ptr<U> node) {
        return Insert(std::move(node), GetCount(), false);
    }
    // To another list or another place in this one, with undo. References to the node stay when
    // both lists are attached. The target's index counts without the node; `none` is the end.
    void MoveTo(uint32_t index, DocumentNodeList& target, uint32_t targetIndex = none) {
        Move(index, target, targetIndex);
    }

    template <typename Predicate>
    T* Find(Predicate predicate) const {
        for (DocumentNode* node : nodes) {
            if (predicate(*static_cast<T*>(node)))
                return static_cast<T*>(node);
        }
        return nullptr;
    }
    // None for the nil identifier, with which files say that there is no reference.
    T* FindByIdentifier(const Core::Types::Uuid& identifier) const {
        return identifier.IsNil()
                   ? nullptr
                   : Find([&](const T& node) { return node.Identifier == identifier; });
    }

    class Iterator {
    public:
        using value_type = T*;
        using difference_type = std::ptrdiff_t;

        explicit Iterator(const DocumentNodeList& list) : list(&list) { Load(); }
        T* operator*() const { return static_cast<T*>(current); }
        Iterator& operator++() {
            if (list->At(index) == current)
                ++index;
            else if (list->At(index) != following)
                index = list->GetCount();
            Load();
            return *this;
        }
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return !current; }

    private:
        void Load() {
            current = list->At(index);
            following = list->At(index + 1);
        }

        const DocumentNodeList* list;
        uint32_t index = 0;
        DocumentNode* current;
        DocumentNode* following;
    };
    Iterator begin() const { return Iterator(*this); }
    std::default_sentinel_t end() const { return {}; }

private:
    DocumentNode* At(uint32_t index) const { return index < GetCount() ? nodes[index] : nullptr; }

    template <typename U>
    U* Insert(std::unique_ptr<U> node, uint32_t index, bool recordUndo) {
        static_assert(std::is_base_of_v<T, U>);
        U* const added = node.get();
        DocumentNodeListBase::Insert(std::move(node), index, recordUndo);
        return added;
    }
};

}  // namespace Model::Base
