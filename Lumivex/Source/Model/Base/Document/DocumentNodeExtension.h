#pragma once

#include <cstdint>

#include "Model/Base/Document/DocumentNode.h"

namespace Model::Base {

// What another subsystem hangs on a node to follow it, such as a render instance.
class DocumentNodeExtension {
public:
    explicit DocumentNodeExtension(int32_t kind) : Kind(kind) {}

    // The node was detached or is being destroyed. It has forgotten the extension, which may now
    // delete itself.
    virtual void OnNodeRemoved(DocumentNode& /*node*/) {}
    virtual void OnPropertyChanged(DocumentNode& /*node*/, PropertyChange /*change*/) {}
    virtual void OnChildPropertyChanged(DocumentNode& /*child*/, PropertyChange /*change*/) {}
    virtual void OnReferencedNodeChanged(DocumentNode& /*node*/, PropertyChange /*change*/) {}

    const int32_t Kind;

protected:
    ~DocumentNodeExtension() = default;
};

}  // namespace Model::Base
