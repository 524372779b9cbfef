/*
 * Makes the lines of text under a symbol and tells when they are out of date. Changes of the
 * symbol are sorted into those of the text and those of the coordinates; GetShapes then asks the
 * symbol afresh, so no text is kept here. GetAnchorOffset puts the label at the lower edge of the
 * drawing, and the shapes are stacked downwards from a top of zero.
 */
#include "Model/Base/Drafting/SymbolAnnotation.h"

#include <algorithm>

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Drafting/Symbol.h"
#include "Model/Base/Drafting/TextMetrics.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Plots::PlotStyle;

SymbolAnnotation::SymbolAnnotation(Base::Symbol& symbol)
    : Annotation(NodeType::SymbolAnnotation, symbol,
                 {.PlotElevation = 1.5f, .AlternatePlacement = true}),
      Symbol(symbol) {}

void SymbolAnnotation::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Annotation::NotifyReferencedNodeChanged(node, change);
    if (!IsAttached() || &node != &Owner)
        return;
    // The first comes with the unit number, and with the plot symbol that may show it.
    const bool isText =
        change.id == plotAppearanceChanged || change.IsOneOf(Symbol.PlotSymbol, Symbol.Annotation);
    const bool isCoordinate =
        change.IsOneOf(Symbol.Transformation, Symbol.ShowCoordinate, Symbol.CoordinatePrecision,
                       Symbol.CoordinateUnits, Symbol.CoordinateStyle);
    if (!isText && !isCoordinate)
        return;
    NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
    // Follows the general change, so that a listener can tell which of the two lines to renew.
    NotifyPropertyChanged(change.WithId(isText ? textChanged : coordinateTextChanged));
}

String SymbolAnnotation::GetLabelText() const {
    // Without a plot symbol nothing else shows the number, so it stays in the label. Unit 5 with
    // the annotation Spare gives "5, Spare", or just "Spare" when the drawing shows the number.
    const bool isNumberInside = Symbol.PlotSymbol && Symbol.PlotSymbol->FixtureShowInstrumentNumber;
    if (isNumberInside || Symbol.Unit->IsEmpty())
        return Symbol.Annotation;
    if (Symbol.Annotation->IsEmpty())
        return Symbol.Unit;
    return String::FormatWithString(U"{0}, {1}", Symbol.Unit)
        .AddArgument(Symbol.Annotation)
        .ToString();
}

Vector3f SymbolAnnotation::GetAnchorOffset(const PlotStyle* style) const {
    if (!Symbol.PlotSymbol)
        return {};
    // Since v runs down the sheet, the greatest v is the lower edge. At 0.4, with a Scale of 2 and
    // a SymbolScale of 1.5, the offset is 1.2.
    const float bottom = Symbol.PlotSymbol->GetScaledBounds().maximum.y;
    return {0, bottom * Symbol.Scale * PlotStyle::OrDefault(style).SymbolScale, 0};
}

Matrix4f SymbolAnnotation::GetLabelOrientation(ViewClass, const Scene*) const {
    return {};
}

std::vector<LabelShape> SymbolAnnotation::GetShapes(const ExtentQuery& query) const {
    const PlotStyle& style = PlotStyle::OrDefault(query.Style);
    if (!style.SymbolAnnotations)
        return {};
    const float size = style.TextSize;
    const float height = (1 + 2 * LabelLayout.Margins.y) * size;
    std::vector<LabelShape> shapes;
    float top = 0;
    // Only a line that is added moves the top, so the text moves up when there are no coordinates.
    // With a text size of 0.2 and a vertical margin of 0.25, a line is 0.3 high and the next
    // starts at 0.39.
    const auto addLine = [&](LabelShape::Forms form, const String& text, float padding) {
        const float width = std::max(GetTextWidth(query.TextMetrics, text) * size + padding,
                                     form == LabelShape::Forms::Plate ? 0.8f * height : 0.0f);
        shapes.push_back({form, {-width / 2, top}, {width / 2, top + height}, {text}, size});
        top += height + 0.45f * size;
    };
    if (Symbol.ShowCoordinate)
        addLine(LabelShape::Forms::Plate, Symbol.GetCoordinateText(), 0.6f * height);
    if (const String text = GetLabelText(); !text.IsEmpty())
        addLine(LabelShape::Forms::Box, text, 2 * LabelLayout.Margins.x * size);
    return shapes;
}

}  // namespace Model::Base
