#pragma once

#include <span>

#include "UI/Support/Control/FixtureFeatures.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace UI::Support {

// A slider whose track is divided into steps, each in its colour. The steps outlive it.
class StepSlider final : public GxUiSlider {
public:
    StepSlider(GxUiWindow& parent, GxUiSliderHandler& handler,
               std::span<const FeatureRow::Step> steps)
        : GxUiSlider(parent, handler), steps(steps) {
        style = Styles::Custom;
    }

private:
    void DrawBackground(const GxUiDrawContext& context, DrawState& state, const Rect& bounds,
                        bool isHighlighted) override;
    void DrawTrack(const GxUiDrawContext& context, DrawState& state, const Rect& track) override;
    void DrawKnob(const GxUiDrawContext& context, DrawState& state, const Rect& knob) override;

    const std::span<const FeatureRow::Step> steps;
};

}  // namespace UI::Support
