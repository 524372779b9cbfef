/*
 * Carries one feature value both ways between the controls of a row and the fixtures of its owner.
 * Slider moves and committed text end in Want, which keeps the value in `wanted` and shows it at
 * once. ApplyChange later writes it to the fixtures, and RefreshValue reads them back into Show
 * once an edit has had time to arrive. Places on the slider run from 0 to 1, `wanted` is a value
 * of the feature, and the text shows that value times description.scale.
 */
#include "UI/Support/Control/Row.h"

#include <cmath>
#include <utility>

#include "Application/Settings/Translator.h"
#include "Core/Types/Expression.h"
#include "Core/Windows/KeyBinding.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "UI/Support/Control/PaneWindow.h"
#include "UI/Support/Control/StepSlider.h"

namespace UI::Support {

using Core::Types::String;
using Model::Base::Fixture;
using Unit = Core::Types::Units::Kind;

namespace {

constexpr int32_t labelWidth = 82, sliderWidth = 126, valueWidth = 86;  // at 96 dpi

// A head is still on its way for a while, and a console answers late: the knob would spring back.
constexpr int64_t spareTime = 1000;  // milliseconds
// Of the track. Fixtures that are nearer to each other than this count as equal.
constexpr float tolerance = 0.0005f;

// The first match decides: a row with steps gets neither the hue nor the gradient style. The
// caller's Ref takes over the new slider.
GxUiSlider* CreateSlider(GxUiWindow& parent, GxUiSliderHandler& handler, const FeatureRow& row) {
    if (!row.steps.empty())
        return new StepSlider(parent, handler, row.steps);
    auto* slider = new GxUiSlider(parent, handler);
    if (row.feature == Model::Base::Feature::Hue) {
        slider->style = GxUiSlider::Styles::Hue;
    } else if (row.gradient) {
        slider->style = GxUiSlider::Styles::Gradient;
        slider->fillColor = row.gradient->from;
        slider->gradientColor = row.gradient->to;
    }
    return slider;
}

}  // namespace

// Keeps references to the description and the owner, so both must outlive the row. Until
// RefreshValue has read the fixtures it shows no knob and the text for mixed values.
ControlPane::Row::Row(GxUiWindow& parent, FixtureWindow& owner, const FeatureRow& description)
    : GxUiWindow(parent, 0),
      description(description),
      label(new GxUiLabel(*this, description.label)),
      slider(CreateSlider(*this, *this, description)),
      box(new GxUiEditBox(*this, *this)),
      text(new GxUiLabel(*this)),
      owner(owner) {
    box->allowedCharacters = Core::Types::Units::GetAllowedCharacters(description.unit);
    text->alignment = TextAlignment::Right;
    Show(std::nullopt);
}

Size ControlPane::Row::GetPreferredSize() const {
    return {space.ToPixels(labelWidth + sliderWidth + valueWidth), space.ToPixels(height)};
}

// Label and value keep their widths and the slider takes the rest. At 96 dpi a row of 300 by 20
// has left = 82 and right = 214: the label gets 78, the slider 132 and the box 82 by 16, starting
// at 218.
void ControlPane::Row::SetRect(const Rect& newRect) {
    GxUiWindow::SetRect(newRect);
    const auto [width, rowHeight] = GetSize();
    const int32_t gap = space.ToPixels(4), inset = space.ToPixels(2);
    const int32_t left = space.ToPixels(labelWidth), right = width - space.ToPixels(valueWidth);
    label->SetRect(MakeRect({}, {left - gap, rowHeight}));
    slider->SetRect(MakeRect({left, 0}, {right - left, rowHeight}));
    box->SetRect(MakeRect({right + gap, inset}, {width - right - gap, rowHeight - 2 * inset}));
    text->SetRect(MakeRect({right + gap, 0}, {width - right - gap - inset, rowHeight}));
}

// Steps are chosen by name, so their row shows the text and not the box even when enabled. A
// change that has not been applied yet is dropped in either direction.
void ControlPane::Row::SetEnabled(bool enabled) {
    slider->enabled = enabled;
    box->SetVisible(enabled && description.steps.empty());
    text->SetVisible(!box->IsVisible());
    text->isFaint = !enabled;
    wanted.reset();
}

bool ControlPane::Row::TakeFocus() {
    if (box->IsVisible())
        space.SetFocus(box.Get());
    return box->IsVisible();
}

// The text label still holds what Show wrote last, so a difference means that something was typed.
// Text that ReadBox refuses is not committed, but the focus moves on all the same.
void ControlPane::Row::HandleEditBoxTab(GxUiEditBox&, uint32_t modifiers) {
    if (box->GetText() != text->text && ReadBox())
        HandleEditBoxCommit(*box);
    owner.paneWindow.FocusNextRow(*this, modifiers & Core::Windows::ShiftKey);
}

// Needs text that ReadBox accepts, since the result is dereferenced untested; IsEditBoxTextValid
// and the Tab handler ask the same question.
void ControlPane::Row::HandleEditBoxCommit(GxUiEditBox&) {
    Want(*ReadBox());
    box->OnFocusGained();  // keeps the new text, and selects it for the next entry
}

// The place on the slider; what lies beyond an end is that end.
std::optional<float> ControlPane::Row::ReadBox() const {
    using Core::Types::Expression::Error;
    Error error = Error::None;
    const float typed = Core::Types::Expression::Evaluate(box->GetText(), description.unit, error);
    if (box->GetText().IsEmpty() || !std::isfinite(typed) ||
        (error != Error::None && error != Error::OutOfRange))
        return {};
    // Divides by the scale that Format multiplies with, so that shown text reads back as the same
    // value.
    return description.GetPosition(typed / description.scale);
}

void ControlPane::Row::Want(float position) {
    if (!slider->enabled)
        return;  // a drag that began before the snapshot did
    // Kept as a value and not as a place, ready for the fixtures. Several calls before the next
    // ApplyChange leave just the last one.
    wanted = description.GetValue(position);
    wasEdited = true;
    Show(position);
}

// Call it only when HasChange is true, as an empty `wanted` is dereferenced here. Taking the value
// out also clears it, so one edit is written once, to each target of each fixture.
void ControlPane::Row::ApplyChange(Model::Base::DmxUniverseFeedbackBuffer& buffer) {
    const float value = *std::exchange(wanted, std::nullopt);
    for (Fixture* fixture : owner.group.fixtures) {
        for (const auto& [index, isSecondEmitter] : description.targets)
            fixture->SetFeatureValueForEmitter(description.feature, isSecondEmitter, index, value,
                                               &buffer);
    }
}

void ControlPane::Row::RefreshValue(int64_t now) {
    // The exchange stands first so that the flag is cleared during a drag too. An edit seen at
    // 5000 spares the row until 6000: frames before that leave the knob alone, and the one at 6000
    // reads the fixtures again.
    if (std::exchange(wasEdited, false) || slider->IsDragging())
        sparedUntil = now + spareTime;
    if (now < sparedUntil || box->HasFocus())
        return;
    // Two empty places count as equal, so fixtures that stay mixed cause no redraw.
    if (const std::optional<float> position = ReadFixtures(); position != slider->value)
        Show(position);
}

// The place on the slider; none where they differ.
std::optional<float> ControlPane::Row::ReadFixtures() const {
    // The first target speaks for all that ApplyChange writes. There must be at least one target
    // and one fixture.
    const FeatureRow::Target& target = description.targets.front();
    const auto read = [&](const Fixture* fixture) {
        return fixture->GetFeatureValueForEmitter(description.feature, target.isSecondEmitter,
                                                  target.index);
    };
    const std::vector<Fixture*>& fixtures = owner.group.fixtures;
    const std::optional<float> first = read(fixtures.front());
    if (!first || !std::isfinite(*first))
        return {};
    const float position = description.GetPosition(*first);
    // Each fixture is compared with the first, not with its neighbour: places 0.5000 and 0.5004
    // agree, 0.5000 and 0.5010 do not.
    const auto agrees = [&](const Fixture* fixture) {
        const std::optional<float> value = read(fixture);
        return value == first ||
               (value && std::abs(description.GetPosition(*value) - position) <= tolerance);
    };
    return std::all_of(fixtures.begin() + 1, fixtures.end(), agrees) ? std::optional(position)
                                                                     : std::nullopt;
}

// Slider, label and box change together here; the Tab handler relies on box and label being equal
// until someone types.
void ControlPane::Row::Show(std::optional<float> position) {
    slider->value = position;
    text->text = Format(position);
    box->SetText(text->text);
    space.RequestRedraw();
}

String ControlPane::Row::Format(std::optional<float> position) const {
    if (!position)
        return Application::Translator::Translate(U"Property", U"MixedValues");
    if (!description.steps.empty())
        return description.GetStep(*position).name;
    // Who types 50 must not be shown the 50.2 of the nearest level.
    const float stepsPerUnit = description.unit == Unit::Percentage          ? 100
                               : description.unit == Unit::Angle             ? 10
                               : description.unit == Unit::ColourTemperature ? 0.1f
                                                                             : 1000;
    // A percentage of 0.502 becomes round(50.2) / 100 = 0.5, and a colour temperature of 5604
    // becomes round(560.4) / 0.1 = 5600. Only the text is rounded, not the place of the knob.
    const float value = description.GetValue(*position) * description.scale;
    return Core::Types::Units::Format(std::round(value * stepsPerUnit) / stepsPerUnit,
                                      description.unit);
}

}  // namespace UI::Support
