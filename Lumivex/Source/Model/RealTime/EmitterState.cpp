/*
 * Turns channel functions into the colour of one emitter. A table links each function code to a
 * stored value and to the condition under which it counts; codes outside it select the colour mode
 * or go to the strobe. Apply sets targets, Advance moves the current values towards them, and
 * ComputeColour reads only the current values, in the way the colour mode asks for. Reset has to
 * come first, because it gives the mode to rest in and the levels that must not start at 0.
 */
#include "Model/RealTime/EmitterState.h"

#include <algorithm>
#include <bit>
#include <utility>

#include "Core/Types/Color.h"
#include "Model/RealTime/MechanicalColorimetry.h"

namespace Model::RealTime {

using Core::Types::Composite::Vector3f;

namespace {

using Code = FunctionCode;
using Mode = FunctionAttribute;

// When a function counts.
enum class Gate {
    Always,            // and its override is never released
    InMode,            // while the colour mode is its attribute
    InModeOrOverride,  // or when it has the override flag
};

struct Rule {
    Code code;
    EmitterState::Value value;
    Gate gate;
    Mode forcedMode = Mode::None;  // what an override switches to
};

// ColorTemperature has a forced mode but no override gate: an override first switches to
// Temperature, and the function then counts only if that is its attribute.
constexpr Rule rules[] = {
    {Code::White, EmitterState::White, Gate::InModeOrOverride, Mode::Additive},
    {Code::Red, EmitterState::Red, Gate::InModeOrOverride, Mode::Additive},
    {Code::Green, EmitterState::Green, Gate::InModeOrOverride, Mode::Additive},
    {Code::Blue, EmitterState::Blue, Gate::InModeOrOverride, Mode::Additive},
    {Code::Extra1, EmitterState::Extra1, Gate::InModeOrOverride, Mode::Additive},
    {Code::Extra2, EmitterState::Extra2, Gate::InModeOrOverride, Mode::Additive},
    {Code::Extra3, EmitterState::Extra3, Gate::InModeOrOverride, Mode::Additive},
    {Code::Extra4, EmitterState::Extra4, Gate::InModeOrOverride, Mode::Additive},
    {Code::Extra5, EmitterState::Extra5, Gate::InModeOrOverride, Mode::Additive},
    {Code::Lamp, EmitterState::Lamp, Gate::Always},
    {Code::Master, EmitterState::Master, Gate::Always},
    {Code::ColorTemperature, EmitterState::ColorTemperature, Gate::InMode, Mode::Temperature},
    {Code::Mix1, EmitterState::Mix1, Gate::InModeOrOverride, Mode::Mix},
    {Code::Mix2, EmitterState::Mix2, Gate::InModeOrOverride, Mode::Mix},
    {Code::Mix3, EmitterState::Mix3, Gate::InModeOrOverride, Mode::Mix},
    {Code::WhitePoint, EmitterState::WhitePoint, Gate::InMode},
    {Code::Hue, EmitterState::Hue, Gate::InMode},
    {Code::HsiIntensity, EmitterState::HsiIntensity, Gate::InMode},
    {Code::Saturation, EmitterState::Saturation, Gate::InMode},
    {Code::CieX, EmitterState::CieX, Gate::InMode},
    {Code::CieY, EmitterState::CieY, Gate::InMode},
    {Code::CieBrightness, EmitterState::CieBrightness, Gate::InMode},
};

const Rule* FindRule(Code code) {
    const Rule* rule = std::ranges::find(rules, code, &Rule::code);
    return rule != std::end(rules) ? rule : nullptr;
}

// A control of 0.5 on a range from 0 to 0.85 gives 0.425.
float GetPosition(const EmitterColorimetry::Range& range, float control) {
    return range.From + (range.To - range.From) * control;
}

}  // namespace

void EmitterState::SetInertia(float travelTime) {
    for (TimedValue& value : values)
        value.TravelTime = travelTime;
    // Has to follow the loop, which would give these three the travel time of a filament.
    for (const Value instant : {ColorTemperature, WhitePoint, Master})
        values[instant].TravelTime = 0;
}

void EmitterState::Reset(FunctionAttribute restMode) {
    for (TimedValue& value : values)
        value.Reset(0);
    // Factors rest at 1. With Lamp or Master at 0, ComputeColour would multiply each colour down
    // to black.
    for (const Value full : {Lamp, Master, HsiIntensity, CieBrightness})
        values[full].Reset(1);
    // Advance skips the values until Set marks them again.
    moving = 0;
    colorMode = restMode;
    colorModeOverridden = colorModeChanged = addressed = false;
    strobe.Reset();
}

bool EmitterState::IsDrivenBy(FunctionCode code) {
    return FindRule(code) || code == Code::ColorMode || Strobe::IsDrivenBy(code);
}

ApplyResult EmitterState::Apply(const ChannelFunction& function, float value,
                                const FixtureDescription::StrobeLimits& limits, uint32_t now,
                                uint32_t strobeSeed) {
    // Its first function may light it without moving a value: complemented, 0 is full.
    colorModeChanged |= !std::exchange(addressed, true);
    if (function.Function == Code::ColorMode)
        return SelectColorMode(function);
    const Rule* rule = FindRule(function.Function);
    // A code without a rule is left to the strobe, so a new value needs its line in the table to
    // be reached.
    if (!rule)
        return strobe.Apply(function, value, limits, now, strobeSeed);

    // Kept so that a mode switched by the override below is reported as a changed selection.
    const Mode formerMode = colorMode;
    if (function.Override && rule->forcedMode != Mode::None)
        SetColorMode(rule->forcedMode, true);
    // A Red function with the attribute Additive is ignored in Hsi mode; with the override flag it
    // has just forced Additive, and counts.
    const bool counts = rule->gate == Gate::Always || colorMode == function.Attribute ||
                        (rule->gate == Gate::InModeOrOverride && function.Override);
    if (!counts)
        return ApplyResult::NotAddressed;
    Set(rule->value, value, function.Override);
    return colorMode != formerMode ? ApplyResult::SelectionChanged : ApplyResult::Applied;
}

ApplyResult EmitterState::SelectColorMode(const ChannelFunction& function) {
    // An override holds the mode until it is released or another override replaces it; a plain
    // selection is accepted without effect.
    if (colorModeOverridden && !function.Override)
        return ApplyResult::Applied;
    const bool differs = function.Attribute != colorMode;
    SetColorMode(function.Attribute, function.Override);
    if (!differs)
        return ApplyResult::Applied;
    // A temperature from the former mode must not colour the new one. 0 stands for none, and
    // ComputeColour then takes the white of the calibration.
    Set(ColorTemperature, 0, false);
    return ApplyResult::SelectionChanged;
}

void EmitterState::SetColorMode(FunctionAttribute mode, bool overridden) {
    colorModeOverridden = overridden;
    // The flag gathers changes until Advance reports them, so a switch there and back between two
    // calls still counts as one.
    colorModeChanged |= std::exchange(colorMode, mode) != mode;
}

void EmitterState::Set(Value value, float target, bool override) {
    values[value].Set(target, override);
    // Without its bit the value would never be advanced. The 22 values fit in the 32 bits.
    moving |= 1u << value;
}

void EmitterState::Release(const ChannelFunction& function, FunctionAttribute restMode) {
    if (function.Function == Code::ColorMode) {
        SetColorMode(restMode, false);
    } else if (const Rule* rule = FindRule(function.Function)) {
        // The mode returns to the one at rest, not to the one that was selected before the
        // override.
        if (function.Override && rule->forcedMode != Mode::None)
            SetColorMode(restMode, false);
        // Only the flag is cleared; the target stays until another function sets it.
        if (rule->gate != Gate::Always)
            values[rule->value].Overridden = false;
    } else {
        strobe.Release();
    }
}

void EmitterState::RestartPulse(const ChannelFunction& function, uint32_t now) {
    if (colorMode == function.Attribute || function.Override)
        strobe.RestartPulse(now, function.Override);
}

bool EmitterState::Advance(uint32_t now, int32_t elapsed) {
    bool changed = strobe.Advance(now);
    // Works on a copy, as bits of `moving` are cleared on the way. Each step drops the lowest bit:
    // 0b1010 visits the values 1 and 3.
    for (uint32_t left = moving; left != 0; left &= left - 1) {
        const int index = std::countr_zero(left);
        TimedValue& value = values[index];
        changed |= value.Advance(elapsed);
        if (value.Current == value.Target)
            moving &= ~(1u << index);
    }
    // The exchange stands first so that it runs even when something has moved; behind the || the
    // flag could stay set and report the same change again.
    return std::exchange(colorModeChanged, false) || changed;
}

std::optional<float> EmitterState::GetCurrentValue(FunctionCode code) const {
    const Rule* rule = FindRule(code);
    return rule ? std::optional(values[rule->value].Current) : std::nullopt;
}

// Needs three values in a row in the enum, as Red, Green, Blue and Mix1 to Mix3 are. Complemented,
// 0.25 becomes 0.75.
Vector3f EmitterState::GetLevels(Value first, bool complement) const {
    const Vector3f levels{values[first].Current, values[first + 1].Current,
                          values[first + 2].Current};
    return complement ? Vector3f{1, 1, 1} - levels : levels;
}

Vector3f EmitterState::ComputeColour(const EmitterColorimetry& calibration,
                                     const MechanicalColorimetry& model, bool complement) const {
    const auto get = [&](Value value) { return values[value].Current; };
    const float level = get(Master) * get(Lamp);
    switch (colorMode) {
        case Mode::Additive:
            // The colour of a filament depends on how far it is dimmed, so the level goes into the
            // model instead of scaling the result.
            if (calibration.Incandescent && calibration.Channels == calibration.whiteChannel)
                return model.GetFilamentColor(get(White) * level);
            return ComputeAdditiveColour(model, complement) * level;
        case Mode::Temperature:
        case Mode::SecondTemperature: {
            const float kelvin = get(ColorTemperature);
            return model.GetWhite(kelvin != 0 ? kelvin : calibration.GetWhiteTemperature()) * level;
        }
        case Mode::Mix:
        case Mode::SecondMix:
            return model.GetMix(GetLevels(Mix1, complement), get(WhitePoint)) * level;
        case Mode::Hsi:
        case Mode::SecondHsi: {
            // Hue becomes degrees, 0.5 being 180. Intensity is halved because HSL is purest at a
            // lightness of 0.5; at 1 every hue would be white.
            const Vector3f hsl{get(Hue) * 360, get(Saturation), get(HsiIntensity) / 2};
            return model.GetMix(Core::Types::Color::HslToRgb(hsl), get(WhitePoint)) * level;
        }
        case Mode::CieXy: {
            const Core::Types::XyColor wanted{GetPosition(calibration.XRange, get(CieX)),
                                              GetPosition(calibration.YRange, get(CieY))};
            // A negative brightness is raised to 0, or it would take light away.
            return model.GetNearestColor(wanted) * (std::max(get(CieBrightness), 0.f) * level);
        }
        default:
            return {};
    }
}

Vector3f EmitterState::ComputeAdditiveColour(const MechanicalColorimetry& model,
                                             bool complement) const {
    // White is added as it stands, even when the coloured channels are complemented.
    Vector3f color = model.GetChannelColor(White) * values[White].Current;
    const float whitePoint = values[WhitePoint].Current;
    // On this path only red, green and blue are mixed; the levels of the extra channels are not
    // read.
    if (model.MixesThroughCalibration(whitePoint))
        return color + model.GetCalibratedMix(GetLevels(Red, complement), whitePoint);
    for (uint32_t left = model.GetColoredChannels(); left != 0; left &= left - 1) {
        // The channel number serves as index into the values too, which holds while both enums
        // begin in the same order.
        const int channel = std::countr_zero(left);
        const float level = values[channel].Current;
        color += model.GetChannelColor(channel) * (complement ? 1 - level : level);
    }
    return color;
}

}  // namespace Model::RealTime
