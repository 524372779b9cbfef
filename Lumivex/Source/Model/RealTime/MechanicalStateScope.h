#pragma once

#include <cstdint>

#include "Model/RealTime/ChannelFunction.h"

namespace Model::RealTime {

class FixtureState;
class MechanicalState;

// Writes to one state under one hold of its lock and with one time, as the decoding of a packet
// does. It starts empty, so that a packet that changes nothing neither locks nor wakes the state:
//
//   MechanicalStateScope scope;
//   if (level != lastLevel)
//       scope.Enter(state).Apply(function, value);
class MechanicalStateScope {
public:
    MechanicalStateScope() = default;
    ~MechanicalStateScope() { Leave(); }
    MechanicalStateScope(const MechanicalStateScope&) = delete;
    MechanicalStateScope& operator=(const MechanicalStateScope&) = delete;

    MechanicalStateScope& Enter(MechanicalState& state);  // nothing while it holds one
    void Leave();

    // These need it entered.
    ApplyResult Apply(const ChannelFunction& function, float value);
    void Release(const ChannelFunction& function);
    FixtureState& GetState();  // for what no function sets, such as the speed of a free value
    uint32_t GetTime() const { return time; }

private:
    MechanicalState* held = nullptr;
    uint32_t time = 0;
};

}  // namespace Model::RealTime
