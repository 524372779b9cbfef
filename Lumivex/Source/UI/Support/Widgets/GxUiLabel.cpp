/*
 * Draws one line of text in the style's colour, with its alpha halved when it is faint.
 */
#include "UI/Support/Widgets/GxUiLabel.h"

#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

Size GxUiLabel::GetPreferredSize() const {
    // It asks for no width and takes what a layout grants.
    return {0, space.ToPixels(space.style.textSize)};
}

void GxUiLabel::HandleDraw(const GxUiDrawContext& context, const DrawState& state) {
    Core::Types::Color color = space.style.textColor;
    if (isFaint)
        color.alpha /= 2;
    GxUiPainter(*this, context, state).DrawText(text, alignment, color, isBold);
}

}  // namespace UI::Support
