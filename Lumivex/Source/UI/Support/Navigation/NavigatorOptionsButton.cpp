/*
 * Draws a row of square cells and lets the user pick one by a press and a release. The press
 * stores its cell in pressedIndex, the release moves that to selectedIndex and tells the handler,
 * and drawing reads both to set the look of the cells. A release outside the button drops the
 * press and leaves the selection as it was.
 */
#include "UI/Support/Navigation/NavigatorOptionsButton.h"

#include <algorithm>
#include <utility>

#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Navigation/NavigatorButton.h"
#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

using Core::Imaging::Image;

NavigatorOptionsButton::NavigatorOptionsButton(GxUiWindow& parent, std::vector<const Image*> images,
                                               Core::Types::Color color,
                                               NavigatorOptionsButtonHandler& handler)
    : GxUiWindow(parent, 0), images(std::move(images)), color(color), handler(handler) {}

Size NavigatorOptionsButton::GetPreferredSize() const {
    // The width is rounded once for the whole row: three images at a scale of 1.4 give 100 by 33
    // pixels, of which the cells cover 99 columns.
    const float side = cellSize * space.GetDpiScale();
    return {int32_t(side * GetCount()), int32_t(side)};
}

bool NavigatorOptionsButton::OnMouse(const GxUiMouseEvent& event) {
    if (event.kind == MouseEvent::LeftDown || event.kind == MouseEvent::LeftDoubleClick) {
        // Rounding may leave a column or two beyond the last cell.
        if (enabled)
            pressedIndex = std::min(event.point.x / space.ToPixels(cellSize), GetCount() - 1);
        return true;
    }
    if (event.kind != MouseEvent::LeftUp)
        return false;
    // Cleared whether or not the release counts. What gets selected is the cell of the press, even
    // if the pointer has moved to another cell since.
    const std::optional<int32_t> index = std::exchange(pressedIndex, std::nullopt);
    if (index && IsMouseInside()) {
        selectedIndex = *index;
        // Must stay the last use of the button, which may be gone when this returns.
        handler.OnOptionSelected(*this, *index);
    }
    return true;
}

void NavigatorOptionsButton::Draw(const GxUiDrawContext& context, DrawState& state) {
    const int32_t side = GetSize().height;
    for (int32_t i = 0; i < GetCount(); ++i) {
        const Image* plate = nullptr;
        if (i == 0)
            plate = context.resources.GetImage(Gx::UiImage::SemiRoundLeftPlate);
        else if (i == GetCount() - 1)
            plate = context.resources.GetImage(Gx::UiImage::SemiRoundRightPlate);

        const Rect cell = MakeRect({i * side, 0}, {side, side});
        const bool isHovered = Contains(cell, GetMousePosition());
        // An empty pressedIndex equals no cell, so without a press nothing is drawn as pressed.
        const bool isSelected = i == selectedIndex, isPressed = i == pressedIndex;
        GxUiPainter painter(*this, context, state);
        painter.SetIntensity(enabled, isSelected || (isPressed && isHovered));
        NavigatorButton::DrawCell(painter, cell, plate, images[i], color,
                                  (isHovered || isSelected) && !isPressed);
    }
}

}  // namespace UI::Support
