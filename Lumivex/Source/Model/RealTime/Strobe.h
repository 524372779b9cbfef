#pragma once

#include <cstdint>

#include "Core/Types/Random.h"
#include "Model/RealTime/ChannelFunction.h"
#include "Model/RealTime/FixtureDescription.h"
#include "Model/RealTime/TimedValue.h"

namespace Model::RealTime {

class FlashPattern;

// The shutter of an emitter: open, closed, flashing evenly or at random, or open for one pulse.
// Times are milliseconds of the simulation's clock.
class Strobe {
public:
    Strobe();

    static bool IsDrivenBy(FunctionCode code);
    // The seed is the phase that the cells of one fixture have in common.
    ApplyResult Apply(const ChannelFunction& function, float value,
                      const FixtureDescription::StrobeLimits& limits, uint32_t now, uint32_t seed);
    void RestartPulse(uint32_t now, bool override);  // if it is in that mode
    void Release() { shutter.Overridden = false; }
    void Reset();

    bool Advance(uint32_t now);  // true when the light may have changed
    bool IsPulseOpen() const { return pulseOpen; }

    // The share of the window before the last advance for which the shutter was closed. So a flash
    // between two frames is seen, and a strobe faster than the frames shows as its mean.
    float GetExposure(uint32_t window) const {
        return IsFlashing() ? GetFlashingExposure(window) : shutter.Current;
    }
    // In hertz; 0 or less while it is simply open or closed.
    float GetFrequency() const { return mode == FunctionAttribute::None ? 0 : frequency; }

private:
    // Frequencies that stop the flashing.
    static constexpr float heldOpen = -1, heldClosed = -2;
    static constexpr float noDuty = -1;
    static constexpr float defaultFlashDuration = 0.06f;

    bool IsFlashing() const {
        return mode != FunctionAttribute::None && mode != FunctionAttribute::Pulse;
    }
    void Command(const ChannelFunction& function, uint32_t now, uint32_t seed);
    void SetFrequency(float hertz);
    void UpdateFlashFromDuty();
    FlashPattern GetPattern() const;
    float GetFlashingExposure(uint32_t window) const;

    TimedValue shutter;                                // 0 is open, 1 closed
    FunctionAttribute mode = FunctionAttribute::None;  // the command that started it
    bool changed = false;
    bool pulseOpen = false;
    uint32_t lastAdvanceTime = 0;
    uint32_t triggerTime = 0;
    uint32_t variant = 0;
    uint32_t phase = 0;
    float frequency = 1;
    float flashDuration = defaultFlashDuration;  // seconds
    float duty = noDuty;
    Core::Types::Random random;
};

}  // namespace Model::RealTime
