#pragma once

#include <atomic>

#include "Communication/Base/CommunicationManager.h"

namespace Model::Base {

class Project;

// Connects a project with the media streams and the trackers of the network, whenever these come,
// and moves what motion fixtures carry. It is the project's Network while it lives, and goes before
// the project does.
class SourceInput : private Communication::Base::CommunicationManagerHandler {
public:
    SourceInput(Project& project, Communication::Base::CommunicationManager& manager);
    ~SourceInput();
    SourceInput(const SourceInput&) = delete;
    SourceInput& operator=(const SourceInput&) = delete;

    // On the main thread, before the tick. Waits for the next frame while another thread has the
    // document.
    void Update();

private:
    void HandleMediaStreamsChanged() override { sourcesChanged = true; }
    void HandleMotionConstructsChanged() override { sourcesChanged = true; }
    void Connect(Communication::Base::CommunicationManager* network);

    Project& project;
    Communication::Base::CommunicationManager& manager;
    std::atomic<bool> sourcesChanged{false};
};

}  // namespace Model::Base
