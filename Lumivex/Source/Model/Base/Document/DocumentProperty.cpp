/*
 * Changes a value and records its undo step without knowing the type: a table of size, offset and
 * functions tells how to swap, copy and destroy it. Exchange lets the step copy the old value,
 * then swaps in the new one and notifies the owner. Undo swaps again, which leaves the new value
 * in the step.
 */
#include "Model/Base/Document/DocumentProperty.h"

#include "Model/Base/Document/Document.h"

namespace Model::Base {

// The other value lies behind the step, in the same block of memory.
class alignas(std::max_align_t) DocumentValuePropertyBase::UndoStep final
    : public DocumentUndo::Step {
public:
    static std::unique_ptr<UndoStep> Create(DocumentValuePropertyBase& property,
                                            const ValueType& type) {
        // alignas makes sizeof(UndoStep) a multiple of the strictest ordinary alignment, so the
        // value right behind the step is aligned too.
        void* block = ::operator new(sizeof(UndoStep) + type.size);
        return std::unique_ptr<UndoStep>(new (block) UndoStep(property, type));
    }
    // The block is longer than the class, so a delete that passed on sizeof(UndoStep) would give
    // the wrong size.
    static void operator delete(void* block) { ::operator delete(block); }

    ~UndoStep() override {
        type.destroy(GetOther());
        Release(&property.GetOwner());
    }
    void Undo() override {
        type.exchange(property.GetValue(type), GetOther());
        property.Notify(false, true);
    }
    void Repeat() override {
        if (property.GetOwner().IsAttached())
            property.Exchange(type, GetOther(), true);
    }

private:
    UndoStep(DocumentValuePropertyBase& property, const ValueType& type)
        : property(property), type(type) {
        type.copy(GetOther(), property.GetValue(type));
        Keep(&property.GetOwner());
    }
    void* GetOther() { return this + 1; }

    DocumentValuePropertyBase& property;
    const ValueType& type;
};

void DocumentValuePropertyBase::Exchange(const ValueType& type, void* other, bool recordUndo) {
    Document* document = GetOwner().GetDocument();
    const DocumentWriteTransactionLock lock(document);
    const bool recorded = recordUndo && document;
    if (recorded)
        document->GetUndo().AddStep(UndoStep::Create(*this, type));
    type.exchange(GetValue(type), other);
    Notify(recorded, false);
}

}  // namespace Model::Base
