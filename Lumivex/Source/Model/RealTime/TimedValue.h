#pragma once

#include <cstdint>

namespace Model::RealTime {

// An elapsed time that puts everything on its target at once.
constexpr int32_t snapToTarget = -1;

// A value of a device that takes its time: functions set the target, and the value follows.
struct TimedValue {
    static constexpr float holdStill = -1;  // as a maximum speed

    float Current = 0;
    float Target = 0;
    float Velocity = 0;      // of the last step, units a second
    float TravelTime = 0;    // the device's own slowness, seconds a unit; 0 is none
    float MaximumSpeed = 0;  // units a second; 0 is none
    float FadeTime = 0;      // seconds for any distance; 0 is none. Needs a travel time.
    float FadeSpeed = 0;
    bool Overridden = false;

    bool IsBlocked(bool override) const { return Overridden && !override; }
    void Set(float target, bool override = false);  // unless it is blocked
    void SetFadeTime(float seconds);
    // At rest there, free of override, maximum speed and fade.
    void Reset(float value);

    // By milliseconds. False when it is on its target or holds still.
    bool Advance(int32_t elapsed) { return Current != Target && Move(elapsed); }

protected:
    static float GetSpeed(float secondsPerUnit) {
        return secondsPerUnit > 0 ? 1 / secondsPerUnit : 0;
    }

private:
    bool Move(int32_t elapsed);
};

}  // namespace Model::RealTime
