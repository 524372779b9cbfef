/*
 * Sizes a one-line text to click, and draws it with a highlight behind the text alone while the
 * pointer is on it.
 */
#include "UI/Support/Widgets/GxUiLinkButton.h"

#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

Size GxUiLinkButton::GetPreferredSize() const {
    // Width 0 asks for no room across.
    return {0, space.ToPixels(space.style.textSize)};
}

void GxUiLinkButton::HandleDraw(const GxUiDrawContext& context, const DrawState& state) {
    GxUiPainter painter(*this, context, state);
    if (enabled && IsMouseInside()) {
        const Rect extent = painter.GetTextExtent(text, alignment);
        if (Contains(extent, GetMousePosition()))
            painter.Hover(extent);
    }
    painter.DrawText(text, alignment, {255, 255, 255});
}

}  // namespace UI::Support
