/*
 * Lays out the labels that a fixture shows in plots, as shapes with lines of text. GetShapes asks
 * the fixture for its fields, hands them with the query to a short-lived layouter and picks the
 * layout by the kind of label. The layouter takes an anchor from the fixture, scales it to the
 * sheet in Place and sizes each box from the width of its text. When a node that the label refers
 * to changes, the label tells its listeners only if the fixture says that the change touches its
 * labels.
 */
#include "Model/Base/Fixtures/FixtureAnnotation.h"

#include <algorithm>

#include "Model/Base/Drafting/PlotSymbol.h"
#include "Model/Base/Drafting/TextMetrics.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Plots::PlotStyle;
using Kinds = FixtureAnnotation::Kinds;
using Shape = LabelShape;

namespace {

// Front and centre labels get half the default margins; only the tail label keeps them whole and
// uses the alternate placement.
Annotation::Layout MakeLayout(Kinds kind) {
    Annotation::Layout layout{.LabelVariant = static_cast<uint8_t>(kind),
                              .PlotElevation = 1.55f,
                              .AlternatePlacement = kind == Kinds::Tail};
    if (kind != Kinds::Tail)
        layout.Margins /= 2;
    return layout;
}

// Lays out one label of a fixture. Its y runs down the sheet.
struct LabelLayouter {
    std::vector<Shape> LayOutFront() const;
    std::vector<Shape> LayOutCentre() const;
    std::vector<Shape> LayOutTail() const;

    bool Shows(DocumentProperty<bool> PlotStyle::*part, const String& text) const {
        return !text.IsEmpty() && style.*part;
    }
    float GetWidth(const String& text) const {
        return GetTextWidth(query.TextMetrics, text) * size;
    }
    // The margins count in text sizes and apply on both sides. With size 0.1, margins (0.5, 0.25),
    // a text 0.6 wide and two lines, the box is 0.7 by 0.25.
    Vector2f GetBoxSize(float textWidth, size_t lines) const {
        return Vector2f{textWidth, lines * size} + 2 * size * margins;
    }
    Vector2f Place(const Vector3f& anchor) const;

    const Fixture& fixture;
    const AnnotationFields& fields;
    const ExtentQuery& query;
    const Vector2f margins;
    // The order of these members matters: each initializer reads members declared above it, symbol
    // from fixture, style from query and size from style.
    const PlotSymbol* const symbol = fixture.PlotSymbol.Get();
    const PlotStyle& style = PlotStyle::OrDefault(query.Style);
    const float size = style.TextSize;
};

// `start` is the middle of its side with the least y.
Shape MakeShape(Shape::Forms form, const Vector2f& start, const Vector2f& size,
                std::vector<String> lines) {
    // A start of (1, 2) and a size of (0.4, 0.2) give a box from (0.8, 2) to (1.2, 2.2).
    const Vector2f minimum{start.x - size.x / 2, start.y};
    return {form, minimum, minimum + size, std::move(lines)};
}

// What lies on the symbol grows with it; an anchor on the bodies does not.
Vector2f LabelLayouter::Place(const Vector3f& anchor) const {
    // A symbol used only in the top view scales anchors there alone; in other views the factor is
    // 1. With scales of 2 and 1.5, an anchor at (0.1, 0.2) lands at (0.3, 0.6). The z of the
    // anchor is dropped.
    const bool showsSymbol =
        symbol && (fields.SymbolUse == PlotSymbolUses::AllViews ||
                   (fields.SymbolUse == PlotSymbolUses::TopView && query.View == ViewClass::Top));
    return Vector2f{anchor.x, anchor.y} *
           (showsSymbol ? style.SymbolScale * fixture.PlotSymbolScale : 1);
}

// Gathers the lines that are filled in and switched on, as wide as the widest of them, and stacks
// them in one box. Without lines there is no shape at all, not an empty box.
std::vector<Shape> LabelLayouter::LayOutFront() const {
    std::vector<String> lines;
    float width = 0;
    const auto add = [&](DocumentProperty<bool> PlotStyle::*part, const String& text) {
        if (!Shows(part, text))
            return;
        lines.push_back(text);
        width = std::max(width, GetWidth(text));
    };
    add(&PlotStyle::LightingFixtureFocus, fields.Focus);
    for (const String& filter : fields.Filters)
        add(&PlotStyle::LightingFixtureFilters, filter);
    for (const String& gobo : fields.Gobos)
        add(&PlotStyle::LightingFixtureGobos, gobo);
    if (lines.empty())
        return {};

    const Vector2f box = GetBoxSize(width, lines.size());
    Vector3f anchor = fixture.GetFirstAnnotationAnchor(query.View);
    // The offset and the depth of the accessory are taken off before Place, so they scale with the
    // symbol.
    anchor.y -= fields.FrontOffset;
    const uint32_t type = fields.AccessorySymbolType;
    if (const PlotSymbol* accessory = type != 0 ? PlotSymbol::CreateFromLegacyType(type) : nullptr)
        anchor.y -= accessory->GetExtent(symbol ? symbol->FixtureApertureWidth : 0.0f);
    Vector2f start = Place(anchor);
    // The box height is already in sheet units, so it comes off after scaling. The box then ends
    // at the anchor and more lines make it grow away from the fixture: an anchor at -1.2 with a
    // height of 0.3 gives a box from -1.5 to -1.2.
    start.y -= box.y;
    return {MakeShape(Shape::Forms::Box, start, box, std::move(lines))};
}

std::vector<Shape> LabelLayouter::LayOutCentre() const {
    if (!Shows(&PlotStyle::LightingFixtureUnit, fields.Unit))
        return {};
    const Vector2f box = GetBoxSize(GetWidth(fields.Unit), 1);
    Vector2f start = Place(fixture.GetSecondAnnotationAnchor(query.View));
    // Half the height centres the box on its anchor, before the symbol's own offset moves it.
    start.y -= (symbol ? symbol->FixtureInstrumentNumberY : 0.0f) + box.y / 2;
    return {MakeShape(Shape::Forms::Box, start, box, {fields.Unit})};
}

std::vector<Shape> LabelLayouter::LayOutTail() const {
    Vector3f anchor = fixture.GetPlotBlockAnchor(query.View);
    if (symbol && fields.Lift != 0)
        anchor.y += symbol->GetScaledBounds().minimum.y - fields.Lift;
    Vector2f start = Place(anchor);
    std::vector<Shape> shapes;
    // Moves the start down only for a label that is shown, so one left out leaves no gap. With
    // size 0.2 and a box 0.3 high, the next starts 0.39 further down.
    const auto add = [&](Shape::Forms form, const Vector2f& box, const String& text) {
        shapes.push_back(MakeShape(form, start, box, {text}));
        start.y += box.y + 0.45f * size;  // a stem joins it to the next
    };
    if (Shows(&PlotStyle::LightingFixtureCircuit, fields.Circuit)) {
        const float height = GetBoxSize(0, 1).y;
        // The plate is wider than its text by 0.6 of its height, but never narrower than 0.8 of
        // it. At height 0.5, a text of 0.05 gives 0.4 and one of 0.2 gives 0.5.
        const float width = std::max(GetWidth(fields.Circuit) + 0.6f * height, 0.8f * height);
        add(Shape::Forms::Plate, {width, height}, fields.Circuit);
    }
    if (Shows(&PlotStyle::LightingFixturePatch, fields.Patch))
        add(Shape::Forms::Box, GetBoxSize(GetWidth(fields.Patch), 1), fields.Patch);
    if (Shows(&PlotStyle::LightingFixtureChannel, fields.Channel)) {
        // Counts a short text as one text size wide, so that a single narrow digit does not shrink
        // the circle.
        const float diameter = GetBoxSize(std::max(GetWidth(fields.Channel), size), 1).x;
        add(Shape::Forms::Circle, {diameter, diameter}, fields.Channel);
    }
    return shapes;
}

}  // namespace

