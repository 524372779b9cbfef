/*
 * Moves a value towards its target at a speed set by travel time, fade and maximum speed. Set and
 * SetFadeTime derive the fade speed from the distance left at that moment, and Move, reached
 * through Advance, applies it.
 */
#include "Model/RealTime/TimedValue.h"

#include <algorithm>
#include <cmath>

namespace Model::RealTime {

void TimedValue::Set(float target, bool override) {
    if (IsBlocked(override))
        return;
    Overridden = override;
    if (target == Target)
        return;
    Target = target;
    if (FadeTime != 0)
        FadeSpeed = std::abs(Target - Current) / FadeTime;
}

void TimedValue::SetFadeTime(float seconds) {
    if (seconds == FadeTime)
        return;
    FadeTime = std::max(seconds, 0.f);
    if (FadeTime != 0)
        FadeSpeed = std::abs(Target - Current) / FadeTime;
}

void TimedValue::Reset(float value) {
    Current = Target = value;
    Velocity = MaximumSpeed = FadeTime = 0;
    Overridden = false;
}

bool TimedValue::Move(int32_t elapsed) {
    float speed = GetSpeed(TravelTime);
    if (FadeTime != 0)
        speed = std::min(FadeSpeed, speed);
    else if (MaximumSpeed != 0)
        speed = speed == 0 ? MaximumSpeed : std::min(MaximumSpeed, speed);
    // A negative speed comes from holdStill and keeps the value in place, but a negative elapsed
    // time still passes and snaps to the target.
    if (speed < 0 && elapsed >= 0)
        return false;

    const float step = elapsed * speed * 0.001f;
    const float way = Target - Current;
    // From 0.2 towards 1 at speed 2, 100 ms make a step of 0.2 and give 0.4. A step that would
    // reach or pass the target lands on it.
    if (speed > 0 && elapsed >= 0 && std::abs(way) > step) {
        Current += std::copysign(step, way);
        Velocity = std::copysign(speed, way);
    } else {
        Current = Target;
        Velocity = 0;
    }
    return true;
}

}  // namespace Model::RealTime
