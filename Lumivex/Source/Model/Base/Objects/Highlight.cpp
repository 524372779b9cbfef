/*
 * Sets or counts the highlight flag of the objects a walk hands over; setting bypasses undo and
 * writes only on a change, and one object can raise several counters.
 */
#include "Model/Base/Objects/Highlight.h"

namespace Model::Base::Highlight {

void SetVisitor::Visit(Object& object) {
    if (object.Highlighted != highlight)
        object.Highlighted.SetWithoutUndo(highlight);
}

void GetVisitor::Visit(Object& object) {
    if (!object.Highlighted)
        return;
    const bool isPart = object.Kind == ObjectKind::Annotation || object.IsHandle();
    ++Objects;
    TopLevel += Depth == 0 ? 1 : 0;
    WithoutLabelsAndHandles += isPart ? 0 : 1;
    MotionFixtures += object.GetType() == NodeType::MotionFixture ? 1 : 0;
}

}  // namespace Model::Base::Highlight
