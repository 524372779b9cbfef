#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/UniverseInbox.h"
#include "Core/Types/Uuid.h"

namespace Model::Base {

class Project;

// Connects the universes of a project with those of the network, and brings their levels.
//
//   providers   ->  UniverseInbox, one for each universe  ->  Update, once a frame  ->  devices
//
// Only Update locks the document, and it never calls the network under that lock: a provider may
// wait for it. Goes before the project does.
class DmxInput : private Communication::Base::CommunicationManagerHandler {
public:
    DmxInput(Project& project, Communication::Base::CommunicationManager& manager);
    ~DmxInput();
    DmxInput(const DmxInput&) = delete;
    DmxInput& operator=(const DmxInput&) = delete;

    // On the main thread. Levels wait for the next frame while another thread has the document.
    void Update();

private:
    struct Connection {
        explicit Connection(Communication::Base::CommunicationManager& manager) : inbox(manager) {}

        Communication::Base::UniverseInbox inbox;
        Communication::Base::Universe::Levels levels;
        uint8_t changes = 0;  // that the project's universe has not seen yet
    };

    void HandleUniversesChanged() override { networkChanged = true; }
    void Connect();

    Project& project;
    Communication::Base::CommunicationManager& manager;
    std::atomic<bool> networkChanged{false};
    std::map<Core::Types::Uuid, Connection> connections;  // by the project's universe
};

}  // namespace Model::Base
