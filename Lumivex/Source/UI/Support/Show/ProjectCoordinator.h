#pragma once

#include <atomic>
#include <mutex>

#include "Core/Types/Collections/PtrList.h"

namespace UI::Support {

// A window, or a link to a console, that follows the show. It is told on any thread, possibly under
// a hold on the project: it must not wait for either, and posts to itself what takes longer.
class ProjectCoordinatorHandler {
public:
    virtual void HandlePlaybackChanged(bool /*playing*/) {}
    // A snapshot is at its first frame: newly started, or `restarted` after its duration.
    virtual void HandleSnapshotStep(bool /*restarted*/) {}

protected:
    ~ProjectCoordinatorHandler() = default;
};

// What the windows of one project share, and the way in which they hear of each other.
class ProjectCoordinator {
public:
    void AddHandler(ProjectCoordinatorHandler& handler) {
        const std::scoped_lock guard(lock);
        handlers.Append(&handler);
    }
    void RemoveHandler(ProjectCoordinatorHandler& handler) {
        const std::scoped_lock guard(lock);
        handlers.Remove(&handler);
    }

    // In the order in which they came. A handler may leave while it is told.
    template <typename... Arguments>
    void Tell(void (ProjectCoordinatorHandler::*news)(Arguments...), Arguments... arguments) {
        const std::scoped_lock guard(lock);
        for (ProjectCoordinatorHandler* handler : handlers)
            (handler->*news)(arguments...);
    }

    std::atomic<bool> SnapshotPlaybackActive = false;

private:
    std::recursive_mutex lock;
    Core::Types::Collections::PtrList<ProjectCoordinatorHandler> handlers;
};

}  // namespace UI::Support
