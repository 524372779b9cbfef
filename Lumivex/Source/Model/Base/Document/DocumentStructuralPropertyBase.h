#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Document/DocumentPropertyBase.h"

namespace Model::Base {

// A member that owns nodes or refers to them. A node has a chain of them, in the order in which
// they are declared.
class DocumentStructuralPropertyBase : public DocumentPropertyBase {
public:
    DocumentStructuralPropertyBase(DocumentNode* owner, uint32_t id);

    bool IsAttached() const { return attached; }  // as the owner is

protected:
    ~DocumentStructuralPropertyBase() = default;

    // The owner was attached, or is being detached. Whoever owns nodes passes it on to them.
    virtual void OnAttach(bool /*replayed*/) { attached = true; }
    virtual void OnDetach(bool /*replayed*/) { attached = false; }
    // The first owned node, or one below, for which the predicate holds.
    virtual DocumentNode* FindNode(const DocumentNode::Predicate& /*predicate*/) const {
        return nullptr;
    }

    bool IsWithin(const DocumentNode* node) const;  // false for null
    // The node has moved here from another place. It stays attached if both places are.
    void Adopt(DocumentNode& node, bool replayed);
    // For destructors: the owner is no longer fit to hear of it.
    void Destroy(DocumentNode* node);

    bool attached = false;

private:
    friend DocumentNode;
    DocumentStructuralPropertyBase* next = nullptr;
};

}  // namespace Model::Base
