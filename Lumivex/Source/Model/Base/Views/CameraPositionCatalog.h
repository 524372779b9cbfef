#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"
#include "Model/Base/Views/CameraPosition.h"

namespace Model::Base {

// Camera positions that belong together. Of several with one slot the first counts.
class CameraPositionCatalog final : public RecordedItem<CameraPositionCatalog> {
public:
    explicit CameraPositionCatalog(Project* project);

    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Core::Types::String> Name{this, 0x550001, U""};
    DocumentProperty<int32_t> DMXControlSlot{this, 0x550002};
    DocumentNodeList<CameraPosition> Positions{this, 0x550003};
};

}  // namespace Model::Base
