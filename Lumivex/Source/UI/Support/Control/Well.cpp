/*
 * Stacks the rows of one group of features in a column, leaves room for the icon on the left, and
 * draws that icon and a faint rule along the top edge.
 */
#include "UI/Support/Control/Well.h"

#include "UI/Support/Control/PaneWindow.h"
#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

using Core::Types::Ref;

namespace {

constexpr int32_t iconSize = 16, iconGap = 8, padding = 4;  // at 96 dpi
constexpr uint8_t ruleAlpha = 10;

}  // namespace

// The rows keep references into description.rows, so the description must outlive the well. The
// title has to exist before the loop, which makes the row labels faint when there is one.
ControlPane::Well::Well(FixtureWindow& parent, const FeatureWell& description)
    : GxUiWindow(parent, 0), icon(parent.paneWindow.pane.GetImage(description.icon)) {
    const Ref<GxUiLayout> column = new GxUiLayout(space, Orientation::Vertical);
    column->AddSpace(padding);
    if (description.rows.size() > 1) {
        title = new GxUiLabel(*this, description.title);
        column->AddSpace(2);
        column->AddItem(*title);
        column->AddSpace(2);
    }
    for (const FeatureRow& row : description.rows) {
        rows.push_back(new Row(*this, parent, row));
        rows.back()->label->isFaint = bool(title);
        column->AddItem(*rows.back());
    }
    column->AddSpace(padding - 1);

    const Ref<GxUiLayout> line = new GxUiLayout(space, Orientation::Horizontal);
    // Keeps 24 units free at 96 dpi, where Draw puts the icon; the column takes the remaining
    // width.
    line->AddSpace(iconSize + iconGap);
    line->AddItem(column, 1);
    SetLayout(line);
}

void ControlPane::Well::Draw(const GxUiDrawContext& context, DrawState& state) {
    GxUiPainter painter(*this, context, state);
    Core::Types::Color rule = space.style.textColor;
    rule.alpha = ruleAlpha;
    painter.Fill(MakeRect({}, {GetSize().width, painter.GetLineWidth()}), rule,
                 PrimitiveBuffer::BlendMode::Alpha);
    if (!icon)
        return;
    const int32_t size = space.ToPixels(iconSize);
    // Centres the icon on a line of row height below the padding: 4 + (20 - 16) / 2 = 6.
    const int32_t top = space.ToPixels(padding + (Row::height - iconSize) / 2);
    painter.SetIntensity(true, false);
    painter.DrawImage(MakeRect({0, top}, {size, size}), *icon, painter.Dim(space.style.textColor),
                      PrimitiveBuffer::BlendMode::Alpha);
}

}  // namespace UI::Support
