#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "Core/Types/Ref.h"
#include "Model/RealTime/AxisValue.h"
#include "Model/RealTime/ChannelFunction.h"
#include "Model/RealTime/EmitterState.h"
#include "Model/RealTime/FixtureDescription.h"

namespace Model::RealTime {

class MechanicalColorimetry;
struct FunctionRule;
struct OpticalState;

// The simulated mechanics of one device. It knows nothing of DMX:
//
//   ApplyChannelFunction   sets targets
//   Advance                moves the current values towards them
//   ComputeCellOutputs     makes an OpticalState of those
//
// It lives in a MechanicalState, whose lock guards it. The description that these operations take
// is the one that it was configured with.
class FixtureState {
public:
    struct Cell {
        TimedValue Intensity, Zoom;
        EmitterState Emitters[2];
    };
    struct Wheel {
        AxisValue Slot, Rotation;
        TimedValue Insertion, Approach;
    };
    enum Axis { Pan, Tilt, Pitch, AxisCount };
    // The positions of the two inputs add up.
    struct MotionPart {
        AxisValue Inputs[2][AxisCount];
    };
    // What there is once in a fixture.
    enum Value {
        Darkening,
        FilamentAngle,
        Iris,
        Focus,
        FirstFrost,
        FirstBladeInsertion = FirstFrost + 3,
        FirstBladeAngle = FirstBladeInsertion + 4,
        FirstBladeFirstEdge = FirstBladeAngle + 4,
        FirstBladeSecondEdge = FirstBladeFirstEdge + 4,
        ShutterRotation = FirstBladeSecondEdge + 4,
        MediaSegment1,
        MediaSegment2,
        XScale,
        YScale,
        XKeystone,
        YKeystone,
        XShift,
        YShift,
        FirstFlag,
        ValueCount = FirstFlag + 5
    };

    FixtureState();

    // Takes counts and times from the description. What was there keeps its values.
    void Configure(const FixtureDescription& description);
    void Reset(const FixtureDescription& description);

    // Values that are not finite address nothing.
    ApplyResult ApplyChannelFunction(const ChannelFunction& function, float value,
                                     const FixtureDescription& description, uint32_t now);
    // Ends the function's override.
    void ReleaseChannelFunction(const ChannelFunction& function,
                                const FixtureDescription& description);

    // By milliseconds. True when anything has changed.
    bool Advance(uint32_t now, int32_t elapsed);
    // Then it will change later by itself, though the last advance has changed nothing.
    bool HasOpenPulse() const;

    // Where the value stands that a code drives; none when there is no such value. The index counts
    // from 0, and so does the slot of a wheel.
    std::optional<float> GetCurrentValue(FunctionCode code, uint32_t index = 0,
                                         uint8_t emitter = 0) const;

    // There is one model for each calibration. Shutters are averaged over `window` milliseconds.
    void ComputeCellOutputs(const FixtureDescription& description,
                            std::span<const Core::Types::Ref<const MechanicalColorimetry>> models,
                            uint32_t window, bool complement, OpticalState& out) const;

    std::vector<Cell> Cells;
    std::array<TimedValue, ValueCount> Values;
    std::vector<Wheel> Wheels;
    std::vector<MotionPart> MotionParts;
    std::vector<TimedValue> FreeValues;

private:
    ApplyResult ApplyToEmitters(const ChannelFunction& function, float value,
                                const FixtureDescription& description, uint32_t now);
    ApplyResult ApplyToElement(const FunctionRule& rule, const ChannelFunction& function,
                               uint32_t index, float value, const FixtureDescription& description);
    // Null when there is no such element.
    TimedValue* FindValue(const FunctionRule& rule, uint32_t index, uint8_t input);

    uint32_t strobeSeed;
};

}  // namespace Model::RealTime
