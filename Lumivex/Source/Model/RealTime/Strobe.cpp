/*
 * Turns shutter functions into a shutter that is open or closed at a given time. Apply only
 * records the mode, frequency and flash length; Advance then works out the shutter's state for the
 * moment, and the exposure looks back from the time of that last advance. The place in the flash
 * cycle is not counted up but is the sum of phase and time, so whatever changes the period has to
 * adjust the phase.
 */
#include "Model/RealTime/Strobe.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Model/RealTime/FlashPattern.h"
#include "Model/RealTime/NewRandom.h"

namespace Model::RealTime {

Strobe::Strobe() : random(NewRandom()) {}

bool Strobe::IsDrivenBy(FunctionCode code) {
    // The range test relies on the strobe codes lying next to each other in the enumeration.
    return code == FunctionCode::Shutter || code == FunctionCode::FlashDuration ||
           (code >= FunctionCode::StrobeFrequency && code <= FunctionCode::StrobeDuty);
}

ApplyResult Strobe::Apply(const ChannelFunction& function, float value,
                          const FixtureDescription::StrobeLimits& limits, uint32_t now,
                          uint32_t seed) {
    const bool isCommand = function.Attribute >= FunctionAttribute::Open &&
                           function.Attribute <= FunctionAttribute::ThirdRandomInStep;
    if (function.Function == FunctionCode::Shutter && !isCommand)
        return ApplyResult::NotAddressed;
    // A blocked function still counts as applied: it belongs to the shutter, though an override
    // keeps it from having an effect.
    if (shutter.IsBlocked(function.Override))
        return ApplyResult::Applied;
    shutter.Overridden = function.Override;

    switch (function.Function) {
        case FunctionCode::FlashDuration:
            // An explicit length drops the duty, or the next change of frequency would overwrite
            // it.
            duty = noDuty;
            flashDuration = limits.MinDuration + (limits.MaxDuration - limits.MinDuration) * value;
            break;
        case FunctionCode::StrobeFrequency:
            SetFrequency(limits.MinFrequency + (limits.MaxFrequency - limits.MinFrequency) * value);
            break;
        case FunctionCode::StrobeHoldOpen:
            SetFrequency(heldOpen);
            break;
        case FunctionCode::StrobeHoldClosed:
            SetFrequency(heldClosed);
            break;
        case FunctionCode::StrobeDuty:
            duty = value;
            UpdateFlashFromDuty();
            break;
        default:
            Command(function, now, seed);
    }
    return ApplyResult::Applied;
}

void Strobe::Command(const ChannelFunction& function, uint32_t now, uint32_t seed) {
    const FunctionAttribute command = function.Attribute;
    pulseOpen = command == FunctionAttribute::Pulse;
    if (command == FunctionAttribute::Open || command == FunctionAttribute::Close) {
        changed |= std::exchange(mode, FunctionAttribute::None) != FunctionAttribute::None;
        shutter.Target = command == FunctionAttribute::Close;
        return;
    }
    // Set even when the command is the one already running, so a repeated pulse command starts the
    // pulse again. For the flashing modes the return below keeps the phase, and repeating a
    // command does not disturb the cycle.
    triggerTime = now;
    const uint32_t newVariant = std::min(function.AttributeFlags, 3u);
    changed |= std::exchange(variant, newVariant) != newVariant;
    if (command == mode)
        return;
    mode = command;
    changed = true;
    lastAdvanceTime = now;
    phase = command == FunctionAttribute::RandomPerFixture   ? seed
            : command == FunctionAttribute::RandomPerEmitter ? random.Next() % 1000
                                                             : now % 1000;
}

void Strobe::SetFrequency(float hertz) {
    if (hertz == frequency || !std::isfinite(hertz))
        return;
    // The cycle goes on from the same share of its period, or a moving fader would flicker.
    if (hertz > 0 && frequency > 0) {
        const int64_t before = FlashPattern::GetPeriod(frequency);
        const int64_t after = FlashPattern::GetPeriod(hertz);
        // With phase 100, last advance 10300 and a period going from 1000 to 500, the position is
        // 400 of 1000 and becomes 200 of 500. The new phase is 200 + 500 - 300 = 400, and 10700 %
        // 500 is 200 again. Adding the period keeps the phase from going negative.
        const int64_t position = (int64_t(phase) + lastAdvanceTime) % before * after / before;
        phase = uint32_t(position + after - lastAdvanceTime % after);
    }
    frequency = hertz;
    changed = true;
    if (duty != noDuty)
        UpdateFlashFromDuty();
}

void Strobe::UpdateFlashFromDuty() {
    // The duty is a share of the period: 0.5 at 10 hertz gives 0.05 seconds. Held frequencies are
    // negative and give 0.
    flashDuration = frequency > 0 ? duty / frequency : 0;
}

void Strobe::RestartPulse(uint32_t now, bool override) {
    if (mode != FunctionAttribute::Pulse || shutter.IsBlocked(override))
        return;
    triggerTime = now;
    pulseOpen = true;
}

// Leaves the shutter open and at rest with the change flag down, so the next Advance does not
// report the reset.
void Strobe::Reset() {
    shutter.Reset(0);
    mode = FunctionAttribute::None;
    changed = pulseOpen = false;
    variant = phase = 0;
    frequency = 1;
    flashDuration = defaultFlashDuration;
    duty = noDuty;
}

bool Strobe::Advance(uint32_t now) {
    lastAdvanceTime = now;
    if (mode == FunctionAttribute::Pulse) {
        // The signed difference survives the wrap of the clock. A flash of 60 ms triggered at 1000
        // is still open at 1060 and closed at 1061.
        if (int32_t(now - triggerTime) > FlashPattern::ToMilliseconds(flashDuration))
            pulseOpen = false;
        shutter.Target = !pulseOpen;
    } else if (IsFlashing()) {
        const bool open =
            frequency > 0 ? GetPattern().IsOpen(int64_t(phase) + now) : frequency == heldOpen;
        shutter.Target = !open;
    }
    const bool moved = shutter.Advance(snapToTarget);
    // The exchange stands first so that the flag is cleared whatever the other two say. Flashing
    // counts as a change even if the shutter stands as before, since the exposure over the window
    // may differ.
    return std::exchange(changed, false) || moved || IsFlashing();
}

FlashPattern Strobe::GetPattern() const {
    return {frequency, flashDuration, mode != FunctionAttribute::Strobe};
}

float Strobe::GetFlashingExposure(uint32_t window) const {
    // An empty window has no share to measure, so it falls through to the present state.
    if (frequency > 0 && window > 0)
        return GetPattern().GetClosure(int64_t(phase) + lastAdvanceTime, window);
    return frequency == heldOpen ? 0 : frequency == heldClosed ? 1 : shutter.Current;
}

}  // namespace Model::RealTime