FixtureAnnotation::FixtureAnnotation(Fixture& fixture, Kinds kind)
    : Annotation(NodeType::FixtureAnnotation, fixture, MakeLayout(kind)), LabelKind(kind) {}

// The cast holds because the constructor takes nothing but a Fixture as owner.
const Fixture& FixtureAnnotation::GetFixture() const {
    return static_cast<const Fixture&>(Owner);
}

// Sends two changes, since the same edit may move the label and alter its text, and listeners may
// follow either one.
void FixtureAnnotation::NotifyReferencedNodeChanged(DocumentNode& node, PropertyChange change) {
    Annotation::NotifyReferencedNodeChanged(node, change);
    if (IsAttached() && GetFixture().ChangesLabels(change)) {
        NotifyPropertyChanged(change.WithId(plotAppearanceChanged));
        NotifyPropertyChanged(change.WithId(textChanged));
    }
}

// Front and centre labels fall back to the fixture's own transformation for that target, so they
// line up with it again. For a target not named here they stay as they are.
void FixtureAnnotation::ResetPlotTransformation(TransformationTarget target, bool recordUndo) {
    if (LabelKind == Kinds::Tail)
        Annotation::ResetPlotTransformation(target, recordUndo);
    else if (target == TransformationTarget::PlotTop)
        PlotTopTransformation.Set(Owner.PlotTopTransformation, recordUndo);
    else if (target == TransformationTarget::PlotFront)
        PlotFrontTransformation.Set(Owner.PlotFrontTransformation, recordUndo);
    else if (target == TransformationTarget::PlotSection)
        PlotSectionTransformation.Set(Owner.PlotSectionTransformation, recordUndo);
}

Matrix4f FixtureAnnotation::GetLabelOrientation(ViewClass view, const Scene* scene) const {
    return LabelKind == Kinds::Tail ? Matrix4f() : GetSecondaryOrientation(view, scene);
}

// Gives the turn of the fixture for the tail label too, which GetLabelOrientation leaves unturned.
Matrix4f FixtureAnnotation::GetSecondaryOrientation(ViewClass view, const Scene* scene) const {
    return GetFixture().GetAnnotationOrientation(view, scene);
}

std::vector<Shape> FixtureAnnotation::GetShapes(const ExtentQuery& query) const {
    // The layouter keeps references to these fields and to the query, so both must outlive it.
    const AnnotationFields fields = GetFixture().GetAnnotationFields();
    const LabelLayouter layouter{GetFixture(), fields, query, LabelLayout.Margins};
    std::vector<Shape> shapes = LabelKind == Kinds::Front    ? layouter.LayOutFront()
                                : LabelKind == Kinds::Centre ? layouter.LayOutCentre()
                                                             : layouter.LayOutTail();
    for (Shape& shape : shapes) {
        shape.TextSize = layouter.size;
        // Only the form changes here, after the layout, so a bare label keeps the size and place
        // of its boxed one. Tail labels keep their plate, box and circle in any style.
        if (LabelKind != Kinds::Tail && Style != Styles::Opaque)
            shape.Form = Shape::Forms::Bare;
    }
    return shapes;
}

}  // namespace Model::Base
