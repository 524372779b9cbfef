#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "Communication/Base/NetworkInterfaceProperty.h"
#include "Communication/Base/Provider.h"
#include "Core/EventManager.h"
#include "Core/Log.h"
#include "Core/Networking/UDPSocket.h"

namespace Communication::Providers {

// Base of the providers that listen to multicast groups and drop what has fallen silent. A derived
// class calls Cleanup in its destructor.
class MulticastProvider : public Base::Provider,
                          public Core::Networking::UDPSocket::Handler,
                          protected Core::EventManager::TimerHandler {
public:
    bool Initialize() override;
    void Cleanup() override;
    Status GetStatus() const override { return GetNetworkStatus(hasJoined); }

    void HandleDatagram(Core::Networking::UDPSocket* from, uint32_t sender, uint16_t port,
                        const uint8_t* data, uint32_t length) final;

protected:
    using Reception = Core::Networking::UDPSocket::Reception;

    // The level tells how bad it is when it cannot listen; the period is that of DropSilent.
    MulticastProvider(Base::CommunicationManager& manager, Core::Types::String name,
                      Core::Log::Level failureLevel, int32_t period);

    // Opens the socket and joins the groups. False when nothing can arrive.
    virtual bool Listen() = 0;
    bool OpenSocket(uint16_t port, Reception reception = Reception::everything);
    bool JoinGroup(uint32_t group) { return socket.JoinMulticastGroup(adapter.Get().index, group); }

    // On the provider's own thread. Times are milliseconds.
    virtual void HandlePacket(uint32_t sender, std::span<const uint8_t> packet, int64_t now) = 0;
    // Once more when it has stopped, with a time that is long after everything.
    virtual void DropSilent(int64_t now) = 0;
    void OnTimer(int32_t id) override;

    std::unique_ptr<Core::EventManager> eventManager;  // null until started

private:
    Setting<Base::NetworkInterfaceProperty> interface;
    const Core::Log::Level failureLevel;
    const int32_t period;

    Core::Networking::UDPSocket socket;
    Base::ListeningInterface adapter;
    bool hasJoined = false;
};

}  // namespace Communication::Providers
