#pragma once

#include <cstdint>
#include <memory>
#include <type_traits>
#include <utility>

#include "Model/Base/Document/DocumentStructuralPropertyBase.h"

namespace Model::Base {

class DocumentNodePropertyBase : public DocumentStructuralPropertyBase {
protected:
    using DocumentStructuralPropertyBase::DocumentStructuralPropertyBase;
    ~DocumentNodePropertyBase();

    void SetChild(std::unique_ptr<DocumentNode> newChild, bool recordUndo);
    void ExchangeChild(DocumentNodePropertyBase& other);

    DocumentNode* child = nullptr;

private:
    class UndoStep;
    class ExchangeStep;

    void OnAttach(bool replayed) override;
    void OnDetach(bool replayed) override;
    DocumentNode* FindNode(const DocumentNode::Predicate& predicate) const override;

    static void Exchange(DocumentNodePropertyBase& a, DocumentNodePropertyBase& b, bool recorded,
                         bool replayed);
};

// Owns one child node, or none.
//
//   DocumentNodeProperty<Material> Material{this, 0x400002};
template <typename T>
class DocumentNodeProperty : public DocumentNodePropertyBase {
public:
    DocumentNodeProperty(DocumentNode* owner, uint32_t id) : DocumentNodePropertyBase(owner, id) {}

    T* Get() const { return static_cast<T*>(child); }
    T* operator->() const { return Get(); }
    explicit operator bool() const { return child != nullptr; }

    // Undo brings the old child back; without undo it is deleted.
    template <typename U>
    U* Set(std::unique_ptr<U> newChild, bool recordUndo) {
        static_assert(std::is_base_of_v<T, U>);
        U* const added = newChild.get();
        SetChild(std::move(newChild), recordUndo);
        return added;
    }
    void Clear(bool recordUndo) { SetChild(nullptr, recordUndo); }

    // Moves the children of both, with undo. References to them stay when both owners are attached.
    void Exchange(DocumentNodeProperty& other) { ExchangeChild(other); }
};

}  // namespace Model::Base
