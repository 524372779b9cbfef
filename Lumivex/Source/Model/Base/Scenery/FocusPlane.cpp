/*
 * Adds two spacings to a horizontal plane, in its record and in its change notifications. Size and
 * mesh stay with HorizontalPlane, which builds the mesh from width and depth alone.
 */
#include "Model/Base/Scenery/FocusPlane.h"

#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

// Width and depth have offsets 1 and 2 and the spacings end in 3 and 4, so the body gets 5.
FocusPlane::FocusPlane(Project* project)
    : RecordedObject(project, ObjectKind::FocusPlane, NodeType::FocusPlane, 5, 0x048042B1) {}

void FocusPlane::NotifyPropertyChanged(PropertyChange change) {
    HorizontalPlane::NotifyPropertyChanged(change);
    // The call comes back here with drawingChanged, which is neither spacing, so it is not raised
    // again.
    if (IsAttached() && change.IsOneOf(WidthSpacing, DepthSpacing))
        NotifyPropertyChanged(change.WithId(drawingChanged));
}

void FocusPlane::VisitRecord(RecordVisitor& record) {
    record.VisitObject(*this);
    VisitSize(record);
    record.Visit(WidthSpacing);
    record.Visit(DepthSpacing);
}

bool FocusPlane::CanSerialize(const ProjectSerializationContext& context) const {
    return context.Version >= firstVersionWithFocusPlanes;
}

void FocusPlane::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitFocusPlane(*this))
        HorizontalPlane::Accept(visitor);
}

}  // namespace Model::Base
