#pragma once

#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <unordered_map>
#include <utility>

#include "Communication/Base/NetworkInterfaceProperty.h"
#include "Communication/Base/Provider.h"
#include "Communication/Providers/SACNUniverse.h"
#include "Core/EventManager.h"
#include "Core/Networking/UDPSocket.h"
#include "Core/Types/IntProperty.h"
#include "Core/Types/Uuid.h"

namespace Communication::Providers {

// Receives DMX over streaming ACN (ANSI E1.31), each universe in a multicast group of its own:
//
//   groups joined      the range that the user sets, and all that sources announce
//   universes          from any source, also by unicast; SACNUniverse merges the sources
//
// Settings take effect at the next start. All groups are joined again when the adapter changes.
class SACN : public Base::Provider,
             public Core::Networking::UDPSocket::Handler,
             private Core::EventManager::TimerHandler {
public:
    explicit SACN(Base::CommunicationManager& manager, uint16_t port = 5568);

    bool Initialize() override;
    void Cleanup() override;
    Status GetStatus() const override { return GetNetworkStatus(eventManager != nullptr); }
    bool IsReceiving() const override { return receiving; }
    void LoadSettings(Core::Types::Ref<Core::Preferences> preferences) override;

    void HandleDatagram(Core::Networking::UDPSocket* from, uint32_t sender, uint16_t port,
                        const uint8_t* data, uint32_t length) override;

private:
    static constexpr size_t maxAnnounced = 512;  // groups, as each takes a descriptor

    struct UniverseMulticastMembership {
        bool joined;
        bool inRange = false;  // set by the user, so it stays
        int64_t lastAnnounced = Base::Universe::never;
    };

    void OnPropertyEdited(Core::Types::Property& property) override;
    void OnTimer(int32_t id) override;

    bool JoinGroups();
    void LogInterface() const;
    UniverseMulticastMembership& GetUniverseMulticastMembership(uint16_t universe);
    void HandleDiscovery(const uint8_t* data, uint32_t length);
    void LeaveForgottenGroups();

    void HandleLevels(const uint8_t* data, uint32_t length, bool isDraft);
    std::pair<SACNUniverse*, SACNNodeUniverse*> FindOrAddSource(uint16_t number,
                                                                const Core::Types::Uuid& cid);
    void DropSilentSources();

    const uint16_t port;
    Setting<Base::NetworkInterfaceProperty> interface;
    Setting<Core::Types::AlternativesProperty> discovery;
    Setting<Core::Types::IntProperty> firstUniverse;
    Setting<Core::Types::IntProperty> lastUniverse;

    std::unique_ptr<Core::EventManager> eventManager;  // null until started
    Core::Networking::UDPSocket socket;
    std::atomic<bool> receiving = false;

    // For the event manager's thread, or under its lock.
    Base::ListeningInterface adapter;
    bool discovers = true;
    std::map<uint16_t, UniverseMulticastMembership> memberships;  // by universe
    size_t maxMemberships = maxAnnounced;
    std::unordered_map<uint16_t, std::unique_ptr<SACNUniverse>> universes;
    std::map<Core::Types::Uuid, uint32_t> sources;  // how many universes each one sends
    size_t sourceUniverses = 0;                     // their sum
};

}  // namespace Communication::Providers
