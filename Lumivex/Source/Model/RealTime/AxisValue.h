#pragma once

#include "Model/RealTime/ChannelFunction.h"
#include "Model/RealTime/TimedValue.h"

namespace Model::RealTime {

// A timed value that may go round: a wheel, the rotation of its slots, an axis of a head.
struct AxisValue : TimedValue {
    FunctionAttribute Kind = FunctionAttribute::Position;
    FunctionAttribute Direction = FunctionAttribute::Forward;
    float SpinPeriod = 0;  // seconds a unit at full speed
    float TurnLength = 0;  // units of one turn; without one it does not spin
    bool TakesShorterWay = false;

    float Wrap(float position) const;  // into one turn
    void Reset(float value);
    bool Advance(int32_t elapsed);

private:
    bool Spin(int32_t elapsed);
    bool MoveShorterWay(int32_t elapsed);
    float LimitSpeed(float speed) const;
};

}  // namespace Model::RealTime
