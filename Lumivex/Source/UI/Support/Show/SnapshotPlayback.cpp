/*
 * Plays a snapshot by stepping it on a worker thread. Run calls Step, which has TakeDueFrame pick
 * one frame at a time under a read hold and applies it once that hold is gone. SetSequence swaps
 * the snapshot under a write hold, raises the run number and wakes the thread; a frame taken
 * before the swap still carries the older number, and the callback given to the operation notices
 * it.
 */
#include "UI/Support/Show/SnapshotPlayback.h"

#include <algorithm>

#include "Model/Base/Project/Project.h"

namespace UI::Support {

using Model::Base::Snapshot;
using std::chrono::milliseconds;

namespace {

constexpr uint32_t minStepRate = 25;
constexpr uint32_t maxStepRate = 240;

}  // namespace

SnapshotPlayback::SnapshotPlayback(Model::Base::Project& project, ProjectCoordinator& coordinator)
    : Thread(U"Snapshot Execution"),
      project(project),
      coordinator(coordinator),
      removal(*this, {Snapshot::attachmentChanged}) {}

SnapshotPlayback::~SnapshotPlayback() {
    // Lets go of the snapshot and its trigger first. The join below must end Run before the
    // members it uses are destroyed.
    SetSequence(nullptr);
    {
        const std::scoped_lock guard(lock);
        stopping = true;
    }
    changed.notify_one();
    Join();
}

void SnapshotPlayback::SetSequence(Snapshot* snapshot) {
    {
        const Model::Base::DocumentWriteTransactionLock hold(&project);
        Snapshot* const former = playing.exchange(snapshot);
        if (former)
            removal.Detach(*former);
        if (snapshot)
            removal.Attach(*snapshot);  // its first frame takes the place of the former look
        else if (former)
            Model::Operations::PlaySnapshotOperation::Release(project);
        // The same snapshot can be set again, so the pointer could not tell an old frame from a
        // new one.
        ++run;
        nextFrame = 0;
        const std::scoped_lock guard(lock);
        // A rate of 10 becomes 25 and 1000 becomes 240. A playing snapshot thus never has rate 0,
        // which Run takes as idle.
        stepRate = snapshot ? std::clamp(snapshot->FrameRate, minStepRate, maxStepRate) : 0;
        stepAtOnce = true;
    }
    changed.notify_one();
    coordinator.SnapshotPlaybackActive = snapshot != nullptr;
    coordinator.Tell(&ProjectCoordinatorHandler::HandlePlaybackChanged, snapshot != nullptr);
}

void SnapshotPlayback::Run() {
    std::unique_lock guard(lock);
    const auto isCalled = [this] { return stopping || stepAtOnce; };
    while (!stopping) {
        // Cleared before the step, so a SetSequence during it sets the flag again and the wait
        // below ends at once.
        stepAtOnce = false;
        if (stepRate == 0) {
            changed.wait(guard, isCalled);
            continue;
        }
        const Clock::time_point now = Clock::now();
        const Clock::duration period = Clock::duration(std::chrono::seconds(1)) / stepRate;
        // SetSequence takes the mutex inside its write hold. Keeping it here, while Step asks for
        // a read hold, would reverse that order and could deadlock.
        guard.unlock();
        Step(now);
        // Steps in which nothing would be due are slept through.
        const Clock::time_point next = std::max(now + period, GetNextDueTime(now));
        guard.lock();
        changed.wait_until(guard, next, isCalled);
    }
}

void SnapshotPlayback::Step(Clock::time_point now) {
    // Only the first call may restart, so one Step wraps round at most once and then catches up
    // with the frames due since.
    for (auto due = TakeDueFrame(now, true); due; due = TakeDueFrame(now, false)) {
        const bool isFirst = due->frame == 0 && !due->restarted;
        operation.Execute(
            *due->snapshot, due->frame, [&] { return run == due->run; }, isFirst);
        if (due->frame != 0)
            continue;
        coordinator.Tell(&ProjectCoordinatorHandler::HandleSnapshotStep, due->restarted);
        if (!due->restarted)
            return;
    }
}

std::optional<SnapshotPlayback::Due> SnapshotPlayback::TakeDueFrame(Clock::time_point now,
                                                                    bool mayRestart) {
    const Model::Base::DocumentReadTransactionLock hold(&project);
    const Snapshot* snapshot = playing;
    if (!snapshot)
        return std::nullopt;
    const milliseconds duration(snapshot->GetDuration());
    const auto& frames = snapshot->GetFrames();
    bool restarted = false;
    if (nextFrame == 0) {
        startTime = now;
    } else if (mayRestart && duration != milliseconds(0) && now - startTime > duration) {
        // The division gives whole rounds: 2300 ms into a 1000 ms snapshot, the start moves on by
        // 2000 ms and playback continues at 300 ms.
        startTime += (now - startTime) / duration * duration;  // leaves out what was missed
        nextFrame = 0;
        restarted = true;
    } else if (nextFrame >= frames.size() ||
               milliseconds(frames[nextFrame].TimeOffset) > now - startTime) {
        return std::nullopt;
    }
    return Due{snapshot, run, nextFrame++, restarted};
}

SnapshotPlayback::Clock::time_point SnapshotPlayback::GetNextDueTime(Clock::time_point now) {
    const Model::Base::DocumentReadTransactionLock hold(&project);
    const Snapshot* snapshot = playing;
    if (!snapshot || nextFrame == 0)
        return now;
    // The hour is only a ceiling for when neither a frame nor the end lies ahead; SetSequence
    // wakes the thread sooner.
    Clock::time_point due = now + std::chrono::hours(1);
    if (snapshot->GetDuration() != 0)
        due = std::min(due, startTime + milliseconds(snapshot->GetDuration()));
    if (const auto& frames = snapshot->GetFrames(); nextFrame < frames.size())
        due = std::min(due, startTime + milliseconds(frames[nextFrame].TimeOffset));
    return due;
}

}  // namespace UI::Support
