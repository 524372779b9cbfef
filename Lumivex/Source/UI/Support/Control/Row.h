#pragma once

#include <cstdint>
#include <optional>

#include "UI/Support/Control/FixtureWindow.h"
#include "UI/Support/Widgets/GxUiEditBox.h"
#include "UI/Support/Widgets/GxUiSlider.h"

namespace Model::Base {
class DmxUniverseFeedbackBuffer;
}

namespace UI::Support {

// One feature of the fixtures of a window. Where these differ the slider has no knob.
class ControlPane::Row final : public GxUiWindow,
                               private GxUiSliderHandler,
                               private GxUiEditBoxHandler {
public:
    static constexpr int32_t height = 20;  // at 96 dpi

    Row(GxUiWindow& parent, FixtureWindow& owner, const FeatureRow& description);

    void SetEnabled(bool enabled);
    bool TakeFocus();           // false when nothing can be typed here
    void Want(float position);  // as if the user had moved the knob there, from 0 to 1
    bool HasChange() const { return wanted.has_value(); }

    // Only these two touch the fixtures, with the project held.
    void ApplyChange(Model::Base::DmxUniverseFeedbackBuffer& buffer);  // when it has one
    void RefreshValue(int64_t now);

    Size GetPreferredSize() const override;
    void SetRect(const Rect& newRect) override;

    const FeatureRow& description;
    const Core::Types::Ref<GxUiLabel> label;
    const Core::Types::Ref<GxUiSlider> slider;
    // They show the same text in the same place: the box where it can be typed.
    const Core::Types::Ref<GxUiEditBox> box;
    const Core::Types::Ref<GxUiLabel> text;

private:
    void HandleSliderValueChanged(GxUiSlider&, float position, bool) override { Want(position); }
    bool IsEditBoxTextValid(GxUiEditBox&) override { return ReadBox().has_value(); }
    void HandleEditBoxTab(GxUiEditBox&, uint32_t modifiers) override;
    void HandleEditBoxCommit(GxUiEditBox&) override;

    std::optional<float> ReadFixtures() const;
    std::optional<float> ReadBox() const;
    void Show(std::optional<float> position);
    Core::Types::String Format(std::optional<float> position) const;

    FixtureWindow& owner;
    std::optional<float> wanted;  // a value of the feature that has not been set yet
    bool wasEdited = false;       // since the last frame
    int64_t sparedUntil = 0;
};

}  // namespace UI::Support
