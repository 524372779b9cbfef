/*
 * Composes the text beside a truss, places it and reports when it may have changed. GetShapes asks
 * GetLabelText for a fresh string each time it draws one. NotifyReferencedNodeChanged passes the
 * changes of the truss through IsShown and sends one notice for the plot and one for the text, so
 * a property that gets into the text has to be known to IsShown too.
 */
#include "Model/Base/Scenery/TrussAnnotation.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Bodies/BodyModel.h"
#include "Model/Base/Scenery/Truss.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

// An empty part leaves no separator behind: "12", "" and "2m" with commas between them give "12,
// 2m".
void Append(String& text, const String& separator, const String& part) {
    if (part.IsEmpty())
        return;
    if (!text.IsEmpty())
        text.Append(separator);
    text.Append(part);
}

}  // namespace

TrussAnnotation::TrussAnnotation(Base::Truss& truss)
    : Annotation(NodeType::TrussAnnotation, truss, {.PlotElevation = 1.5f}), Truss(truss) {}

bool TrussAnnotation::IsShown(PropertyChange change) const {
    if (Truss.ChangesShape(change))
        return Truss.ShowDimensions || Truss.ShowHeight;
    // Moving the truss alters nothing in the text but the height.
    if (change.IsOneOf(Truss.Transformation))
        return Truss.ShowHeight;
    return change.IsOneOf(Truss.Unit, Truss.InheritedText, Truss.Part, Truss.ShortName,
                          Truss.Annotation, Truss.ShowPart, Truss.ShowDimensions, Truss.ShowHeight,
                          Truss.Precision, Truss.Units);
}

void TrussAnnotation::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Annotation::NotifyReferencedNodeChanged(node, change);
    if (IsAttached() && &node == &Owner && IsShown(change)) {
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
        NotifyPropertyChanged(change.WithId(textChanged));
    }
}

Matrix4f TrussAnnotation::GetLabelOrientation(ViewClass view, const Scene* scene) const {
    const auto& stored = Truss.Body->Model.Get();
    const Vector3f anchor = stored ? stored->Model->SnapPoint : Vector3f();
    // TransformVector turns the anchor with the truss but leaves out its position, as only an
    // offset is needed here. Without a model the anchor is zero and the orientation from the base
    // class stays as it is.
    return Annotation::GetLabelOrientation(view, scene) *
           Matrix4f::FromTranslation(Truss.GetSceneTransformation(scene).TransformVector(anchor));
}

std::vector<LabelShape> TrussAnnotation::GetShapes(const ExtentQuery& query) const {
    const Plots::PlotStyle& style = Plots::PlotStyle::OrDefault(query.Style);
    if (!style.TrussAnnotations)
        return {};
    return GetTextBox(query, GetLabelText(), style.TextSize);
}

String TrussAnnotation::GetLabelText() const {
    String text = U"";
    Append(text, U"", Truss.Unit);
    // A unit that equals the inherited text would otherwise appear twice.
    if (Truss.InheritedText.Get() != Truss.Unit.Get())
        Append(text, U", ", Truss.InheritedText);
    Append(text, U", ", Truss.Annotation);
    if (Truss.ShowPart) {
        String part = U"";
        Append(part, U"", Truss.ShortName);
        Append(part, U" ", Truss.Part);
        Append(text, U", ", part);
    }
    if (Truss.ShowDimensions)
        Append(text, U", ", Truss.GetLengthText());
    if (!Truss.ShowHeight)
        return text;
    // The box is taken in the scene, so the height of a tilted truss is that of its lowest point
    // there. Without a valid box the height is left out.
    if (const auto box = Truss.Body->GetBoundingBox(Truss.GetSceneTransformation()); box.valid) {
        const String height = FormatLength(box.minimum.y, Truss.Precision, Truss.Units);
        Append(text, U" ", String::FormatWithString(U"@{0}", height).ToString());
    }
    return text;
}

}  // namespace Model::Base
