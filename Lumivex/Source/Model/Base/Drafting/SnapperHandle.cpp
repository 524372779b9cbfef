/*
 * Gives the ends of a line snapper their room in plans, and asks the snapper for its type at each
 * call, so that a change of type needs no update here.
 */
#include "Model/Base/Drafting/SnapperHandle.h"

#include "Model/Base/Drafting/Snapper.h"
#include "Model/Base/Objects/ProjectVisitor.h"

namespace Model::Base {

SnapperHandle::SnapperHandle(Base::Snapper& snapper)
    : Handle(snapper, ObjectKind::SnapperHandle, NodeType::SnapperHandle), Snapper(snapper) {}

void SnapperHandle::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitSnapperHandle(*this))
        Object::Accept(visitor);
}

Core::Types::BoundingBox SnapperHandle::GetExtent(const ExtentQuery& query) const {
    if (Snapper.Type != Snapper::Types::Line)
        return {};
    // The mark stands on the handle's own origin and shrinks to a point for PointsOnly.
    return Snapper::GetMarkExtent(GetPlotTransformation(query.View, query.Space) * query.ViewMatrix,
                                  query);
}

}  // namespace Model::Base
