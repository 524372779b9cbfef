#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "Communication/Base/Provider.h"
#include "Communication/Base/Universe.h"
#include "Core/EventManager.h"
#include "Core/Networking/UDPSocket.h"

namespace Communication::Providers {

class ArtNetUniverse;

// Receives DMX over Art-Net.
//
//   console    ArtPoll  ->
//                       <-  ArtPollReply    the universes that the project wants
//              ArtDmx   ->                  broadcast, or sent to those who replied
//
// A universe, known by its port address (net, sub-net, universe), belongs to whoever sends it
// first, until that sender has been silent for a while.
class ArtNet : public Base::Provider,
               public Core::Networking::UDPSocket::Handler,
               private Core::EventManager::TimerHandler {
public:
    explicit ArtNet(Base::CommunicationManager& manager, uint16_t port = 6454);
    ~ArtNet() override;

    bool Initialize() override;
    void Cleanup() override;
    Status GetStatus() const override { return GetNetworkStatus(eventManager != nullptr); }
    bool IsReceiving() const override;

    void HandleDatagram(Core::Networking::UDPSocket* from, uint32_t sender, uint16_t port,
                        const uint8_t* data, uint32_t length) override;

private:
    void OnTimer(int32_t id) override;
    void HandlePoll(uint32_t sender);
    void HandleDmx(uint32_t sender, const uint8_t* data);
    void DropSilentUniverses();
    void SendPollReplies();
    uint32_t GetAddressFor(uint32_t poller);

    const uint16_t port;                               // ours and that of the consoles
    std::unique_ptr<Core::EventManager> eventManager;  // null until started
    Core::Networking::UDPSocket socket;
    std::atomic<int64_t> lastPacketTime = Base::Universe::never;

    // For the event manager's thread.
    std::unordered_map<uint16_t, std::unique_ptr<ArtNetUniverse>> universes;  // by port address
    std::vector<uint32_t> pollers;    // since the last ones were answered
    std::vector<uint32_t> answering;  // those, until each has all its replies
    size_t nextReply = 0;             // for the last of them
    uint32_t replyAddress = 0;        // what it is told to send to
    struct {
        uint32_t packets = 0, polls = 0, frames = 0, colliding = 0, malformed = 0, strangers = 0;
    } counts;
};

}  // namespace Communication::Providers
