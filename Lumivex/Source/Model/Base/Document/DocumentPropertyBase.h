#pragma once

#include <cstdint>

#include "Model/Base/Document/DocumentNode.h"

namespace Model::Base {

// What all members of a node that document and history know have in common. A property finds its
// node by its place in it, so it is a direct part of the node or of another member.
class DocumentPropertyBase {
public:
    DocumentPropertyBase(DocumentNode* owner, uint32_t id)
        : ownerOffset(static_cast<uint32_t>(reinterpret_cast<char*>(this) -
                                            reinterpret_cast<char*>(owner))),
          id(id) {}
    DocumentPropertyBase(const DocumentPropertyBase&) = delete;
    DocumentPropertyBase& operator=(const DocumentPropertyBase&) = delete;

    DocumentNode& GetOwner() const {
        return *reinterpret_cast<DocumentNode*>(
            reinterpret_cast<char*>(const_cast<DocumentPropertyBase*>(this)) - ownerOffset);
    }
    uint32_t GetId() const { return id; }

protected:
    void Notify(bool recorded, bool replayed) {
        GetOwner().NotifyPropertyChanged({.id = id, .recorded = recorded, .replayed = replayed});
    }

private:
    const uint32_t ownerOffset;
    const uint32_t id;
};

}  // namespace Model::Base
