#include "Model/RealTime/MechanicalState.h"

#include <algorithm>

#include "Model/RealTime/MechanicalColorimetry.h"
#include "Model/RealTime/MechanicalStateScope.h"
#include "Model/RealTime/RealTimeManager.h"

namespace Model::RealTime {

using Core::Concurrency::CriticalSectionLock;

namespace {

// In milliseconds. The eye gathers light for about as long as the least.
constexpr int32_t leastExposure = 40, longestExposure = 1000;

}  // namespace

MechanicalState::MechanicalState(MechanicalHandler& handler, bool unregistered)
    : unregistered(unregistered), handler(handler) {}

MechanicalState::~MechanicalState() {
    Unregister();
}

void MechanicalState::Register() {
    if (unregistered || registered.exchange(true))
        return;
    if (RealTimeManager* manager = RealTimeManager::GetInstance())
        manager->AddState(this);
}

void MechanicalState::Unregister() {
    if (!registered.exchange(false))
        return;
    if (RealTimeManager* manager = RealTimeManager::GetInstance())
        manager->RemoveState(this);
}

void MechanicalState::Configure(const FixtureDescription& newDescription) {
    // Before the lock, so that no tick waits while a model is built.
    std::vector<Core::Types::Ref<const MechanicalColorimetry>> newModels;
    for (const EmitterColorimetry& calibration : newDescription.Calibrations)
        newModels.push_back(MechanicalColorimetry::Acquire(calibration));

    const CriticalSectionLock guard(lock);
    description = newDescription;
    models.swap(newModels);
    state.Configure(description);
    Wake();
}

void MechanicalState::Reset() {
    const CriticalSectionLock guard(lock);
    state.Reset(description);
    Wake();
}

ApplyResult MechanicalState::SetChannelFunctionValue(const ChannelFunction& function, float value) {
    return MechanicalStateScope().Enter(*this).Apply(function, value);
}

void MechanicalState::GetCellOutputs(bool complement, OpticalState& out) const {
    const CriticalSectionLock guard(lock);
    state.ComputeCellOutputs(description, models, exposure, complement, out);
}

void MechanicalState::AdvanceAwake(uint32_t now, int32_t elapsed) {
    const CriticalSectionLock guard(lock);
    exposure = uint32_t(std::clamp(elapsed, leastExposure, longestExposure));
    // One that only has news for its owner has nothing to move.
    const bool changed = (awake || elapsed < 0) && state.Advance(now, elapsed);
    // A tick that snaps moves no spin, so it says nothing about rest.
    awake.store(changed || elapsed < 0 || state.HasOpenPulse(), std::memory_order_relaxed);
    if (updatePending.exchange(false) || changed)
        handler.HandleMechanicalStateChanged(*this);
}

}  // namespace Model::RealTime
