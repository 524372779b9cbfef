/*
 * Keeps a chain of handles and its labels in step, measures along or between the handles, and
 * reads, writes and copies the whole as one record. The constructor makes two handles, one segment
 * label and both end labels, and the reading code relies on finding them. A moved handle or a
 * changed list is turned into geometryChanged, to which the labels respond with new text. Both
 * walks over the parts share ForEachPart, and VisitRecord sets one order of data for reading and
 * writing.
 */
#include "Model/Base/Drafting/Measure.h"

#include <algorithm>
#include <numbers>

#include "Core/IO/BlockTree.h"
#include "Core/Types/Units.h"
#include "Model/Base/Objects/ProjectVisitor.h"
#include "Model/Base/Objects/Visitor.h"
#include "Model/Base/Records/FileVersions.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/RecordVisitor.h"

namespace Model::Base {

using Core::Types::BoundingBox;
using Core::Types::Composite::Vector3f;
using Placements = MeasureAnnotation::Placements;

namespace {

constexpr uint32_t firstVersionWithPrecision = 230000013;
constexpr uint32_t firstVersionWithLines = 2021000013;
constexpr uint32_t firstVersionWithRulers = 2021000014;
constexpr uint32_t firstVersionWithCables = 2022000012;         // before, two handles
constexpr uint32_t firstVersionWithSegmentLabels = 2022000014;  // before, one label

// This is also the fixed number of handles in files that store no handle count, so another value
// would misread them.
constexpr uint32_t minHandleCount = 2;

// Of handles or labels. Each is made as it is read, since the count may be anything in a damaged
// file.
template <typename Part>
void VisitParts(RecordVisitor& record, Measure& measure, DocumentNodeList<Part>& parts,
                bool isCounted, uint32_t fixedCount) {
    // A copy takes its count from the source, since its own list may still have just the parts
    // from the constructor.
    const auto& source = record.IsCopying() ? record.GetSource(parts) : parts;
    uint32_t count = isCounted ? source.GetCount() : fixedCount;
    if (isCounted && !record.IsCopying())
        record.Visit(count);
    // The loop ends once the record has failed, so a count far beyond the data does not go on
    // making parts. Parts that exist are filled again: when three handles are read into a new
    // measure, the first two are the constructor's and the third is added.
    for (uint32_t index = 0; index < count && !record.HasFailed(); ++index) {
        if (index == parts.GetCount())
            parts.AddWithoutUndo(std::make_unique<Part>(measure));
        if (record.IsCopying())
            parts[index]->Assign(*source[index], Object::AssignForClone);
        else if (record.SetsValues())
            parts[index]->Deserialize(record.GetReading(), record.GetReader());
        else
            parts[index]->SerializeRecord(record.GetWriting(), record.GetWriter());
    }
}

}  // namespace

Measure::Measure(Project* project, Types type)
    : RecordedObject(project, ObjectKind::Measure, false, NodeType::Measure), Type(type) {
    if (type == Types::Cable)
        LineStyle.Edit() = LineStyles::Solid;
    // The default step of one metre becomes one foot, 0.3048 m.
    if (Core::Types::Units::Imperial)
        CableRounding.Edit() = float(Core::Types::Units::metresPerFoot);
    StartLabel.Set(std::make_unique<MeasureAnnotation>(*this, Placements::Start), false);
    EndLabel.Set(std::make_unique<MeasureAnnotation>(*this, Placements::End), false);
    while (Handles.GetCount() < minHandleCount)
        Handles.AddWithoutUndo(std::make_unique<MeasureHandle>(*this));
    SegmentLabels.AddWithoutUndo(std::make_unique<MeasureAnnotation>(*this));
}

void Measure::NotifyPropertyChanged(PropertyChange change) {
    Object::NotifyPropertyChanged(change);
    if (!IsAttached())
        return;
    for (MeasureHandle* handle : Handles)
        handle->FollowOwner(change);
    // The changes sent on from here come back through this method. geometryChanged is not the id
    // of a property in either test, so that second pass ends after the handles have followed it.
    if (change.IsOneOf(LineStyle, SegmentLength, Alignment))
        NotifyPropertyChanged(change.WithId(drawingChanged));
    else if (change.IsOneOf(Handles, SegmentLabels, Transformation))
        NotifyPropertyChanged(change.WithId(geometryChanged));
}

void Measure::NotifyChildPropertyChanged(DocumentNode& child, PropertyChange change) {
    Object::NotifyChildPropertyChanged(child, change);
    if (IsAttached() && child.GetType() == NodeType::MeasureHandle &&
        change.id == Transformation.GetId())
        NotifyPropertyChanged(change.WithId(geometryChanged));
}

// Handles at 0, 3 and 7 m on a line give 4 from 1 to 2, and 7 from 0 to 2. An end beyond the last
// handle stops there, and CableExtra is added once per call, whatever the range.
float Measure::GetLength(uint32_t from, uint32_t to) const {
    float length = 0;
    for (uint32_t index = from + 1; index <= to && index < Handles.GetCount(); ++index)
        length += (Handles[index]->GetPosition() - Handles[index - 1]->GetPosition()).GetLength();
    return Type == Types::Cable ? length + CableExtra : length;
}

float Measure::GetAngle() const {
    if (Handles.GetCount() < minHandleCount)
        return 0;
    const Vector3f vertex = GetSceneTransformation().GetTranslation();
    const float radians = Vector3f::AngleBetween(Handles[0]->GetPosition() - vertex,
                                                 Handles[1]->GetPosition() - vertex);
    return radians * 180 / std::numbers::pi_v<float>;
}

BoundingBox Measure::GetExtent(const ExtentQuery& query) const {
    // The query is copied so that each handle can be asked for its bare point, without its mark.
    ExtentQuery points = query;
    points.PointsOnly = true;
    BoundingBox box;
    for (const MeasureHandle* handle : Handles)
        box.Include(handle->GetExtent(points));
    // The vertex of an angle is not a handle, so the loop has not covered it.
    if (Type == Types::Angle)
        box.IncludePoint(
            query.ViewMatrix.TransformPoint(GetSceneTransformation().GetTranslation()));
    return box;
}

void Measure::SetSelected(bool selected, bool cascade) {
    if (cascade) {
        for (MeasureAnnotation* label : SegmentLabels)
            label->SetSelected(selected, false);
    }
    Object::SetSelected(selected, cascade);
}

void Measure::RemoveSelectedParts() {
    const auto kept = std::ranges::count_if(
        Handles, [](const MeasureHandle* handle) { return !handle->Selected; });
    if (!IsChain() || kept < minHandleCount)
        return;
    for (uint32_t index = 0; index < Handles.GetCount();) {
        if (!Handles[index]->Selected) {
            ++index;
            continue;
        }
        // A handle takes the label of the segment before it along, and the first handle that of
        // the segment after it. With handles 0 to 3 and labels 0 to 2, removing handle 2 takes
        // label 1, and label 2 then covers the segment from 1 to 3. The last label stays, since
        // older formats and ReadTaggedParts need one.
        const uint32_t label = index > 0 ? index - 1 : 0;
        if (label < SegmentLabels.GetCount() && SegmentLabels.GetCount() > 1)
            SegmentLabels.RemoveAt(label);
        // The index stays as it is, because the next handle has moved into this place.
        Handles.RemoveAt(index);
    }
}

template <typename Function>
void Measure::ForEachPart(Function function) {
    for (MeasureHandle* handle : Handles)
        function(*handle);
    for (MeasureAnnotation* label : SegmentLabels)
        function(*label);
    // The other types own end labels too; leaving them out here keeps them out of both walks.
    if (Type == Types::Cable) {
        function(*StartLabel.Get());
        function(*EndLabel.Get());
    }
}

void Measure::Accept(ProjectVisitor& visitor) {
    if (!visitor.VisitMeasure(*this))
        Object::Accept(visitor);
}

void Measure::AcceptParts(ProjectVisitor& visitor, bool /*matches*/) {
    if (visitor.WalkScope != ProjectVisitor::Scope::None)
        ForEachPart([&](Object& part) { part.AcceptVisitor(visitor); });
}

void Measure::WalkParts(Visitor& visitor) {
    ForEachPart([&](Object& part) { visitor.WalkNode(part); });
}

bool Measure::CanSerialize(const ProjectSerializationContext& context) const {
    if (context.Version >= firstVersionWithSegmentLabels)
        return true;
    // The older layouts have room for at least two handles and one label, so a measure with fewer
    // parts cannot fill them.
    if (Handles.GetCount() < minHandleCount || SegmentLabels.IsEmpty())
        return false;
    switch (Type) {
        case Types::Distance:
            // These versions store a single label, so a distance over three handles would lose
            // that of its second segment.
            return Handles.GetCount() == minHandleCount;
        case Types::Line:
            return context.Version >= firstVersionWithLines;
        case Types::Ruler:
            return context.Version >= firstVersionWithRulers;
        case Types::Cable:
            return context.Version >= firstVersionWithCables;
        default:
            return true;
    }
}

void Measure::ReadTaggedParts(RecordVisitor& record) {
    const auto read = [&](auto& part, const Core::Types::String& tag) {
        part.DeserializeBlockTree(record.GetReading(), record.GetElement(), tag);
    };
    // The indices are valid because the constructor has made these parts; nothing is added on this
    // path.
    read(*Handles[0], U"StartHandleTransformation");
    read(*Handles[1], U"EndHandleTransformation");
    read(*SegmentLabels[0], U"UnitAnnotation");
}

void Measure::VisitRecord(RecordVisitor& record) {
    record.Visit(Type, U"Type");
    record.VisitObject(*this);
    if (record.IsTagged())
        return ReadTaggedParts(record);
    const bool hasCables = record.Has(firstVersionWithCables);
    // Visits the properties from left to right if the record's version has them. The sequence of
    // these calls is the layout of the untagged record, so a new property needs a version of its
    // own, and moving a line would misread existing files.
    const auto since = [&](uint32_t version, auto&... properties) {
        if (record.Has(version))
            (record.Visit(properties), ...);
    };
    VisitParts(record, *this, Handles, hasCables, minHandleCount);
    since(firstVersionWithPrecision, Precision);
    since(firstVersionWithLengthUnits, Units);
    since(firstVersionWithLines, LineStyle);
    since(firstVersionWithSegmentLabels, Cumulative);
    since(firstVersionWithRulers, SegmentLength, Alignment);
    since(firstVersionWithCables, CableType, CableExtra, CableRounding, CableStart, CableEnd,
          ShowCableType);
    VisitParts(record, *this, SegmentLabels, record.Has(firstVersionWithSegmentLabels), 1);
    if (hasCables) {
        record.VisitPart(StartLabel);
        record.VisitPart(EndLabel);
    }
}

}  // namespace Model::Base
