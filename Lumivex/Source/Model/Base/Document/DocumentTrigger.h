#pragma once

#include <cstdint>
#include <vector>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Model/Base/Document/DocumentNode.h"

namespace Model::Base {

class DocumentTrigger;

class DocumentTriggerHandler {
public:
    // Once for each trigger when the writing thread ends its hold, on that thread. At once, and on
    // any thread, for DocumentNode::attachmentChanged and for changes made without a hold.
    virtual void Fire(DocumentTrigger& trigger, bool replayed) = 0;

protected:
    ~DocumentTriggerHandler() = default;
};

// A subscription to changes. It may be attached to many nodes, and leaves them when it is
// destroyed. Once Detach has returned, the handler is no longer being called, except by the very
// thread that detaches; so do not detach while holding what the handler may be waiting for.
class DocumentTrigger : public Core::ReferenceCounted {
public:
    ~DocumentTrigger() override;
    DocumentTrigger(const DocumentTrigger&) = delete;
    DocumentTrigger& operator=(const DocumentTrigger&) = delete;

    void Attach(DocumentNode& node);
    void Detach(DocumentNode& node);  // whether attached or not

protected:
    struct Match {
        NodeType type;  // Any for all
        uint32_t id;
    };

    DocumentTrigger(DocumentTriggerHandler& handler, bool ownChangesOnly,
                    std::vector<Match> matches)
        : handler(handler), ownChangesOnly(ownChangesOnly), matches(std::move(matches)) {}

private:
    friend class Document;
    friend class DocumentNode;

    static void Raise(DocumentNode& node, const DocumentNode& changed, PropertyChange change);
    static void FireRaised(Document& document, bool replayed);
    static void Forget(DocumentNode& node);

    void LeaveDocument(const DocumentNode& left);
    bool Matches(bool ownChange, NodeType type, uint32_t id) const;

    DocumentTriggerHandler& handler;
    const bool ownChangesOnly;
    const std::vector<Match> matches;
    Core::Types::Collections::ValBuffer<DocumentNode*> nodes;
};

// Fires for changes of the very nodes to which it is attached.
class DocumentNodePropertiesTrigger final : public DocumentTrigger {
public:
    DocumentNodePropertiesTrigger(DocumentTriggerHandler& handler,
                                  const std::vector<uint32_t>& propertyIds);
};

// Fires for changes of nodes of the given types: those to which it is attached, all below them and
// all to which they refer.
class DocumentPropertiesTrigger final : public DocumentTrigger {
public:
    using DocumentTrigger::Match;
    DocumentPropertiesTrigger(DocumentTriggerHandler& handler, std::vector<Match> matches)
        : DocumentTrigger(handler, false, std::move(matches)) {}
};

}  // namespace Model::Base
