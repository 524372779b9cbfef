/*
 * Sizes a button for the DPI scale and draws its image in the style's text colour, with the hover
 * shown only while it is not pressed.
 */
#include "UI/Support/Widgets/GxUiButton.h"

#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

Size GxUiButton::GetPreferredSize() const {
    const float scale = space.GetDpiScale();
    return {int32_t(size.width * scale), int32_t(size.height * scale)};
}

void GxUiButton::HandleDraw(const GxUiDrawContext& context, const DrawState& state) {
    GxUiPainter painter(*this, context, state);
    // The pressed look goes when the mouse leaves, as a release out there does not click.
    painter.SetIntensity(enabled, isPressed && IsMouseInside());
    if (IsMouseInside() && !isPressed)
        painter.Hover(GetLocalRect());
    if (image)
        painter.DrawImage(GetLocalRect(), *image, painter.Dim(space.style.textColor),
                          PrimitiveBuffer::BlendMode::Alpha);
}

}  // namespace UI::Support
