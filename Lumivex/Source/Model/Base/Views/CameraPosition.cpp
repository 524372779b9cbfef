/*
 * Sets up a stored viewpoint and carries its fields to and from a record. One routine serves both
 * directions, and after reading it mends values that a camera could not use.
 */
#include "Model/Base/Views/CameraPosition.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/RecordVisitor.h"
#include "Model/Base/Views/CameraPose.h"

namespace Model::Base {

CameraPosition::CameraPosition(Project* project) : RecordedItem(project, NodeType::CameraPosition) {
    Transformation.Edit().SetTranslation({0.0f, 0.0f, 20.0f});
}

void CameraPosition::VisitRecord(RecordVisitor& record) {
    record.VisitItem(*this);
    // Older records hold only the matrix and the focal distance.
    const bool isNamed = record.Has(firstVersionWithCameraPositionCatalogs);
    if (isNamed) {
        record.Visit(Name);
        record.Visit(DMXControlSlot);
    }
    record.Visit(Transformation);
    record.Visit(FocalDistance);
    if (isNamed)
        record.Visit(VerticalFieldOfView);
    if (record.IsWriting())
        return;
    // A view that goes to the position must still show something.
    Transformation.Edit().ResetIfInvalid();
    FocalDistance.Edit() = CameraPose::RepairFocalDistance(FocalDistance);
    // Phrased as a negation so that NaN is caught too; 180 also becomes 0.
    if (!(VerticalFieldOfView > 0.0f && VerticalFieldOfView < 180.0f))
        VerticalFieldOfView.Edit() = 0.0f;
}

}  // namespace Model::Base
