/*
 * Moves a value that may go round, by a spin without end, by the shorter way round, or straight as
 * TimedValue does. Advance chooses among these at each step, and the first two keep the position
 * within one turn.
 */
#include "Model/RealTime/AxisValue.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

float AxisValue::Wrap(float position) const {
    // With a turn of 360, -30 becomes 330 and 750 becomes 30. The turn must be above zero, which
    // both callers make sure of.
    float rest = std::fmod(position, TurnLength);
    if (rest < 0)
        rest += TurnLength;
    return rest < TurnLength ? rest : 0;  // the sum may round up to a whole turn
}

void AxisValue::Reset(float value) {
    TimedValue::Reset(value);
    Kind = FunctionAttribute::Position;
    Direction = FunctionAttribute::Forward;
}

bool AxisValue::Advance(int32_t elapsed) {
    if (Kind == FunctionAttribute::Spin)
        return Spin(elapsed);
    if (Current == Target)
        return false;
    return TakesShorterWay && TurnLength > 0 ? MoveShorterWay(elapsed)
                                             : TimedValue::Advance(elapsed);
}

float AxisValue::LimitSpeed(float speed) const {
    return MaximumSpeed != 0 ? std::min(MaximumSpeed, speed) : speed;
}

bool AxisValue::Spin(int32_t elapsed) {
    const float speed = LimitSpeed(GetSpeed(SpinPeriod));
    if (speed <= 0 || elapsed < 0 || !(TurnLength > 0) || std::isinf(TurnLength))
        return false;
    const float step = Wrap(elapsed * speed * 0.001f);
    // The target goes along, so that when the spin ends the axis rests where it is.
    Current = Target = Wrap(Current + (Direction == FunctionAttribute::Forward ? step : -step));
    return true;
}

bool AxisValue::MoveShorterWay(int32_t elapsed) {
    const float natural = GetSpeed(TravelTime);
    const float speed = FadeTime != 0 ? std::min(FadeSpeed, natural) : LimitSpeed(natural);
    // A negative speed holds still, whereas a speed of zero jumps to the target below.
    if (speed < 0 && elapsed >= 0)
        return false;

    const float step = elapsed * speed * 0.001f;
    // From 350 to 10 in a turn of 360, 20 lie ahead and 340 behind, so it moves forward through
    // zero.
    const float ahead = Wrap(Target - Current), behind = TurnLength - ahead;
    if (speed > 0 && elapsed >= 0 && std::min(ahead, behind) > step)
        Current = Wrap(Current + (ahead < behind ? step : -step));
    else
        Current = Target;
    return true;
}

}  // namespace Model::RealTime
