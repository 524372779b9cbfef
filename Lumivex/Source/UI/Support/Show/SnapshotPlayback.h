#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <optional>

#include "Core/Thread.h"
#include "Model/Base/Document/DocumentTrigger.h"
#include "Model/Operations/PlaySnapshotOperation.h"
#include "UI/Support/Show/ProjectCoordinator.h"

namespace UI::Support {

// Plays one snapshot at a time, frame by frame on a thread of its own, and begins anew when its
// duration has passed. It stops by itself when the snapshot leaves the project.
class SnapshotPlayback final : Core::Thread, Model::Base::DocumentTriggerHandler {
public:
    using Clock = std::chrono::steady_clock;

    SnapshotPlayback(Model::Base::Project& project, ProjectCoordinator& coordinator);
    ~SnapshotPlayback() override;

    using Thread::Start;  // without it nothing happens but by Step

    // From its start, also if it is playing already; what has played before stays until then. Null
    // gives the rig back to the consoles.
    void SetSequence(Model::Base::Snapshot* snapshot);
    const Model::Base::Snapshot* GetSequence() const { return playing; }

    void Step(Clock::time_point now);  // applies the frames that are due

private:
    struct Due {
        const Model::Base::Snapshot* snapshot;
        uint64_t run;
        size_t frame;
        bool restarted;
    };

    void Run() override;
    void Fire(Model::Base::DocumentTrigger&, bool) override { SetSequence(nullptr); }
    std::optional<Due> TakeDueFrame(Clock::time_point now, bool mayRestart);
    Clock::time_point GetNextDueTime(Clock::time_point now);

    Model::Base::Project& project;
    ProjectCoordinator& coordinator;
    Model::Operations::PlaySnapshotOperation operation{project};
    Model::Base::DocumentNodePropertiesTrigger removal;

    // These change under a write hold on the project. So whoever holds it for reading, and finds
    // that the run is still the same, has a snapshot that exists and has not been released.
    std::atomic<Model::Base::Snapshot*> playing = nullptr;
    std::atomic<uint64_t> run = 0;
    // These also under a read hold, by the one thread that steps.
    size_t nextFrame = 0;
    Clock::time_point startTime;

    std::mutex lock;  // guards what follows, and nothing is called under it
    std::condition_variable changed;
    uint32_t stepRate = 0;  // a second; 0 while nothing plays
    bool stepAtOnce = false;
    bool stopping = false;
};

}  // namespace UI::Support
