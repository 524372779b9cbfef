#pragma once

#include "Model/Base/Objects/Selection.h"
#include "Model/Base/Objects/Visitor.h"

// Tags objects for the next step, such as the copies that are about to be placed, and leaves the
// selection alone.
namespace Model::Base::Marking {

class SetVisitor final : public Visitor {
public:
    SetVisitor(bool mark, bool force, VisitorFilter filter = VisitorFilter::All)
        : Visitor(filter), mark(mark), force(force) {}

    void Visit(Object& object) override {
        const bool wanted = mark && (force || !Selection::IsTakenOnlyByForce(object));
        if (object.Marked != wanted)
            object.Marked.SetWithoutUndo(wanted);
    }

private:
    const bool mark, force;
};

}  // namespace Model::Base::Marking
