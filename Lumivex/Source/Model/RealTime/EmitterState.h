#pragma once

#include <array>
#include <cstdint>
#include <optional>

#include "Core/Types/Composite/Vector3f.h"
#include "Model/RealTime/ChannelFunction.h"
#include "Model/RealTime/FixtureDescription.h"
#include "Model/RealTime/Strobe.h"
#include "Model/RealTime/TimedValue.h"

namespace Model::RealTime {

class MechanicalColorimetry;

// What makes the light of a cell: its levels, the controls of its colour modes, and its shutter.
class EmitterState {
public:
    // The first nine stand in the order of a calibration's channels.
    enum Value {
        White,
        Red,
        Green,
        Blue,
        Extra1,
        Extra2,
        Extra3,
        Extra4,
        Extra5,
        Lamp,
        Master,
        ColorTemperature,
        Mix1,
        Mix2,
        Mix3,
        WhitePoint,
        Hue,
        HsiIntensity,
        Saturation,
        CieX,
        CieY,
        CieBrightness,
        ValueCount
    };

    void SetInertia(float travelTime);
    void Reset(FunctionAttribute restMode);

    static bool IsDrivenBy(FunctionCode code);
    ApplyResult Apply(const ChannelFunction& function, float value,
                      const FixtureDescription::StrobeLimits& limits, uint32_t now,
                      uint32_t strobeSeed);
    void Release(const ChannelFunction& function, FunctionAttribute restMode);
    // Raising a dimmer fires a strobe that waits in pulse mode.
    void RestartPulse(const ChannelFunction& function, uint32_t now);

    bool Advance(uint32_t now, int32_t elapsed);

    std::optional<float> GetCurrentValue(FunctionCode code) const;
    FunctionAttribute GetColorMode() const { return colorMode; }
    const Strobe& GetStrobe() const { return strobe; }
    float StrobeExposure(uint32_t window) const { return strobe.GetExposure(window); }
    // No function has reached it, and its mode gives no light by itself.
    bool IsUnused() const { return !addressed && colorMode == FunctionAttribute::Additive; }

    // Linear AP1, without the shutter. With `complement` the coloured channels take light away.
    Core::Types::Composite::Vector3f ComputeColour(const EmitterColorimetry& calibration,
                                                   const MechanicalColorimetry& model,
                                                   bool complement) const;

private:
    ApplyResult SelectColorMode(const ChannelFunction& function);
    void SetColorMode(FunctionAttribute mode, bool overridden);
    void Set(Value value, float target, bool override);
    Core::Types::Composite::Vector3f GetLevels(Value first, bool complement) const;
    Core::Types::Composite::Vector3f ComputeAdditiveColour(const MechanicalColorimetry& model,
                                                           bool complement) const;

    // A bit for each value that may be off its target: a wall of pixels has no time to ask them
    // all.
    uint32_t moving = 0;
    FunctionAttribute colorMode = FunctionAttribute::None;
    bool colorModeOverridden = false;
    bool colorModeChanged = false;
    bool addressed = false;
    Strobe strobe;
    std::array<TimedValue, ValueCount> values;
};

}  // namespace Model::RealTime
