#include "UI/Support/Properties/GxUiDocumentPropertySlider.h"

namespace UI::Support {

GxUiDocumentPropertySlider::GxUiDocumentPropertySlider(
    GxUiWindow& parent, Model::Base::DocumentProperty<float>& property, float minimum,
    float maximum)
    : GxUiSlider(parent, *this),
      property(property),
      minimum(minimum),
      maximum(maximum),
      number(space, property) {
    FollowDocument();
}

bool GxUiDocumentPropertySlider::HandleMouse(const GxUiMouseEvent& event) {
    FollowDocument();
    return GxUiSlider::HandleMouse(event);
}

void GxUiDocumentPropertySlider::HandleDraw(const GxUiDrawContext& context,
                                            const DrawState& state) {
    FollowDocument();
    GxUiSlider::HandleDraw(context, state);
}

void GxUiDocumentPropertySlider::HandleSliderValueChanged(GxUiSlider&, float position,
                                                          bool isStart) {
    property.Set(minimum + (maximum - minimum) * position, isStart);
}

// While the user holds the knob, the news is that of the drag itself.
void GxUiDocumentPropertySlider::FollowDocument() {
    if (const std::optional<float> news = IsDragging() ? std::nullopt : number.TakeNews())
        value = (*news - minimum) / (maximum - minimum);
}

}  // namespace UI::Support
