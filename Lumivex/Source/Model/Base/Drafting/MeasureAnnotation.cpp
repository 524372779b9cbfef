/*
 * Works out what a label of a measure says and where it stands, from the state of the measure that
 * owns it. GetShapes asks GetText for the words and GetTextOffset for their place in the label,
 * while GetLabelOrientation moves the label itself to its segment or end. A segment label has no
 * stored index: FindSegment looks it up in the owner's list at each call, so it follows when
 * handles or labels are removed.
 */
#include "Model/Base/Drafting/MeasureAnnotation.h"

#include <cmath>

#include "Core/Types/StringFormatter.h"
#include "Core/Types/Units.h"
#include "Model/Base/Drafting/Measure.h"
#include "Model/Base/Drafting/TextMetrics.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Types = Measure::Types;
namespace Units = Core::Types::Units;

namespace {

// An empty prefix also drops the separator: with "{0} {1}", "Span" and "3 m" give "Span 3 m", and
// no prefix gives "3 m".
String Prepend(const String& format, const String& prefix, const String& text) {
    return prefix.IsEmpty() ? text
                            : String::FormatWithString(format, prefix).AddArgument(text).ToString();
}

// The rounding of floats must not order a longer cable.
float RoundUp(float length, float step) {
    constexpr double tolerance = 0.0005;
    // Written as a negation so that a NaN step also leaves the length as it is.
    if (!(step > 0))
        return length;
    // With a step of 1, 10.0004 stays 10, while 10.001 becomes 11. A length of 0 gives
    // ceil(-0.0005), which is negative zero, hence the test below.
    const double count = std::ceil((length - tolerance) / step);
    return count == 0 ? 0.0f : float(count * step);  // never "-0"
}

}  // namespace

MeasureAnnotation::MeasureAnnotation(Base::Measure& measure, Placements placement)
    : Annotation(NodeType::MeasureAnnotation, measure, {}),
      Measure(measure),
      Placement(placement) {}

void MeasureAnnotation::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Annotation::NotifyReferencedNodeChanged(node, change);
    if (!IsAttached() || &node != &Owner)
        return;
    // These are the inputs of GetText. A property that is newly used there has to be added here,
    // or the label keeps its old text.
    if (change.id == Measure.geometryChanged ||
        change.IsOneOf(Measure.Unit, Measure.Precision, Measure.Units, Measure.Cumulative,
                       Measure.ShowCableType, Measure.CableType, Measure.CableExtra,
                       Measure.CableRounding, Measure.CableStart, Measure.CableEnd)) {
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
        NotifyPropertyChanged(change.WithId(textChanged));
    }
}

std::optional<uint32_t> MeasureAnnotation::FindSegment() const {
    const uint32_t index = Measure.SegmentLabels.IndexOf(this);
    // Label i spans handles i and i + 1, so with three handles a third label has no segment.
    // Adding to the index, not subtracting from the count, avoids wrapping round when there are no
    // handles.
    if (index == Measure.SegmentLabels.none || index + 1 >= Measure.Handles.GetCount())
        return std::nullopt;
    return index;
}

String MeasureAnnotation::GetText() const {
    if (Placement != Placements::Segment)
        return Placement == Placements::Start ? Measure.CableStart : Measure.CableEnd;
    const std::optional<uint32_t> segment = FindSegment();
    if (!segment)
        return U"";
    switch (Measure.Type) {
        case Types::Distance: {
            // With handles at 0, 3 and 7 m, the second label states 4 m, or 7 m if cumulative.
            const float length = Measure.GetLength(Measure.Cumulative ? 0 : *segment, *segment + 1);
            return Prepend(U"{0} {1}", Measure.Unit,
                           FormatLength(length, Measure.Precision, Measure.Units));
        }
        case Types::Angle:
            return Prepend(U"{0} {1}", Measure.Unit,
                           Units::Format(Measure.GetAngle(), Units::Kind::Angle));
        case Types::Cable:
            return GetCableText();
        default:
            return Measure.Unit;
    }
}

String MeasureAnnotation::GetCableText() const {
    // The whole cable is measured, whichever segment the label is on, and the extra length is
    // included before rounding: 9.2 m and 1.5 m extra make 10.7, which a step of 1 raises to 11.
    // FindSegment has succeeded by now, so there are at least two handles.
    const float length = Measure.GetLength(0, Measure.Handles.GetCount() - 1);
    String text = Units::Format(RoundUp(length, Measure.CableRounding), Units::Kind::Length, true);
    if (Measure.ShowCableType)
        text = Prepend(U"{0}, {1}", Measure.CableType, text);
    return Prepend(U"{0}, {1}", Measure.Unit, text);
}

Matrix4f MeasureAnnotation::GetLabelOrientation(ViewClass view, const Scene* scene) const {
    const Matrix4f orientation = Annotation::GetLabelOrientation(view, scene);
    const auto& handles = Measure.Handles;
    // The label of an angle stays at the vertex, which is the position of the measure.
    if (Measure.Type == Types::Angle || handles.IsEmpty())
        return orientation;
    Vector3f anchor;
    if (Placement != Placements::Segment) {
        const uint32_t end = Placement == Placements::Start ? 0 : handles.GetCount() - 1;
        anchor = handles[end]->GetPosition(scene);
    } else if (const std::optional<uint32_t> segment = FindSegment()) {
        anchor =
            (handles[*segment]->GetPosition(scene) + handles[*segment + 1]->GetPosition(scene)) / 2;
    } else {
        return orientation;
    }
    // The anchor is a position in the scene, so the measure's own is subtracted to leave the shift
    // from it. Handles at x = 2 and 6 have their middle at 4; with the measure at 1 the label
    // moves by 3.
    return orientation * Matrix4f::FromTranslation(
                             anchor - Measure.GetSceneTransformation(scene).GetTranslation());
}

Vector2f MeasureAnnotation::GetTextOffset(float width, const Plots::PlotStyle* style) const {
    const float mark = Handle::GetMarkSize(style);
    const float height = Plots::PlotStyle::OrDefault(style).MeasurementTextSize;
    if (Measure.Type == Types::Angle)
        return {width / 2, 0};  // it begins at the vertex
    // Y grows downwards here, so the lower edge ends 0.15 text heights above the half mark.
    if (Measure.Type == Types::Ruler)
        return {0, -0.5f * mark - 1.15f * height};  // clear of the divisions
    if (Measure.Type != Types::Cable || Placement == Placements::Segment)
        return {};
    // Half the width is added because the offset is that of the text's middle; the near edge is
    // then 0.2 marks from the end of the cable.
    const float aside = 0.2f * mark + width / 2;
    return {Placement == Placements::Start ? -aside : aside, -0.5f * mark};
}

std::vector<LabelShape> MeasureAnnotation::GetShapes(const ExtentQuery& query) const {
    const Plots::PlotStyle& style = Plots::PlotStyle::OrDefault(query.Style);
    const String text = style.MeasurementAnnotations ? GetText() : String();
    if (text.IsEmpty())
        return {};
    const float height = style.MeasurementTextSize;
    // The measured width is for a text height of one, hence the factor.
    const float width = GetTextWidth(query.TextMetrics, text) * height;
    const Vector2f top = GetTextOffset(width, query.Style);
    return {{LabelShape::Forms::Bare,
             {top.x - width / 2, top.y},
             {top.x + width / 2, top.y + height},
             {text},
             height}};
}

}  // namespace Model::Base
