/*
 * Edits a value or a range from 0 to 1 by dragging knobs. Press finds the knob, or makes one where
 * there was none, and opens a drag; Move adds the pointer's steps to the value or the range and
 * tells the handler; Release closes the drag and puts the pointer back on the knob. A value
 * dragged with Ctrl may turn into a range, and a range whose knobs have met becomes a value again
 * on release. Handlers are called during a drag and may change what the slider holds, so the knob
 * is looked up afresh for a move.
 */
#include "UI/Support/Widgets/GxUiSlider.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Core/Windows/KeyBinding.h"
#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

using Core::Windows::AltKey;
using Core::Windows::CtrlKey;
using Core::Windows::ShiftKey;

namespace {

// Of a knob, against the pointer
constexpr float normalSpeed = 0.5f, fineSpeed = 0.05f;

// Gives the lower bound for NaN.
float Limit(float value, float low = 0, float high = 1) {
    // fmin and fmax return the other operand for NaN, where std::clamp would pass it on.
    return std::fmin(std::fmax(value, low), high);
}

Point GetCentre(const Rect& rect) {
    return {(rect.Left + rect.Right) / 2, (rect.Top + rect.Bottom) / 2};
}

}  // namespace

Size GxUiSlider::GetPreferredSize() const {
    return {space.ToPixels(space.style.knobWidth), space.ToPixels(space.style.knobHeight)};
}

Rect GxUiSlider::GetTrack() const {
    // Less than half a knob, so that the knob overhangs the track's ends: a width of 12 gives 4,
    // while the knob's middle starts at 6.
    const int32_t margin = space.ToPixels(space.style.knobWidth) / 3;
    return MakeRect({margin, 0}, {GetSize().width - 2 * margin, GetSize().height});
}

Rect GxUiSlider::GetKnob(Knob knob) const {
    if (knob == Knob::Value ? !value : !range)
        return {};
    const float at = knob == Knob::Value ? *value : knob == Knob::Low ? range->low : range->high;
    // Qualified, so that a derived class with another preferred size still gets the style's knob.
    const Size size = GxUiSlider::GetPreferredSize(), room = GetSize();
    // An owner's value may lie far beyond the ends.
    const float left = Limit((room.width - size.width) * at + 0.5f, -1e6f, 1e6f);
    return MakeRect({int32_t(left), room.height / 2 - size.height / 2}, size);
}

std::optional<GxUiSlider::Knob> GxUiSlider::FindKnobUnderMouse() const {
    for (const Knob knob : {Knob::Value, Knob::Low, Knob::High}) {
        if (Contains(GetKnob(knob), GetMousePosition()))
            return knob;
    }
    return {};
}

bool GxUiSlider::HandleMouse(const GxUiMouseEvent& event) {
    if (event.kind == MouseEvent::LeftDown)
        Press(event.point);
    else if (event.kind == MouseEvent::Move)
        Move(event);
    else if (event.kind == MouseEvent::LeftUp)
        Release();
    else
        return false;
    return true;
}

// Only a slider without a knob jumps to the pointer.
void GxUiSlider::Press(Point point) {
    const Rect track = GetTrack();
    if (!enabled || track.GetWidth() <= 0)
        return;
    const bool jumps = !value && !range;
    if (jumps)
        value = Limit(float(point.x - track.Left) / track.GetWidth());
    const std::optional<Knob> knob = jumps ? Knob::Value : FindKnobUnderMouse();
    if (!knob)
        return;
    drag.emplace(space.host, *knob, point, GetCentre(GetKnob(*knob)));
    // The jump below is itself the start, so the moves after it belong to the same gesture.
    drag->isStart = !jumps;
    if (jumps)
        handler.HandleSliderValueChanged(*this, *value, true);
}

void GxUiSlider::Move(const GxUiMouseEvent& event) {
    const int32_t travel = GetTrack().GetWidth();
    // The owner may have taken the knob's value or range away during the drag.
    if (!drag || travel <= 0 || !GetKnob(drag->knob).Valid || event.point.x == drag->lastX)
        return;
    const int32_t distance = event.point.x - std::exchange(drag->lastX, event.point.x);
    // 10 pixels on a track of 100 add 0.05, or 0.005 with Shift.
    const float step = (event.modifiers & ShiftKey ? fineSpeed : normalSpeed) * distance / travel;
    if (drag->knob != Knob::Value)
        return MoveRange(step, event.modifiers);
    if (event.modifiers & CtrlKey && OfferSplit(step))
        return;
    value = Limit(*value + step);
    handler.HandleSliderValueChanged(*this, *value, std::exchange(drag->isStart, false));
}

