/*
 * Holds one state's lock from the first Enter until Leave or destruction, so that all writes
 * between them share one time; the other methods use `held` unchecked.
 */
#include "Model/RealTime/MechanicalStateScope.h"

#include <utility>

#include "Model/RealTime/MechanicalState.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::RealTime {

MechanicalStateScope& MechanicalStateScope::Enter(MechanicalState& state) {
    if (!held) {
        time = RealTimeManager::GetTimeOrZero();
        held = &state;
        held->lock.lock();
        // Inside the lock, or a tick that is just finishing could put the state back to sleep.
        held->Wake();
    }
    return *this;
}

void MechanicalStateScope::Leave() {
    if (held)
        std::exchange(held, nullptr)->lock.unlock();
}

ApplyResult MechanicalStateScope::Apply(const ChannelFunction& function, float value) {
    return held->state.ApplyChannelFunction(function, value, held->description, time);
}

void MechanicalStateScope::Release(const ChannelFunction& function) {
    held->state.ReleaseChannelFunction(function, held->description);
}

FixtureState& MechanicalStateScope::GetState() {
    return held->state;
}

}  // namespace Model::RealTime
