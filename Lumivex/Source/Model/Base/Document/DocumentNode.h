#pragma once

#include <atomic>
#include <cstdint>
#include <functional>

#include "Core/Destructable.h"
#include "Core/Types/Collections/SlotList.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/NodeType.h"

namespace Model::Base {

class Document;
class DocumentNodeExtension;
class DocumentNodeReferencePropertyBase;
class DocumentStructuralPropertyBase;
class DocumentTrigger;
class DocumentUndo;

// What travels with the news of a change. Whoever reacts with changes of his own records them when
// `recorded` is set, and makes none when `replayed` is: the replay brings its own.
struct PropertyChange {
    uint32_t id;
    bool recorded = false;  // an undo step keeps it
    bool replayed = false;  // it comes from undo, redo or a roll-back
    bool fire = true;       // triggers are told too

    PropertyChange WithId(uint32_t other) const { return {other, recorded, replayed, fire}; }
    bool IsOneOf(const auto&... properties) const { return ((id == properties.GetId()) || ...); }
};

// Base of everything that lives in a document. The news of a change goes
//
//   1  to the extensions of the node
//   2  to the nodes that refer to it, as NotifyReferencedNodeChanged
//   3  to its parents up to the root, as NotifyChildPropertyChanged
//   4  to the triggers of each node on the way
//
// as long as the node is attached, that is, part of the document's tree. Whoever hears of a change
// may react with another one. So nodes are changed, moved and destroyed, and news of any kind sent,
// while the document is held for writing, or before anybody else knows the node.
class DocumentNode : public Core::Destructable {
public:
    // Ids that every node may raise besides those of its properties.
    static constexpr uint32_t attachmentChanged = 1;  // just attached, or about to be detached
    static constexpr uint32_t contentAttached = 2;    // so are the nodes that it owns

    using Predicate = std::function<bool(DocumentNode&)>;
    using ReferenceFunction = std::function<void(DocumentNode& referrer, uint32_t propertyId)>;

    // Without a document a node records nothing and needs no lock.
    DocumentNode(Document* document, NodeType type);
    ~DocumentNode() override;
    DocumentNode(const DocumentNode&) = delete;
    DocumentNode& operator=(const DocumentNode&) = delete;

    // Called by the property that owns the node. A `silent` attach moves a node that stays attached
    // to its new parent.
    virtual void Attach(DocumentNode* newParent, bool replayed, bool silent);
    virtual void Detach(bool replayed);

    // Derived classes call the base and add their own reactions.
    virtual void NotifyPropertyChanged(PropertyChange change);
    virtual void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change);
    virtual void NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change);

    Document* GetDocument() const { return document; }
    NodeType GetType() const { return type; }
    DocumentNode* GetParent() const { return parent; }
    bool IsAttached() const { return attached; }

    bool IsDescendantOf(const DocumentNode* ancestor) const;
    // Searches from the root downwards and never gives this node itself.
    DocumentNode* FindTopmostAncestorIf(const Predicate& predicate) const;
    // This node or the first one below it.
    DocumentNode* FindNode(const Predicate& predicate);
    DocumentNode* FindNode(const Core::Types::Uuid& identifier);

    void EnumerateReferrers(const ReferenceFunction& function) const;
    void RedirectReferences(DocumentNode* newNode);

    // The node does not own its extensions.
    void AddExtension(DocumentNodeExtension& extension) { extensions.Append(&extension); }
    void RemoveExtension(const DocumentNodeExtension& extension);  // without telling it
    DocumentNodeExtension* FindExtension(int32_t kind) const;      // the first of that kind
    void ClearExtensions();

    Core::Types::Uuid Identifier;

protected:
    // From referrers, extensions and triggers, as the destructor does.
    void Disconnect();

private:
    friend DocumentNodeReferencePropertyBase;
    friend DocumentStructuralPropertyBase;
    friend DocumentTrigger;
    friend DocumentUndo;

    void FireTriggers(const DocumentNode& changed, PropertyChange change);
    void ClearReferences();
    // For a node that nothing can bring back: nobody refers any longer to it or to what it owns.
    void MarkDeleted();
    bool IsInHistory();

    Document* const document;
    DocumentNode* parent = nullptr;
    DocumentStructuralPropertyBase* firstProperty = nullptr;
    const NodeType type;
    uint32_t steps = 0;  // of the history, that name this node
    bool attached = false;
    bool deleted = false;
    std::atomic<bool> hasTriggers{false};
    Core::Types::Collections::SlotList<DocumentNodeReferencePropertyBase> referrers;
    Core::Types::Collections::ValBuffer<DocumentNodeExtension*> extensions;
    Core::Types::Collections::ValBuffer<DocumentTrigger*> triggers;  // under the triggers' own lock
};

}  // namespace Model::Base
