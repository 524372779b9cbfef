#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "Core/Clock.h"
#include "Core/Concurrency/CriticalSection.h"
#include "Core/Destructable.h"
#include "Core/Types/Collections/PtrList.h"

namespace Communication::Base {
class CommunicationManager;
class MediaServer;
}  // namespace Communication::Base

namespace Model::RealTime {

class MechanicalState;
class ParticleSystem;
class RealTimeRenderer;
class Video;

// Makes simulated time pass. There is at most one, which the application object owns.
//
//   RunFrame:  all renderers begin -> Tick -> all render -> all end
//   Tick:      videos and particle systems on the worker pool, meanwhile the states on this thread
//
// States, particle systems and videos enter and leave by themselves. Locks, from the outside in:
// renderers, simulation, a state, the clock. Any thread may call it.
class RealTimeManager : public Core::Destructable {
public:
    using Clock = int64_t (*)();  // milliseconds

    explicit RealTimeManager(Communication::Base::CommunicationManager& communication,
                             Clock clock = &Core::Clock::GetMilliseconds);
    ~RealTimeManager() override;  // after the last video has gone
    RealTimeManager(const RealTimeManager&) = delete;
    RealTimeManager& operator=(const RealTimeManager&) = delete;

    static RealTimeManager* GetInstance();  // null where there is none, as in many tests
    static uint32_t GetTimeOrZero();        // of that one

    // In milliseconds, which wrap after 49 days: only differences mean anything.
    uint32_t GetTime() const;
    // Stops the time, for a picture that takes many frames. It goes on where it would have been.
    void FreezeTime();
    void UnfreezeTime();
    bool IsFrozen() const;

    void AddRenderer(RealTimeRenderer* renderer);
    void RemoveRenderer(RealTimeRenderer* renderer);

    void RunFrame();
    // With `reset`, and the first time, everything lands on its target.
    void Tick(bool reset = false);

private:
    friend MechanicalState;
    friend ParticleSystem;
    friend Video;

    void AddState(MechanicalState* state);
    void RemoveState(MechanicalState* state);
    void AddParticleSystem(ParticleSystem* system);
    void RemoveParticleSystem(ParticleSystem* system);
    void AddVideo(Video* video);
    void RemoveVideo(Video* video);
    [[nodiscard]] std::unique_lock<Core::Concurrency::CriticalSection> LockWithoutJobs();

    const std::unique_ptr<Communication::Base::MediaServer> videoServer;

    Core::Concurrency::CriticalSection rendererLock;  // held for the whole frame
    Core::Types::Collections::PtrList<RealTimeRenderer> renderers;

    Core::Concurrency::CriticalSection simulationLock;  // held for the whole tick
    Core::Types::Collections::PtrList<MechanicalState> states;
    std::vector<ParticleSystem*> particleSystems;
    std::vector<Video*> videos;
    uint32_t pendingJobs = 0;
    std::optional<uint32_t> previousTickTime;

    const Clock clock;
    mutable std::mutex clockLock;
    std::optional<uint32_t> frozenTime;
};

}  // namespace Model::RealTime
