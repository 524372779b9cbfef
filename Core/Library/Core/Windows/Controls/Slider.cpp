#include "Core/Windows/Controls/Slider.h"

#include <algorithm>
#include <cmath>

#include "Core/Windows/SubClassWindow.h"
#include "Platform/Windowing/Controls.h"

namespace Core::Windows::Controls {

Slider* Slider::Create(WindowHandle parent, SliderHandler& handler) {
    auto* slider = new Slider(handler);
    if (!slider->Window::Create(parent, {}, WindowFlags::Child | WindowFlags::Borderless))
        return nullptr;
    auto* trackbar = new SubClassWindow;
    if (!trackbar->Create(*slider, {.kind = Native::ControlKind::Slider, .tabStop = true})) {
        slider->DestroyHandle();
        return nullptr;
    }
    slider->trackbar = *trackbar;
    return slider;
}

void Slider::SetValue(float value) {
    const double wanted = (double(value) - Minimum) / (double(Maximum) - Minimum);
    share = std::isnan(wanted) ? 0 : std::clamp(wanted, 0.0, 1.0);
    ShowValue();
}

float Slider::GetValue() const {
    return float(Minimum + share * (double(Maximum) - Minimum));
}

void Slider::SetSteps(int32_t steps) {
    fixedRange = true;
    Native::SetSliderRange(trackbar.Handle, steps, true);
    ShowValue();
}

void Slider::ShowValue() {
    const int32_t range = Native::GetSliderRange(trackbar.Handle);
    const int32_t position = int32_t(share * range + 0.5);
    Native::SetSliderPosition(trackbar.Handle, position);
    if (fixedRange && range > 0)
        share = double(position) / range;
}

void Slider::OnFocusChanged(Message&) {
    if (Native::GetFocus() == Handle)
        trackbar.SetFocus();
}

void Slider::OnSize(Message&, uint16_t width, uint16_t height) {
    trackbar.Move(0, 0, width, height);
    if (!fixedRange)
        Native::SetSliderRange(trackbar.Handle, Native::GetSliderTravel(trackbar.Handle));
    ShowValue();
}

int64_t Slider::DefaultProc(const Native::Message& message) {
    if (message.type != Native::MessageType::Scroll || message.source != trackbar.Handle)
        return Window::DefaultProc(message);
    const int32_t range = Native::GetSliderRange(trackbar.Handle);
    // Letting go of the thumb where it was keeps the exact value.
    if (range > 0 && message.value != int32_t(share * range + 0.5))
        share = double(message.value) / range;
    handler.ValueChanged(*this);
    return 0;
}

}  // namespace Core::Windows::Controls
