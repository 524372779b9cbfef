/*
 * Drives the simulation frame by frame and hands out its time. RunFrame leads the registered
 * renderers through begin, tick, render and end, while Tick gives videos and particle systems to
 * worker jobs and advances the mechanical states itself. The lists hold raw pointers, so an object
 * has to be removed before it is destroyed. A tick keeps the simulation lock until its jobs are
 * done, and whoever changes what those jobs use waits for them too.
 */
#include "Model/RealTime/RealTimeManager.h"

#include <atomic>

#include "Communication/Base/MediaServer.h"
#include "Core/Assert.h"
#include "Core/Concurrency/WorkerThread.h"
#include "Model/RealTime/MechanicalState.h"
#include "Model/RealTime/ParticleSystem.h"
#include "Model/RealTime/RealTimeRenderer.h"
#include "Model/RealTime/Video.h"

namespace Model::RealTime {

using Communication::Base::MediaServer;
using Core::Concurrency::CriticalSection;
using Core::Concurrency::CriticalSectionLock;
using Core::Concurrency::WorkerThread;

namespace {

std::atomic<RealTimeManager*> instance = nullptr;

}  // namespace

RealTimeManager::RealTimeManager(Communication::Base::CommunicationManager& communication,
                                 Clock clock)
    : videoServer(std::make_unique<MediaServer>(communication, U"Video Players", U"(in-process)")),
      clock(clock) {
    CORE_ASSERT("Lumivex/Source/Model/RealTime/RealTimeManager", !instance);
    videoServer->Register();
    instance = this;
}

RealTimeManager::~RealTimeManager() {
    instance = nullptr;
    videoServer->Unregister();
}

RealTimeManager* RealTimeManager::GetInstance() {
    return instance;
}

// The pointer is read once into a local, so the test and the call see the same value even if the
// manager withdraws it in between.
uint32_t RealTimeManager::GetTimeOrZero() {
    const RealTimeManager* manager = instance;
    return manager ? manager->GetTime() : 0;
}

uint32_t RealTimeManager::GetTime() const {
    const std::lock_guard guard(clockLock);
    return frozenTime ? *frozenTime : uint32_t(clock());
}

void RealTimeManager::FreezeTime() {
    const std::lock_guard guard(clockLock);
    // Reads the clock itself and not GetTime, so freezing again while frozen moves the held time
    // up to the present.
    frozenTime = uint32_t(clock());
}

void RealTimeManager::UnfreezeTime() {
    const std::lock_guard guard(clockLock);
    frozenTime.reset();
}

bool RealTimeManager::IsFrozen() const {
    const std::lock_guard guard(clockLock);
    return frozenTime.has_value();
}

void RealTimeManager::AddRenderer(RealTimeRenderer* renderer) {
    const CriticalSectionLock guard(rendererLock);
    renderers.Append(renderer);
}

void RealTimeManager::RemoveRenderer(RealTimeRenderer* renderer) {
    const CriticalSectionLock guard(rendererLock);
    renderers.Remove(renderer);
}

void RealTimeManager::RunFrame() {
    const CriticalSectionLock guard(rendererLock);
    // Asked once for the whole frame: if another thread froze the clock between two queries,
    // renderers told of a live frame would get no tick.
    const bool live = !IsFrozen();
    for (RealTimeRenderer* renderer : renderers)
        renderer->BeginRealTimeFrame(live);
    if (live)
        Tick();
    for (RealTimeRenderer* renderer : renderers)
        renderer->RenderRealTimeFrame();
    for (RealTimeRenderer* renderer : renderers)
        renderer->EndRealTimeFrame();
}

void RealTimeManager::Tick(bool reset) {
    const CriticalSectionLock guard(simulationLock);
    const uint32_t now = GetTime();
    // The unsigned difference stays right when the time wraps: from 4294967290 to 10 it is 16.
    const int32_t elapsed =
        reset || !previousTickTime ? snapToTarget : int32_t(now - *previousTickTime);
    previousTickTime = now;

    for (Video* video : videos)
        WorkerThread::Enqueue(&pendingJobs, [video, now] { video->Update(now); });
    if (!particleSystems.empty()) {
        WorkerThread::Enqueue(&pendingJobs, [this, now] {
            Core::Concurrency::ParallelFor(uint32_t(particleSystems.size()),
                                           [&](uint32_t i) { particleSystems[i]->Update(now); });
        });
    }
    for (MechanicalState* state : states)
        state->Advance(now, elapsed);
    // The jobs hold bare pointers and read particleSystems, so they must end before the lock is
    // released and other threads may change the lists.
    WorkerThread::WaitForTasks(&pendingJobs);
}

void RealTimeManager::AddState(MechanicalState* state) {
    const CriticalSectionLock guard(simulationLock);
    states.Append(state);
}

void RealTimeManager::RemoveState(MechanicalState* state) {
    const CriticalSectionLock guard(simulationLock);
    states.Remove(state);
}

// The lock alone does not keep out the tick's own thread, where the handler of a state may edit the
// project and so make or delete what the jobs are working on.
std::unique_lock<CriticalSection> RealTimeManager::LockWithoutJobs() {
    // The lock comes first: while it is held no other thread can tick and queue new jobs behind
    // the wait.
    std::unique_lock guard(simulationLock);
    WorkerThread::WaitForTasks(&pendingJobs);
    return guard;
}

void RealTimeManager::AddParticleSystem(ParticleSystem* system) {
    const auto guard = LockWithoutJobs();
    particleSystems.push_back(system);
}

// When this returns, no job is using the system any more, so it may be destroyed. A pointer that
// is not in the list changes nothing.
void RealTimeManager::RemoveParticleSystem(ParticleSystem* system) {
    const auto guard = LockWithoutJobs();
    std::erase(particleSystems, system);
}

void RealTimeManager::AddVideo(Video* video) {
    const auto guard = LockWithoutJobs();
    videos.push_back(video);
}

void RealTimeManager::RemoveVideo(Video* video) {
    const auto guard = LockWithoutJobs();
    std::erase(videos, video);
}

}  // namespace Model::RealTime
