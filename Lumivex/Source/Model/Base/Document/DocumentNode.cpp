/*
 * Keeps a node's place in the tree and spreads the news of its changes. Attach and Detach go down
 * through the chain of properties, while news climbs from parent to parent. The `attached` flag
 * gates that climb, so it is set before the first news of an attach and cleared after the last of
 * a detach. Listeners may react by changing the tree, which is why the flag is read again between
 * steps. Searches, deletion marks and the history check share one depth-first walk, FindNode.
 */
#include "Model/Base/Document/DocumentNode.h"

#include <utility>

#include "Core/Assert.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodeExtension.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentTrigger.h"

namespace Model::Base {

DocumentNode::DocumentNode(Document* document, NodeType type)
    : Identifier(Core::Types::Uuid::CreateRandom()), document(document), type(type) {}

DocumentNode::~DocumentNode() {
    Disconnect();
    // Undo would reach into freed memory: lists and properties leave such nodes to the history.
    CORE_ASSERT("Lumivex/Source/Model/Base/Document/DocumentNode", steps == 0);
}

void DocumentNode::Attach(DocumentNode* newParent, bool replayed, bool silent) {
    parent = newParent;
    if (silent)
        return;
    // Set before the news goes out, which would otherwise not reach the parents.
    attached = true;
    NotifyPropertyChanged({.id = attachmentChanged, .replayed = replayed});
    for (auto* property = firstProperty; property; property = property->next)
        property->OnAttach(replayed);
    if (firstProperty)
        NotifyPropertyChanged({.id = contentAttached, .replayed = replayed});
}

// The node keeps its parent and its flag until the end, so that news from the nodes below still
// climbs through it. Its extensions are dropped before that and no longer hear it.
void DocumentNode::Detach(bool replayed) {
    NotifyPropertyChanged({.id = attachmentChanged, .replayed = replayed});
    for (DocumentNodeReferencePropertyBase* referrer : referrers)
        referrer->OnReferencedNodeDetached(replayed);
    ClearExtensions();
    for (auto* property = firstProperty; property; property = property->next)
        property->OnDetach(replayed);
    parent = nullptr;
    attached = false;
}

void DocumentNode::NotifyPropertyChanged(PropertyChange change) {
    if (attached) {
        // The node's own extensions are spared this id; a detach reaches them as OnNodeRemoved.
        if (change.id != attachmentChanged) {
            for (uint32_t index = 0; index < extensions.GetCount(); ++index)
                extensions[index]->OnPropertyChanged(*this, change);
        }
        if (!referrers.IsEmpty()) {
            for (DocumentNodeReferencePropertyBase* referrer : referrers)
                referrer->GetOwner().NotifyReferencedNodeChanged(*this, change);
        }
        // Asked again, because an extension or a referrer may have reacted by detaching this node.
        if (attached && parent)
            parent->NotifyChildPropertyChanged(*this, change);
    }
    FireTriggers(*this, change);
}

void DocumentNode::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    if (attached) {
        for (uint32_t index = 0; index < extensions.GetCount(); ++index)
            extensions[index]->OnChildPropertyChanged(child, change);
        if (attached && parent)
            parent->NotifyChildPropertyChanged(child, change);
    }
    FireTriggers(child, change);
}

void DocumentNode::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    if (attached) {
        for (uint32_t index = 0; index < extensions.GetCount(); ++index)
            extensions[index]->OnReferencedNodeChanged(node, change);
    }
    FireTriggers(node, change);
}

// The walk starts at the parent, so a node does not descend from itself. With a null ancestor it
// runs past the root and the answer is true.
bool DocumentNode::IsDescendantOf(const DocumentNode* ancestor) const {
    const DocumentNode* node = parent;
    while (node && node != ancestor)
        node = node->parent;
    return node == ancestor;
}

DocumentNode* DocumentNode::FindTopmostAncestorIf(const Predicate& predicate) const {
    DocumentNode* found = nullptr;
    // Each match replaces the one before, so the one nearest the root remains.
    for (DocumentNode* node = parent; node; node = node->parent) {
        if (predicate(*node))
            found = node;
    }
    return found;
}

// Tries a node before the nodes it owns. A predicate that keeps returning false turns the search
// into a visit of the whole subtree, as MarkDeleted uses it.
DocumentNode* DocumentNode::FindNode(const Predicate& predicate) {
    if (predicate(*this))
        return this;
    for (const auto* property = firstProperty; property; property = property->next) {
        if (DocumentNode* found = property->FindNode(predicate))
            return found;
    }
    return nullptr;
}

DocumentNode* DocumentNode::FindNode(const Core::Types::Uuid& identifier) {
    return FindNode([&](const DocumentNode& node) { return node.Identifier == identifier; });
}

void DocumentNode::EnumerateReferrers(const ReferenceFunction& function) const {
    for (DocumentNodeReferencePropertyBase* referrer : referrers) {
        if (referrer->IsAttached())
            function(referrer->GetOwner(), referrer->GetId());
    }
}

void DocumentNode::RedirectReferences(DocumentNode* newNode) {
    if (newNode == this)
        return;  // the loop would meet each reference again and again
    const DocumentWriteTransactionLock lock(document);
    for (DocumentNodeReferencePropertyBase* referrer : referrers) {
        // Properties that are not attached are passed over and go on referring to this node.
        if (referrer->IsAttached())
            referrer->SetTarget(newNode, true);
    }
}

void DocumentNode::RemoveExtension(const DocumentNodeExtension& extension) {
    for (uint32_t index = 0; index < extensions.GetCount(); ++index) {
        if (extensions[index] == &extension)
            return extensions.RemoveAt(index);
    }
}

DocumentNodeExtension* DocumentNode::FindExtension(int32_t kind) const {
    for (DocumentNodeExtension* extension : extensions) {
        if (extension->Kind == kind)
            return extension;
    }
    return nullptr;
}

void DocumentNode::ClearExtensions() {
    // Moved out first, so that an extension may delete itself or call back into the node without
    // disturbing the loop.
    const auto removed = std::move(extensions);
    for (DocumentNodeExtension* extension : removed)
        extension->OnNodeRemoved(*this);
}

void DocumentNode::FireTriggers(const DocumentNode& changed, PropertyChange change) {
    // News of attachment passes even if a reaction has detached the node meanwhile; other news
    // then stops here.
    if (change.fire && hasTriggers.load(std::memory_order_relaxed) &&
        (attached || change.id == attachmentChanged))
        DocumentTrigger::Raise(*this, changed, change);
}

void DocumentNode::Disconnect() {
    ClearReferences();
    ClearExtensions();
    if (hasTriggers)
        DocumentTrigger::Forget(*this);
}

void DocumentNode::ClearReferences() {
    for (DocumentNodeReferencePropertyBase* referrer : referrers)
        referrer->SetTarget(nullptr, false);
}

void DocumentNode::MarkDeleted() {
    FindNode([](DocumentNode& node) {
        node.deleted = true;
        node.ClearReferences();
        return false;
    });
}

// Asks the whole subtree, since a step may name a node deep inside one that no step names.
bool DocumentNode::IsInHistory() {
    return FindNode([](const DocumentNode& node) { return node.steps > 0; }) != nullptr;
}

}  // namespace Model::Base
