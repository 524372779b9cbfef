#include "Model/Base/Document/DocumentNodeReferenceProperty.h"

#include <memory>

#include "Model/Base/Document/Document.h"

namespace Model::Base {

// Knows both targets, because a replay may find the property empty: taking the target out of the
// tree again, one step before, has cleared it.
class DocumentNodeReferencePropertyBase::UndoStep final : public DocumentUndo::Step {
public:
    UndoStep(DocumentNodeReferencePropertyBase& property, DocumentNode* newTarget)
        : property(property), oldTarget(property.target), newTarget(newTarget) {
        Keep(&property.GetOwner());
        Keep(oldTarget);
        Keep(newTarget);
    }
    ~UndoStep() override {
        Release(newTarget);
        Release(oldTarget);
        Release(&property.GetOwner());
    }
    void Undo() override { Restore(oldTarget); }
    void Redo() override { Restore(newTarget); }
    void Repeat() override {
        // Most often null means that the old target was removed.
        if (property.attached &&
            (newTarget ? newTarget->IsAttached() : property.target == oldTarget))
            property.SetTarget(newTarget, true);
    }

private:
    void Restore(DocumentNode* target) {
        property.Connect(target && target->deleted ? nullptr : target);
        property.Notify(false, true);
    }

    DocumentNodeReferencePropertyBase& property;
    DocumentNode* const oldTarget;
    DocumentNode* const newTarget;
};

DocumentNodeReferencePropertyBase::~DocumentNodeReferencePropertyBase() {
    if (target) {
        const DocumentWriteTransactionLock lock(GetOwner().GetDocument());
        Connect(nullptr);
    }
}

void DocumentNodeReferencePropertyBase::SetTarget(DocumentNode* newTarget, bool recordUndo) {
    Document* document = GetOwner().GetDocument();
    const DocumentWriteTransactionLock lock(document);
    const bool recorded = recordUndo && document;
    if (recorded)
        document->GetUndo().AddStep(std::make_unique<UndoStep>(*this, newTarget));
    Connect(newTarget);
    Notify(recorded, false);
}

void DocumentNodeReferencePropertyBase::OnReferencedNodeDetached(bool replayed) {
    if (!attached)
        return;
    if (replayed) {
        // What the owner did about the loss the first time is in the steps that follow.
        Connect(nullptr);
        Notify(false, true);
    } else {
        SetTarget(nullptr, true);
    }
}

void DocumentNodeReferencePropertyBase::Connect(DocumentNode* newTarget) {
    if (target)
        target->referrers.RemoveAt(slot);
    target = newTarget;
    if (target)
        slot = target->referrers.Add(this);
}

}  // namespace Model::Base