// False when the drag goes on with one value.
bool GxUiSlider::OfferSplit(float step) {
    // A value of 0.5 with a step of -0.05 offers 0.45 to 0.55.
    const SliderRange proposed{Limit(*value - std::abs(step)), Limit(*value + std::abs(step))};
    const Watch watch = GetWatch();
    const bool isAccepted = handler.HandleSliderSplit(*this, proposed, step < 0, drag->isStart);
    // The handler may have destroyed the slider or ended the drag; true then keeps Move from
    // touching either.
    if (watch.expired() || !drag)
        return true;
    // Refused, the drag goes on with the value, unless the handler has cleared it.
    if (!isAccepted)
        return !value;
    value.reset();
    range = proposed;
    // The user goes on with the knob on the side the pointer went to.
    drag->knob = step > 0 ? Knob::High : Knob::Low;
    drag->isStart = false;
    return true;
}

void GxUiSlider::MoveRange(float step, uint32_t modifiers) {
    const float otherStep = modifiers & CtrlKey ? -step : modifiers & AltKey ? step : 0;
    auto& [low, high] = *range;
    // Each knob is limited by the other, so that they may meet but not cross. With 0.4 to 0.6,
    // Ctrl and a step of 0.05 on the low knob give 0.45 to 0.55.
    if (drag->knob == Knob::Low) {
        low = Limit(low + step, 0, high);
        high = Limit(high + otherStep, low, 1);
    } else {
        low = Limit(low + otherStep, 0, high);
        high = Limit(high + step, low, 1);
    }
    handler.HandleSliderRangeChanged(*this, *range, std::exchange(drag->isStart, false));
}

void GxUiSlider::Release() {
    if (!drag)
        return;
    const Rect knob = GetKnob(drag->knob);
    const Point grab = drag->grab;
    // Ends the relative pointer mode too, before the pointer is set.
    drag.reset();
    if (knob.Valid)
        SetCursorPosition({GetCentre(knob).x + grab.x, GetCentre(knob).y + grab.y});
    if (range && range->low == range->high) {
        value = range->low;
        range.reset();
    }
}

void GxUiSlider::HandleDraw(const GxUiDrawContext& context, const DrawState& state) {
    GxUiPainter painter(*this, context, state);
    painter.SetIntensity(enabled, IsDragging());
    // What a derived class changes in the state, but for the layer, stays its own.
    const auto drawCustom = [&](auto draw, auto... arguments) {
        DrawState own = painter.state;
        (this->*draw)(context, own, arguments...);
        painter.state.layer = own.layer;
    };
    const bool isCustom = style == Styles::Custom;
    const bool isHighlighted = drag || FindKnobUnderMouse();
    if (isCustom) {
        drawCustom(&GxUiSlider::DrawBackground, GetLocalRect(), isHighlighted);
        drawCustom(&GxUiSlider::DrawTrack, GetTrack());
    } else if (enabled && isHighlighted) {
        painter.Hover(GetLocalRect());
    }
    Rect span = Inset(isCustom ? GetTrack() : DrawBar(painter), painter.GetLineWidth());
    if (range) {
        // Between the middles of the knobs, which are drawn over its ends.
        span.Left = GetCentre(GetKnob(Knob::Low)).x;
        span.Right = GetCentre(GetKnob(Knob::High)).x;
        painter.Fill(span, painter.Dim(space.style.textColor));
    }
    for (const Knob which : {Knob::Value, Knob::Low, Knob::High}) {
        const Rect knob = GetKnob(which);
        if (knob.Valid && isCustom)
            drawCustom(&GxUiSlider::DrawKnob, knob);
        else if (knob.Valid)
            painter.FillOutlined(knob, space.style.textColor);
    }
}

Rect GxUiSlider::DrawBar(GxUiPainter& painter) const {
    using BlendMode = PrimitiveBuffer::BlendMode;
    Rect bar = GetTrack();
    // A track 20 high with a thickness of 6 loses 10 - 3 = 7 at the top and at the bottom.
    const int32_t narrowing = bar.GetHeight() / 2 - space.ToPixels(space.style.trackThickness) / 2;
    bar.Top += narrowing;
    bar.Bottom -= narrowing;
    painter.FillOutlined(bar, style == Styles::Gradient ? fillColor : space.style.trackColor);
    const Rect inside = Inset(bar, painter.GetLineWidth());
    // The ramp's alpha grows to the right, so the gradient colour covers the fill colour there and
    // leaves it bare on the left.
    if (style == Styles::Gradient)
        painter.DrawImage(inside, painter.context.alphaRamp, painter.Dim(gradientColor),
                          BlendMode::Alpha);
    else if (style == Styles::Hue)
        painter.DrawImage(inside, painter.context.hueRamp, painter.Dim({255, 255, 255}),
                          BlendMode::Opaque);
    return bar;
}

}  // namespace UI::Support
