/*
 * Holds one table that says, for each function code it knows, which values of a FixtureState the
 * code drives, what it does to them and how it treats the override flag. The table carries no
 * behaviour itself: a caller gets a row from Find and acts on its fields. A new code of a kind
 * that exists already therefore needs a row here, while a new target or effect also needs code
 * that carries it out.
 */
#include "Model/RealTime/FunctionRule.h"

#include <algorithm>

#include "Model/RealTime/FixtureState.h"

namespace Model::RealTime {

namespace {

using Code = FunctionCode;
using State = FixtureState;
using enum FunctionRule::Target;
using enum FunctionRule::Effect;
using enum FunctionRule::Override;

// The columns follow the order of the fields in FunctionRule; a row that stops early has index 0
// and count 1. Index and count must match the layout of FixtureState::Value: Frost covers
// FirstFrost to FirstFrost + 2, and a count of 4 would reach into FirstBladeInsertion. The flags
// take FirstFlag to FirstFlag + 4, the last places before ValueCount. Pan and Tilt are set in kind
// and have rows for their kind, whereas Pitch has none and is set directly.
constexpr FunctionRule rules[] = {
    {Code::Intensity, Intensities, Set, UntilReleased},
    {Code::Zoom, Zooms, Set, UntilReleased},

    {Code::Pan, Axes, SetInKind, UntilReleased, State::Pan},
    {Code::Tilt, Axes, SetInKind, UntilReleased, State::Tilt},
    {Code::Pitch, Axes, Set, UntilReleased, State::Pitch},
    {Code::PanKind, Axes, Kind, ForEver, State::Pan},
    {Code::TiltKind, Axes, Kind, ForEver, State::Tilt},
    {Code::PanSpeed, Axes, Speed, ForEver, State::Pan},
    {Code::TiltSpeed, Axes, Speed, ForEver, State::Tilt},
    {Code::PanDirection, Axes, Direction, ForEver, State::Pan},
    {Code::TiltDirection, Axes, Direction, ForEver, State::Tilt},
    {Code::MotionFadeTime, Axes, FadeTime, ForEver, State::Pan},

    {Code::Darkening, Single, Set, UntilReleased, State::Darkening},
    {Code::Iris, Single, Set, UntilReleased, State::Iris},
    {Code::Focus, Single, Set, UntilReleased, State::Focus},
    {Code::FilamentAngle, Single, Set, UntilReleased, State::FilamentAngle},
    {Code::Frost, Series, Set, UntilReleased, State::FirstFrost, 3},
    {Code::CyanFlag, Single, Set, UntilReleased, State::FirstFlag},
    {Code::MagentaFlag, Single, Set, UntilReleased, State::FirstFlag + 1},
    {Code::YellowFlag, Single, Set, UntilReleased, State::FirstFlag + 2},
    {Code::WarmFlag, Single, Set, UntilReleased, State::FirstFlag + 3},
    {Code::ColdFlag, Single, Set, UntilReleased, State::FirstFlag + 4},

    {Code::WheelKind, WheelSlots, Kind, Refused},
    {Code::WheelSlot, WheelSlots, SetInKind, Refused},
    {Code::WheelSpeed, WheelSlots, Speed, Refused},
    {Code::WheelDirection, WheelSlots, Direction, Refused},
    {Code::WheelInsertion, WheelInsertions, Set, Refused},
    {Code::WheelApproach, WheelApproaches, Set, Refused},
    {Code::RotationKind, WheelRotations, Kind, Refused},
    {Code::RotationAngle, WheelRotations, SetInKind, Refused},
    {Code::RotationSpeed, WheelRotations, Speed, Refused},
    {Code::RotationDirection, WheelRotations, Direction, Refused},

    {Code::BladeInsertion, Series, Set, Refused, State::FirstBladeInsertion, 4},
    {Code::BladeAngle, Series, Set, Refused, State::FirstBladeAngle, 4},
    {Code::BladeFirstEdge, Series, Set, Refused, State::FirstBladeFirstEdge, 4},
    {Code::BladeSecondEdge, Series, Set, Refused, State::FirstBladeSecondEdge, 4},
    {Code::ShutterRotation, Single, Set, Refused, State::ShutterRotation},

    {Code::MediaSegment1, Single, Set, ForEver, State::MediaSegment1},
    {Code::MediaSegment2, Single, Set, ForEver, State::MediaSegment2},
    {Code::XScale, Single, Set, UntilReleased, State::XScale},
    {Code::YScale, Single, Set, UntilReleased, State::YScale},
    {Code::XKeystone, Single, Set, UntilReleased, State::XKeystone},
    {Code::YKeystone, Single, Set, UntilReleased, State::YKeystone},
    {Code::XShift, Single, Set, UntilReleased, State::XShift},
    {Code::YShift, Single, Set, UntilReleased, State::YShift},

    {Code::FreeValue, FreeValues, Set, Refused},
};

}  // namespace

// The pointer leads into the constant table, so it stays valid for the whole run and the caller
// must not free it.
const FunctionRule* FunctionRule::Find(FunctionCode code) {
    // The search goes through the rows in order and stops at the first match, so a second row for
    // the same code would have no effect. The order of the rows does not matter otherwise.
    const FunctionRule* rule = std::ranges::find(rules, code, &FunctionRule::code);
    return rule != std::end(rules) ? rule : nullptr;
}

}  // namespace Model::RealTime
