#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Drafting/SnapperHandle.h"
#include "Model/Base/Records/RecordedObject.h"

namespace Model::Base {

// A point, a line or an arc to which dragged objects snap.
class Snapper final : public RecordedObject<Snapper> {
public:
    enum class Types : int32_t {
        Point,
        Directional,  // a point that also turns what snaps to it
        Line,         // between its two handles
        Circular
    };

    explicit Snapper(Project* project, Types type = Types::Point);

    void NotifyPropertyChanged(PropertyChange change) override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor, bool matches) override;
    void WalkParts(Visitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;

    // The arc in the snapper's own coordinates. It begins on -z and turns towards +x, and has one
    // point more than sections, or none. However many a file asks for, they are 10,000 at most.
    uint32_t GetArcPointCount() const;
    Core::Types::Composite::Vector3f GetArcPoint(uint32_t index) const;

    // Of the cube that marks the origin of a matrix.
    static Core::Types::BoundingBox GetMarkExtent(const Core::Types::Composite::Matrix4f& matrix,
                                                  const ExtentQuery& query);

    Types Type;

    DocumentNodeProperty<SnapperHandle> HandleA{this, 0x4D0001};  // both are always there
    DocumentNodeProperty<SnapperHandle> HandleB{this, 0x4D0002};
    DocumentProperty<float> Radius{this, 0x4D0003, 1.0f};
    DocumentProperty<float> Angle{this, 0x4D0004, 360.0f};  // degrees
    DocumentProperty<int32_t> Sections{this, 0x4D0005, 20};
    DocumentProperty<Core::Types::String> Match{this, 0x4D0006, U""};  // pairs it with others
};

}  // namespace Model::Base
