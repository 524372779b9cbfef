#pragma once

#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

class Slider;

class SliderHandler {
public:
    virtual void ValueChanged(Slider& slider) = 0;  // by the user; dragging calls it all the time

protected:
    ~SliderHandler() = default;
};

// Sets a value between two bounds by the place of a thumb, pixel by pixel or in steps. Resizing
// keeps the value.
class Slider : public Window {
public:
    // The handler must outlive the slider. Null when it cannot be created.
    static Slider* Create(WindowHandle parent, SliderHandler& handler);

    void SetValue(float value);  // as near as the bounds and steps allow; tells no handler
    float GetValue() const;
    void SetSteps(int32_t steps);  // between the bounds, each with a tick

    float Minimum = 0;  // at the left end
    float Maximum = 1;

    void OnFocusChanged(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    int64_t DefaultProc(const Native::Message& message) override;

private:
    explicit Slider(SliderHandler& handler) : handler(handler) {}
    void ShowValue();

    SliderHandler& handler;
    WindowHandle trackbar;
    double share = 0;         // of the way from the minimum to the maximum
    bool fixedRange = false;  // otherwise a step is a pixel
};

}  // namespace Core::Windows::Controls
