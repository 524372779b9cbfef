#pragma once

#include <cstdint>

#include "Model/Base/Document/DocumentStructuralPropertyBase.h"

namespace Model::Base {

class DocumentNodeReferencePropertyBase : public DocumentStructuralPropertyBase {
public:
    void SetTarget(DocumentNode* newTarget, bool recordUndo);

protected:
    using DocumentStructuralPropertyBase::DocumentStructuralPropertyBase;
    ~DocumentNodeReferencePropertyBase();

    DocumentNode* target = nullptr;

private:
    friend DocumentNode;
    class UndoStep;

    void OnReferencedNodeDetached(bool replayed);
    void Connect(DocumentNode* newTarget);

    uint32_t slot = 0;  // among the target's referrers
};

// Refers to a node that is owned elsewhere. The owner hears of every change of the target. When the
// target leaves the document, the reference becomes null, and undo restores both.
//
//   DocumentNodeReferenceProperty<Layer> Layer{this, 0x40001};
template <typename T>
class DocumentNodeReferenceProperty : public DocumentNodeReferencePropertyBase {
public:
    DocumentNodeReferenceProperty(DocumentNode* owner, uint32_t id)
        : DocumentNodeReferencePropertyBase(owner, id) {}

    T* Get() const { return static_cast<T*>(target); }
    T* operator->() const { return Get(); }
    explicit operator bool() const { return target != nullptr; }

    void Set(T* newTarget, bool recordUndo) { SetTarget(newTarget, recordUndo); }
};

}  // namespace Model::Base
