#pragma once

#include <cstdint>

#include "Model/RealTime/ChannelFunction.h"

namespace Model::RealTime {

// What a function code does to a FixtureState outside its emitters, which have a table of their
// own.
struct FunctionRule {
    // Which values it drives. The function's range chooses among them, but for `Single`.
    enum class Target {
        Single,  // one of FixtureState::Values
        Series,  // several of them
        Zooms,
        Intensities,
        Axes,
        WheelSlots,
        WheelRotations,
        WheelInsertions,
        WheelApproaches,
        FreeValues,
    };
    // What it does to each.
    enum class Effect {
        Set,
        SetInKind,  // while the kind of the axis is the function's attribute; so is `Speed`
        Speed,
        Kind,
        Direction,
        FadeTime,  // of all three axes
    };
    // What becomes of the function's override flag.
    enum class Override {
        UntilReleased,
        ForEver,
        Refused,  // with the flag the function does nothing
    };

    static const FunctionRule* Find(FunctionCode code);  // null for any other code

    FunctionCode code;
    Target target;
    Effect effect;
    Override override;
    uint32_t index = 0;  // the axis, or the (first) one of FixtureState::Values
    uint32_t count = 1;  // of a series
};

}  // namespace Model::RealTime
