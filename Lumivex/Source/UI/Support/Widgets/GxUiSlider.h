#pragma once

#include <optional>

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class GxUiPainter;
class GxUiSlider;

struct SliderRange {
    float low = 0, high = 0;
    bool operator==(const SliderRange&) const = default;
};

// Values run from 0 to 1. `isStart` marks the first change of a gesture, for its undo step.
class GxUiSliderHandler {
public:
    virtual void HandleSliderValueChanged(GxUiSlider& slider, float value, bool isStart) = 0;
    // The user drags a value with Ctrl, `isReversed` to the left. True lets it become this range.
    virtual bool HandleSliderSplit(GxUiSlider&, SliderRange, bool /*isReversed*/,
                                   bool /*isStart*/) {
        return false;
    }
    virtual void HandleSliderRangeChanged(GxUiSlider&, SliderRange, bool /*isStart*/) {}

protected:
    ~GxUiSliderHandler() = default;
};

// Shows a value, a range, or neither, as for a selection with mixed values. A knob follows the
// hidden pointer at half its speed, and at a twentieth with Shift. In a range Ctrl moves the other
// knob against it, and Alt along with it.
class GxUiSlider : public GxUiWindow {
public:
    enum class Styles {
        Standard,
        Custom,    // drawn by a derived class
        Gradient,  // from the fill colour to the gradient colour
        Hue
    };

    GxUiSlider(GxUiWindow& parent, GxUiSliderHandler& handler)
        : GxUiWindow(parent, 0), handler(handler) {}

    Size GetPreferredSize() const override;
    bool HandleMouse(const GxUiMouseEvent& event) override;
    void HandleDraw(const GxUiDrawContext& context, const DrawState& state) override;

    bool IsDragging() const { return drag.has_value(); }

    // At most one of these
    std::optional<float> value;
    std::optional<SliderRange> range;

    Styles style = Styles::Standard;
    Core::Types::Color fillColor, gradientColor;
    bool enabled = true;

protected:
    // For the custom style. They leave the state's layer above what they have drawn.
    virtual void DrawBackground(const GxUiDrawContext&, DrawState&, const Rect& /*bounds*/,
                                bool /*isHighlighted*/) {}
    virtual void DrawTrack(const GxUiDrawContext&, DrawState&, const Rect& /*track*/) {}
    virtual void DrawKnob(const GxUiDrawContext&, DrawState&, const Rect& /*knob*/) {}

private:
    enum class Knob { Value, Low, High };

    struct Drag {
        Drag(GxUiHost& host, Knob knob, Point point, Point centre)
            : pointerMode(host),
              knob(knob),
              grab{point.x - centre.x, point.y - centre.y},
              lastX(point.x) {}

        RelativePointerMode pointerMode;
        Knob knob;
        Point grab;  // from the middle of the knob
        int32_t lastX;
        bool isStart = true;
    };

    void Press(Point point);
    void Move(const GxUiMouseEvent& event);
    bool OfferSplit(float step);
    void MoveRange(float step, uint32_t modifiers);
    void Release();

    Rect GetTrack() const;
    Rect GetKnob(Knob knob) const;  // not valid while there is no such knob
    std::optional<Knob> FindKnobUnderMouse() const;
    Rect DrawBar(GxUiPainter& painter) const;

    GxUiSliderHandler& handler;
    std::optional<Drag> drag;
};

}  // namespace UI::Support
