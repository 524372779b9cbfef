/*
 * Paints one property cell as a single line of text, with measures and colours from the table's
 * style; GetPreferredSize and Draw convert fontSize alike, so that row and text agree in height.
 */
#include "UI/Support/Properties/UIPropertyWindow.h"

#include "Application/Settings/Translator.h"
#include "UI/Support/Primitives/PrimitiveFont.h"
#include "UI/Support/Properties/UIProperty.h"

namespace UI::Support {

Size UIPropertyWindow::GetPreferredSize() const {
    return {0, space.ToPixels(style.GetMetrics().fontSize)};
}

void UIPropertyWindow::Draw(const GxUiDrawContext& context, DrawState& state) {
    if (style.DrawCustom(context.buffer, state))
        return;
    const bool isMixed = property.Group && !property.Group->AreValuesEqual();
    const Core::Types::String text =
        isMixed ? Application::Translator::Translate(U"Property", U"MixedValues")
                : property.GetText();
    const CellStyle::Metrics metrics = style.GetMetrics();
    const int32_t height = space.ToPixels(metrics.fontSize), inset = space.ToPixels(metrics.inset);
    state.color = style.IsHighlighted() ? metrics.highlightedTextColor : metrics.textColor;
    // Text 12 pixels high starts at y = 4 in a cell of 20. A cell narrower than the inset gets a
    // width of 0, not a negative one.
    context.font.DrawTextElided(
        context.buffer, state, text, {float(inset), float((GetSize().height - height) / 2)},
        float(height) / context.font.GetLineHeight(), std::max(GetSize().width - inset, 0));
}

}  // namespace UI::Support
