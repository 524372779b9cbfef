/*
 * Links the properties of a node that own or refer to nodes into a chain, and moves or destroys
 * nodes on their behalf.
 */
#include "Model/Base/Document/DocumentStructuralPropertyBase.h"

#include "Model/Base/Document/Document.h"

namespace Model::Base {

DocumentStructuralPropertyBase::DocumentStructuralPropertyBase(DocumentNode* owner, uint32_t id)
    : DocumentPropertyBase(owner, id) {
    DocumentStructuralPropertyBase** link = &owner->firstProperty;
    while (*link)
        link = &(*link)->next;
    *link = this;
}

bool DocumentStructuralPropertyBase::IsWithin(const DocumentNode* node) const {
    return node && (node == &GetOwner() || GetOwner().IsDescendantOf(node));
}

void DocumentStructuralPropertyBase::Adopt(DocumentNode& node, bool replayed) {
    // A node that was attached and stays so passes true as the last argument; one from a detached
    // place passes false.
    if (attached)
        node.Attach(&GetOwner(), replayed, node.attached);
    else if (node.attached)
        node.Detach(replayed);
}

void DocumentStructuralPropertyBase::Destroy(DocumentNode* node) {
    const DocumentWriteTransactionLock lock(node->document);
    // Without a parent, the detaching node cannot reach the dying owner through it.
    node->parent = nullptr;
    if (attached)
        node->Detach(true);
    delete node;
}

}  // namespace Model::Base
