/*
 * Points a property at a node and keeps that node's list of referrers in step. SetTarget, the undo
 * step and the destructor all change the target through Connect, so list and pointer cannot drift
 * apart.
 */
#include "Model/Base/DocumentNodeReferenceProperty.h"

#include <memory>
#include <utility>

#include "Model/Base/Document.h"

namespace Model::Base {

class DocumentNodeReferencePropertyBase::UndoStep final : public DocumentUndo::Step {
public:
    explicit UndoStep(DocumentNodeReferencePropertyBase& property)
        : property(property), other(property.target) {
        Keep(&property.GetOwner());
        Keep(other);
    }
    ~UndoStep() override {
        Release(other);
        Release(&property.GetOwner());
    }
    // Exchanges the two targets: with the property at B and the step holding A, it ends at A and
    // the step holds B. B is kept before it is disconnected, and A is released after the deleted
    // test has read it.
    void Undo() override {
        DocumentNode* restored = other;
        other = property.target;
        Keep(other);
        property.Connect(restored && restored->deleted ? nullptr : restored);
        Release(restored);
        property.Notify(false, true);
    }

private:
    DocumentNodeReferencePropertyBase& property;
    DocumentNode* other;  // the target that the property does not have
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
        document->GetUndo().AddStep(std::make_unique<UndoStep>(*this));
    Connect(newTarget);
    Notify(recorded, false);
}

// The slot belongs to the old target's list, so removal must precede the new assignment. Without a
// target it is stale and goes unread.
void DocumentNodeReferencePropertyBase::Connect(DocumentNode* newTarget) {
    if (target)
        target->referrers.RemoveAt(slot);
    target = newTarget;
    if (target)
        slot = target->referrers.Add(this);
}

}  // namespace Model::Base
