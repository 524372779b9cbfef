#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "Core/Concurrency/CriticalSection.h"
#include "Core/Types/Ref.h"
#include "Model/RealTime/FixtureDescription.h"
#include "Model/RealTime/FixtureState.h"
#include "Model/RealTime/MechanicalHandler.h"

namespace Model::RealTime {

// The simulated side of a fixture or a camera, which has it as a member. Values go in through a
// MechanicalStateScope or SetChannelFunctionValue; the tick moves them and calls the owner, which
// reads the result with GetCellOutputs. All operations take its lock.
//
// A state at rest sleeps and costs the tick next to nothing; every write wakes it. Without a
// real-time manager all works alike, but the time is 0 and nobody calls Advance.
class MechanicalState {
public:
    // The state of an owner without a project is `unregistered`: Register does nothing to it.
    explicit MechanicalState(MechanicalHandler& handler, bool unregistered = false);
    ~MechanicalState();
    MechanicalState(const MechanicalState&) = delete;
    MechanicalState& operator=(const MechanicalState&) = delete;

    // Into the tick and out of it. Not with the state locked, unless inside the tick.
    void Register();
    void Unregister();
    bool IsRegistered() const { return registered; }

    // A calibration that is new to the program takes 10 to 150 ms. Follow it with Reset.
    void Configure(const FixtureDescription& newDescription);
    void Reset();

    ApplyResult SetChannelFunctionValue(const ChannelFunction& function, float value);
    // The next tick calls the owner even if nothing moves. The handler may ask for that too.
    // It takes no lock, so one state may ask for another.
    void RequestUpdate() { updatePending = true; }

    // With `complement` the mixing channels take light away.
    void GetCellOutputs(bool complement, OpticalState& out) const;

    // To be held while reading the state or the description.
    [[nodiscard]] std::unique_lock<Core::Concurrency::CriticalSection> Lock() const {
        return std::unique_lock(lock);
    }
    const FixtureState& GetState() const { return state; }
    const FixtureDescription& GetDescription() const { return description; }

    // Its share of a tick.
    void Advance(uint32_t now, int32_t elapsed) {
        if (awake.load(std::memory_order_relaxed) || updatePending || elapsed < 0)
            AdvanceAwake(now, elapsed);
    }

private:
    friend class MechanicalStateScope;

    void Wake() { awake.store(true, std::memory_order_relaxed); }
    void AdvanceAwake(uint32_t now, int32_t elapsed);

    std::atomic<bool> awake = true;  // written under the lock
    std::atomic<bool> updatePending = false;
    std::atomic<bool> registered = false;
    const bool unregistered;
    MechanicalHandler& handler;

    mutable Core::Concurrency::CriticalSection lock;
    FixtureDescription description;
    std::vector<Core::Types::Ref<const MechanicalColorimetry>> models;  // one a calibration
    FixtureState state;
    // Milliseconds of light that a frame shows: with slow frames all since the last one, or the
    // flashes between them would be lost.
    uint32_t exposure = 40;
};

}  // namespace Model::RealTime
