#pragma once

#include <cstdint>
#include <memory>

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Drafting/Length.h"
#include "Model/Base/Drafting/MeasureAnnotation.h"
#include "Model/Base/Drafting/MeasureHandle.h"
#include "Model/Base/Records/RecordedObject.h"

namespace Model::Base {

// A dimension, line, ruler or cable through a chain of points:
//
//   Handles         0 ------- 1 ------- 2        two or more
//   SegmentLabels        0         1             one or more; files may have too few or too many
//
// An angle lies between its two handles, seen from the position of the measure itself.
class Measure final : public RecordedObject<Measure> {
public:
    // A handle has moved, or one of the lists has changed.
    static constexpr uint32_t geometryChanged = 0x39F001;

    enum class Types : int32_t { Distance = 10, Angle = 30, Line = 40, Ruler = 50, Cable = 60 };
    // Others are drawn as short dashes.
    enum class LineStyles : int32_t {
        Solid = 0,
        ShortDashes = 10,
        MediumDashes,
        LongDashes,
        MixedDashes
    };
    enum class Alignments : int32_t { Left = 1, Center, Right };  // where a ruler has its zero

    explicit Measure(Project* project, Types type = Types());

    void NotifyPropertyChanged(PropertyChange change) override;
    void NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) override;
    void SetSelected(bool selected, bool cascade) override;
    // Handles of a distance or a cable, with their labels; none when fewer than two would be left.
    void RemoveSelectedParts() override;
    bool CanSerialize(const ProjectSerializationContext& context) const override;
    static constexpr Core::Types::String elementName = U"Measure";
    void VisitRecord(RecordVisitor& record);
    void Accept(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor, bool matches) override;
    void WalkParts(Visitor& visitor) override;
    Core::Types::BoundingBox GetExtent(const ExtentQuery& query) const override;  // of its points

    bool IsChain() const { return Type == Types::Distance || Type == Types::Cable; }
    // Along the handles between these two, in metres. A cable adds its extra length.
    float GetLength(uint32_t from, uint32_t to) const;
    float GetAngle() const;  // degrees

    Types Type;

    DocumentNodeList<MeasureHandle> Handles{this, 0x390001};
    DocumentNodeList<MeasureAnnotation> SegmentLabels{this, 0x390002};
    DocumentProperty<bool> ShowCableType{this, 0x390003, true};
    // Both are always there; only cables show them.
    DocumentNodeProperty<MeasureAnnotation> StartLabel{this, 0x390004};
    DocumentNodeProperty<MeasureAnnotation> EndLabel{this, 0x390005};
    DocumentProperty<LengthRounding> Precision{this, 0x390006, LengthRounding::Fine};
    DocumentProperty<LengthUnit> Units{this, 0x390007};
    DocumentProperty<LineStyles> LineStyle{this, 0x390008, LineStyles::MediumDashes};
    DocumentProperty<bool> Cumulative{this, 0x390009};  // labels measure from the first handle
    DocumentProperty<float> SegmentLength{this, 0x39000A, 1.0f};  // of a division of a ruler
    DocumentProperty<Alignments> Alignment{this, 0x39000B, Alignments::Left};
    DocumentProperty<Core::Types::String> CableType{this, 0x39000C, U""};
    DocumentProperty<float> CableExtra{this, 0x39000D};
    DocumentProperty<float> CableRounding{this, 0x39000E, 1.0f};  // up to a multiple; 0 is none
    DocumentProperty<Core::Types::String> CableStart{this, 0x39000F, U""};
    DocumentProperty<Core::Types::String> CableEnd{this, 0x390010, U""};

private:
    template <typename Function>
    void ForEachPart(Function function);
    void ReadTaggedParts(RecordVisitor& record);
};

}  // namespace Model::Base
