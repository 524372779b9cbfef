#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <type_traits>
#include <vector>

#include "Core/Imaging/Image.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/Composite/Matrix4f.h"

namespace Model::Base {
class Project;
class SimulatorView;
}  // namespace Model::Base

namespace UI::Gx {
class ViewportRenderer;
}

namespace UI::Support {

struct PatchEntry;

// A window, or a link to a console, that follows the show.
class ProjectCoordinatorHandler {
public:
    // These three come on any thread, possibly under a hold on the project: the handler must not
    // wait for either, and posts to itself what takes longer.
    virtual void HandlePlaybackChanged(bool /*playing*/) {}
    // A snapshot is at its first frame: newly started, or `restarted` after its duration.
    virtual void HandleSnapshotStep(bool /*restarted*/) {}
    virtual void SetRenderingSuspended(bool /*suspended*/) {}

    // All others come on the main thread.
    virtual void HandlePreviewEnded() {}
    // True from a handler that has added these fixtures to the project.
    virtual bool HandlePatchEntries(const std::vector<PatchEntry>&) { return false; }
    virtual void StoreState(Model::Base::Project&) {}  // into its WindowSettings
    // Once with the project, which its windows now leave, and once more with null when it is gone.
    virtual void HandleProjectClosing(Model::Base::Project*) {}

    // Null unless the handler shows this view.
    virtual Gx::ViewportRenderer* FindViewportRenderer(const Model::Base::SimulatorView&) {
        return nullptr;
    }
    // What a live view shows, at most as large as asked for; null from all others.
    virtual Core::Types::Ref<Core::Imaging::Image> RenderCameraImage(uint16_t /*width*/,
                                                                     uint16_t /*height*/) {
        return nullptr;
    }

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
    void Tell(void (ProjectCoordinatorHandler::*news)(Arguments...),
              std::type_identity_t<Arguments>... arguments) {
        const std::scoped_lock guard(lock);
        for (ProjectCoordinatorHandler* handler : handlers)
            (handler->*news)(arguments...);
    }

    std::atomic<bool> SnapshotPlaybackActive = false;
    // The user drags the camera or the selection. Whoever clears it tells HandlePreviewEnded.
    std::atomic<bool> PreviewActive = false;

    // Main thread only
    Core::Types::Composite::Matrix4f PreviewTransform;  // where the selection would snap to
    bool DefaultRendering = false;      // views leave the project's rendering settings aside
    bool FailedWhileRendering = false;  // the graphics device was lost in the midst of a frame

private:
    std::recursive_mutex lock;
    Core::Types::Collections::PtrList<ProjectCoordinatorHandler> handlers;
};

}  // namespace UI::Support
