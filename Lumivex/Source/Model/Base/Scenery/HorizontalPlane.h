#pragma once

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Objects/Object.h"

namespace Model::Base {

// A level rectangle around its own position that tells the renderer something about a part of the
// scene.
class HorizontalPlane : public Object {
public:
    void NotifyPropertyChanged(PropertyChange change) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    DocumentProperty<float> Width;          // along its x axis
    DocumentProperty<float> Depth;          // along its z axis
    DocumentNodeProperty<Base::Body> Body;  // there always is one

protected:
    // Its own properties follow their node type: 1 is the width, 2 the depth.
    HorizontalPlane(Project* project, ObjectKind kind, NodeType type, uint32_t bodyIndex,
                    uint32_t meshSeed);

    void VisitSize(RecordVisitor& fields);

private:
    void BuildBodyModel();

    const uint32_t meshSeed;
};

}  // namespace Model::Base
