#pragma once

#include <cstdint>
#include <memory>

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/RecordedItem.h"

namespace Model::Base {

// A viewpoint that was stored under a name. Consoles recall it by its slot and that of its catalog.
class CameraPosition final : public RecordedItem<CameraPosition> {
public:
    explicit CameraPosition(Project* project);

    void VisitRecord(RecordVisitor& record);

    DocumentProperty<Core::Types::String> Name{this, 0x450001, U""};
    DocumentProperty<int32_t> DMXControlSlot{this, 0x450002};
    // At first 20 m in front of the origin, looking at it.
    DocumentProperty<Core::Types::Composite::Matrix4f> Transformation{this, 0x450003};
    DocumentProperty<float> FocalDistance{this, 0x450004, 20.0f};
    DocumentProperty<float> VerticalFieldOfView{this, 0x450005};  // degrees; 0 keeps the camera's
};

}  // namespace Model::Base
