/*
 * Reads and writes a catalog as its name, its slot and then its positions; the order of the visits
 * is the record's layout.
 */
#include "Model/Base/Views/CameraPositionCatalog.h"

#include "Model/Base/Project/Project.h"

namespace Model::Base {

CameraPositionCatalog::CameraPositionCatalog(Project* project)
    : RecordedItem(project, NodeType::CameraPositionCatalog) {}

void CameraPositionCatalog::VisitRecord(RecordVisitor& record) {
    record.VisitItem(*this);
    record.Visit(Name);
    record.Visit(DMXControlSlot);
    record.VisitList(Positions);
}

}  // namespace Model::Base
