/*
 * Turns presses on a round button into calls to its handler, and draws the button. A left press
 * starts in Press, moves go to Move while it lasts, and the left release ends it in Release; the
 * behaviour decides which of these reach the handler. Since a handler may destroy the button, its
 * call comes last on each path, and no member is used after it.
 */
#include "UI/Support/Navigation/NavigatorButton.h"

#include <cstdlib>
#include <utility>

#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

using Core::Imaging::Image;
using Core::Types::Color;

NavigatorButton::NavigatorButton(GxUiWindow& parent, Behaviour behaviour, const Image* image,
                                 Color color, NavigatorButtonHandler& handler)
    : GxUiWindow(parent, 0), image(image), behaviour(behaviour), color(color), handler(handler) {}

// Cut to whole pixels: at a scale of 1.25 the side is 28 * 1.25 = 35.
Size NavigatorButton::GetPreferredSize() const {
    const auto side = int32_t(diameter * space.GetDpiScale());
    return {side, side};
}

bool NavigatorButton::OnMouse(const GxUiMouseEvent& event) {
    const Rect place = GetAbsoluteRect();
    const Point point{place.Left + event.point.x, place.Top + event.point.y};
    switch (event.kind) {
        case MouseEvent::LeftDown:
        case MouseEvent::LeftDoubleClick:
            if (enabled)
                Press(point, event.modifiers);
            return true;
        case MouseEvent::Move:
            if (pressed)  // other buttons of the mouse bring moves too
                Move(point, event.modifiers);
            return true;
        case MouseEvent::LeftUp:
            // Cleared before Release, as the handler may destroy the button. A release without a
            // press of its own does nothing, while one that comes after the button was disabled
            // still ends the drag.
            if (std::exchange(pressed, false))
                Release();
            return true;
        default:
            return false;
    }
}

void NavigatorButton::Press(Point point, uint32_t modifiers) {
    pressed = true;
    pressPoint = lastPoint = point;
    if (behaviour == Behaviour::Drag) {
        pointerLock = std::make_unique<RelativePointerMode>(space.host);
        handler.OnButtonDragBegin(*this, modifiers);
    }
}

void NavigatorButton::Move(Point point, uint32_t modifiers) {
    const Point last = std::exchange(lastPoint, point);
    if (behaviour == Behaviour::Drag)
        return handler.OnButtonDrag(*this, {point.x - last.x, point.y - last.y});

    // The larger of the two distances counts: with a drag distance of 4, a pull of 3 across and 5
    // down is 5, and lets go.
    const int32_t pull =
        std::max(std::abs(point.x - pressPoint.x), std::abs(point.y - pressPoint.y));
    if (behaviour == Behaviour::DragOut && pull > space.host.GetDragDistance()) {
        space.EndCapture(point, modifiers);
        handler.OnButtonDraggedOut(*this);
    }
}

void NavigatorButton::Release() {
    // Moved to a local, so that the lock lasts through the handler's call even if that destroys
    // the button, and ends on return.
    const std::unique_ptr<RelativePointerMode> lock = std::move(pointerLock);
    if (behaviour == Behaviour::Drag)
        handler.OnButtonDragEnd(*this);
    else if (behaviour == Behaviour::Click && IsMouseInside())
        handler.OnButtonClicked(*this);
}

void NavigatorButton::Draw(const GxUiDrawContext& context, DrawState& state) {
    GxUiPainter painter(*this, context, state);
    painter.SetIntensity(enabled, pressed && IsMouseInside());
    DrawCell(painter, GetLocalRect(), context.resources.GetImage(Gx::UiImage::RoundPlate), image,
             color, IsMouseInside() && !pressed);
}

void NavigatorButton::DrawCell(GxUiPainter painter, const Rect& cell, const Image* plate,
                               const Image* icon, Color color, bool glows) {
    using BlendMode = PrimitiveBuffer::BlendMode;
    painter.state.texture = plate;
    painter.Fill(cell, {0, 0, 0}, BlendMode::Alpha);
    // The glow adds the button's own colour to the dark plate; the icon then needs full alpha
    // again.
    color.alpha = glows ? 22 : 6;
    painter.Fill(cell, color, BlendMode::Additive);
    color.alpha = 255;
    if (icon)
        painter.DrawImage(cell, *icon, painter.Dim(color), BlendMode::Alpha);
}

}  // namespace UI::Support
