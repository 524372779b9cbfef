/*
 * Draws a thumb and lets the user drag it, reporting the new position to the handler. The thumb's
 * length comes from `proportion` and its place from `position`; the owner may set both, and is not
 * called back for that. A press on the thumb starts a drag, moves are scaled to the travel the
 * thumb has, and the release ends it.
 */
#include "UI/Support/Widgets/GxUiScrollbar.h"

#include <algorithm>

#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

Size GxUiScrollbar::GetPreferredSize() const {
    return axis.MakeSize(0, space.ToPixels(space.style.scrollbarThickness));
}

// At least a square, so that it can be grabbed however long the content is.
int32_t GxUiScrollbar::GetThumbLength() const {
    const int32_t length = axis.Along(GetSize());
    // The outer limit holds the thumb inside a bar that is shorter than it is thick.
    return std::min(std::max(int32_t(length * proportion + 0.5f), axis.Across(GetSize())), length);
}

Rect GxUiScrollbar::GetThumb() const {
    const Point corner = axis.MakePoint(int32_t(GetTravel() * position + 0.5f), 0);
    return Inset(MakeRect(corner, axis.MakeSize(GetThumbLength(), axis.Across(GetSize()))),
                 space.ToPixels(1));
}

bool GxUiScrollbar::HandleMouse(const GxUiMouseEvent& event) {
    switch (event.kind) {
        case MouseEvent::LeftDown:
            if (enabled && Contains(GetThumb(), event.point))
                drag = {axis.Along(event.point), position};
            return true;
        case MouseEvent::LeftUp:
            drag.reset();
            return true;
        case MouseEvent::Move:
            if (drag && GetTravel() > 0) {
                // Measured from where the drag began, so that rounding does not add up and the
                // thumb waits for a pointer that went past the end. With a travel of 150, 30
                // pixels add 0.2.
                const float moved = float(axis.Along(event.point) - drag->startPoint) / GetTravel();
                position = std::clamp(drag->startPosition + moved, 0.0f, 1.0f);
                handler.HandleScrollbarPositionChanged(*this);
            }
            return true;
        default:
            return false;
    }
}

void GxUiScrollbar::HandleDraw(const GxUiDrawContext& context, const DrawState& state) {
    GxUiPainter painter(*this, context, state);
    painter.SetIntensity(enabled, drag.has_value());
    const Rect thumb = GetThumb();
    if (drag || Contains(thumb, GetMousePosition()))
        painter.Hover(Inset(GetLocalRect(), painter.GetLineWidth()));
    painter.FillOutlined(thumb, space.style.textColor);
}

}  // namespace UI::Support
