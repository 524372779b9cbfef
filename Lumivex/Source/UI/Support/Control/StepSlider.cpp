/*
 * Draws the highlight, the divided track and the knob of a slider with steps. Each part moves
 * state.layer on, so that what is drawn next with the same state lies above it.
 */
#include "UI/Support/Control/StepSlider.h"

#include <algorithm>

#include "UI/Support/Widgets/GxUiPainter.h"

namespace UI::Support {

void StepSlider::DrawBackground(const GxUiDrawContext& context, DrawState& state,
                                const Rect& bounds, bool isHighlighted) {
    if (enabled && isHighlighted)
        GxUiPainter(*this, context, state).Hover(bounds);
    ++state.layer;
}

// Each step has the stretch in which the knob chooses it: the first and the last half of one.
void StepSlider::DrawTrack(const GxUiDrawContext& context, DrawState& state, const Rect& track) {
    GxUiPainter painter(*this, context, state);
    painter.SetIntensity(enabled, IsDragging());
    // Leaves a bar of the style's thickness in the middle of the track: a height of 20 and a
    // thickness of 6 give 7.
    const int32_t narrowing =
        track.GetHeight() / 2 - space.ToPixels(space.style.trackThickness) / 2;
    const int32_t knobWidth = GetPreferredSize().width;
    const float stride = float(GetSize().width - knobWidth) / float(steps.size() - 1);
    Rect stretch{track.Left, track.Top + narrowing, track.Left, track.Bottom - narrowing, true};
    for (size_t i = 0; i < steps.size(); ++i) {
        const bool isLast = i + 1 == steps.size();
        // Borders lie halfway between two knob centres. With a width of 126, a knob of 10 and
        // three steps the stride is 58 and the borders are 34 and 92. The last stretch ends with
        // the track, so rounding leaves no gap.
        stretch.Right = isLast ? track.Right : int32_t(knobWidth / 2 + (float(i) + 0.5f) * stride);
        painter.FillOutlined(stretch, steps[i].color.value_or(space.style.trackColor));
        stretch.Left = stretch.Right;
    }
    state.layer = painter.state.layer;
}

void StepSlider::DrawKnob(const GxUiDrawContext& context, DrawState& state, const Rect& knob) {
    GxUiPainter painter(*this, context, state);
    painter.SetIntensity(enabled, IsDragging());
    painter.FillOutlined(knob, space.style.textColor);
    state.layer = painter.state.layer;
}

}  // namespace UI::Support
