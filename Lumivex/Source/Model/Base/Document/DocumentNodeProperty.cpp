/*
 * Keeps the one child node of a property and can record changes to it for undo. SetChild detaches
 * the old child, swaps the pointers, attaches the new child and then notifies the owner; nodes are
 * attached and detached only while the property itself is attached. The step for a replacement
 * owns whichever child the property does not hold, so nodes pass back and forth between the two as
 * history is replayed.
 */
#include "Model/Base/Document/DocumentNodeProperty.h"

#include "Model/Base/Document/Document.h"

namespace Model::Base {

class DocumentNodePropertyBase::UndoStep final : public DocumentUndo::Step {
public:
    UndoStep(DocumentNodePropertyBase& property, std::unique_ptr<DocumentNode> other)
        : property(property), other(std::move(other)) {
        Keep(&property.GetOwner());
    }
    ~UndoStep() override {
        // Delete keeps the child alive while history still refers to it. It is reached through the
        // owner, so this comes before the owner is released.
        property.GetOwner().GetDocument()->GetUndo().Delete(std::move(other));
        Release(&property.GetOwner());
    }
    void Undo() override {
        if (property.child && property.attached)
            property.child->Detach(true);
        // Swaps the two children, so a second call reverses the first. release has emptied other
        // before reset runs, so nothing is deleted.
        other.reset(std::exchange(property.child, other.release()));
        if (property.child && property.attached)
            property.child->Attach(&property.GetOwner(), true, false);
        property.Notify(false, true);
    }
    void Repeat() override {
        // Undo has run before, so other is again the child that was once set. SetChild records a
        // new step for it and leaves this one empty.
        if (property.attached)
            property.SetChild(std::move(other), true);
    }

private:
    DocumentNodePropertyBase& property;
    std::unique_ptr<DocumentNode> other;  // the child that the property does not hold
};

class DocumentNodePropertyBase::ExchangeStep final : public DocumentUndo::Step {
public:
    ExchangeStep(DocumentNodePropertyBase& a, DocumentNodePropertyBase& b) : a(a), b(b) {
        Keep(&a.GetOwner());
        Keep(&b.GetOwner());
    }
    ~ExchangeStep() override {
        Release(&a.GetOwner());
        Release(&b.GetOwner());
    }
    void Undo() override { Exchange(b, a, false, true); }
    void Repeat() override {
        // An exchange must not put a node below itself. If the owner of b is a.child or lies below
        // it, b would receive its own ancestor and the tree would contain a loop.
        if (a.attached && b.attached && !b.IsWithin(a.child) && !a.IsWithin(b.child))
            a.ExchangeChild(b);
    }

private:
    DocumentNodePropertyBase& a;
    DocumentNodePropertyBase& b;
};

DocumentNodePropertyBase::~DocumentNodePropertyBase() {
    if (child)
        Destroy(std::exchange(child, nullptr));
}

void DocumentNodePropertyBase::SetChild(std::unique_ptr<DocumentNode> newChild, bool recordUndo) {
    Document* document = GetOwner().GetDocument();
    const DocumentWriteTransactionLock lock(document);
    const bool recorded = recordUndo && document;
    // Comes before AddStep, so any steps recorded while the child detaches lie before the step
    // that holds it. Undo runs from the last step back, so the child is in place again before they
    // are undone.
    if (child && attached)
        child->Detach(!recorded);
    // Without a document, old deletes the child when this method returns.
    std::unique_ptr<DocumentNode> old(std::exchange(child, newChild.release()));
    if (recorded)
        document->GetUndo().AddStep(std::make_unique<UndoStep>(*this, std::move(old)));
    else if (document)
        document->GetUndo().Delete(std::move(old));
    if (child && attached)
        child->Attach(&GetOwner(), false, false);
    Notify(recorded, false);
}

void DocumentNodePropertyBase::ExchangeChild(DocumentNodePropertyBase& other) {
    Document* document = GetOwner().GetDocument();
    const DocumentWriteTransactionLock lock(document);
    if (document)
        document->GetUndo().AddStep(std::make_unique<ExchangeStep>(*this, other));
    Exchange(*this, other, document != nullptr, false);
}

void DocumentNodePropertyBase::Exchange(DocumentNodePropertyBase& a, DocumentNodePropertyBase& b,
                                        bool recorded, bool replayed) {
    std::swap(a.child, b.child);
    for (DocumentNodePropertyBase* property : {&a, &b}) {
        if (property->child)
            property->Adopt(*property->child, replayed);
        property->Notify(recorded, replayed);
    }
}

void DocumentNodePropertyBase::OnAttach(bool replayed) {
    if (attached)
        return;
    attached = true;
    if (child)
        child->Attach(&GetOwner(), replayed, false);
}

void DocumentNodePropertyBase::OnDetach(bool replayed) {
    if (!attached)
        return;
    // Cleared first, so that a SetChild called during the detaching does not detach the child a
    // second time.
    attached = false;
    if (child)
        child->Detach(replayed);
}

DocumentNode* DocumentNodePropertyBase::FindNode(const DocumentNode::Predicate& predicate) const {
    return child ? child->FindNode(predicate) : nullptr;
}

}  // namespace Model::Base
