#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/UniverseInbox.h"
#include "Core/Types/Uuid.h"

namespace Model::Base {

class DmxUniverse;
class Project;

class DmxInputHandler {
public:
    // Universes may follow others of the network now. Within Update, under no lock.
    virtual void HandleSourcesChanged() = 0;

protected:
    ~DmxInputHandler() = default;
};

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

    // The network's universe that this one follows, until the next Update; null for none.
    const Communication::Base::Universe::Entry* GetSource(const DmxUniverse& universe) const;

    Core::Types::Collections::PtrList<DmxInputHandler> Handlers;

private:
    struct Connection {
        explicit Connection(Communication::Base::CommunicationManager& manager) : inbox(manager) {}

        Communication::Base::UniverseInbox inbox;
        std::optional<Communication::Base::Universe::Entry> source;
        Communication::Base::Universe::Levels levels;
        uint8_t changes = 0;  // that the project's universe has not seen yet
    };

    void HandleUniversesChanged() override { networkChanged = true; }
    void Connect();
    void NameSources();

    Project& project;
    Communication::Base::CommunicationManager& manager;
    std::atomic<bool> networkChanged{false};
    std::map<Core::Types::Uuid, Connection> connections;  // by the project's universe
};

}  // namespace Model::Base
