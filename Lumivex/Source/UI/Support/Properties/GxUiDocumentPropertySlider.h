#pragma once

#include "UI/Support/Properties/WatchedNumber.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support {

// Edits a number of the document, with one undo step for each drag. It must not be dragged once the
// number's node has gone.
class GxUiDocumentPropertySlider final : private GxUiSliderHandler, public GxUiSlider {
public:
    // The ends of the track differ.
    GxUiDocumentPropertySlider(GxUiWindow& parent, Model::Base::DocumentProperty<float>& property,
                               float minimum, float maximum);

    bool HandleMouse(const GxUiMouseEvent& event) override;
    void HandleDraw(const GxUiDrawContext& context, const DrawState& state) override;

private:
    void HandleSliderValueChanged(GxUiSlider& slider, float position, bool isStart) override;
    void FollowDocument();

    Model::Base::DocumentProperty<float>& property;
    const float minimum, maximum;
    WatchedNumber number;
};

}  // namespace UI::Support
