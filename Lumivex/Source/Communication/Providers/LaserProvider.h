#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Communication/Base/MediaServer.h"
#include "Communication/Base/MediaStream.h"
#include "Communication/Base/NetworkInterfaceProperty.h"
#include "Communication/Base/Provider.h"
#include "Core/EventManager.h"
#include "Core/Log.h"
#include "Core/Networking/UDPSocket.h"

namespace Communication::Providers {

// One projector of a laser controller. Its frames come in packets, and only whole ones are shown.
class LaserStream : public Base::MediaStream {
public:
    using Point = Base::LaserImage::Point;

    LaserStream(Base::MediaServer& server, const Core::Types::String& provider, uint8_t index,
                int64_t now);

    struct Packet {
        uint8_t frame;
        uint8_t index;  // within the frame, from 1
        uint8_t count;  // of the frame
        std::span<const Point> points;
    };
    void HandlePacket(const Packet& packet, int64_t now);

    const uint8_t Index;
    int64_t LastFrameTime;

private:
    bool IsNewFrame(uint8_t frame, int64_t now) const;

    enum class States { Idle, Receiving, Damaged };
    States state = States::Idle;
    uint8_t frame = 0;
    uint8_t packetsReceived = 0;
    int64_t frameTime = 0;  // when it began
    std::vector<Point> points;
};

// What the providers for laser controllers share. A controller is a media server, known by the
// address from which it sends, and each of its projectors a stream.
class LaserProvider : public Base::Provider,
                      public Core::Networking::UDPSocket::Handler,
                      private Core::EventManager::TimerHandler {
public:
    ~LaserProvider() override;

    bool Initialize() override;
    void Cleanup() override;
    Status GetStatus() const override;
    bool IsReceiving() const override { return senderCount > 0; }

    void HandleDatagram(Core::Networking::UDPSocket* from, uint32_t sender, uint16_t port,
                        const uint8_t* data, uint32_t length) final;

protected:
    // The level tells how bad it is when it cannot listen.
    LaserProvider(Base::CommunicationManager& manager, Core::Types::String name,
                  Core::Log::Level failureLevel);

    // Whether the settings have what the protocol needs.
    virtual bool IsSetUp() const { return true; }
    virtual bool JoinGroups() = 0;
    // On the provider's own thread.
    virtual void HandlePacket(uint32_t sender, std::span<const uint8_t> datagram, int64_t now) = 0;

    bool JoinGroup(uint32_t group) { return socket.JoinMulticastGroup(adapter.Get().index, group); }
    // Null when a made-up crowd fills the list.
    LaserStream* FindOrCreateStream(uint32_t sender, const Core::Types::String& name, uint8_t index,
                                    int64_t now);

private:
    struct Sender;
    static constexpr size_t maxStreams = 256;

    void OnTimer(int32_t id) override;
    void DropSilentStreams(int64_t now);

    const Core::Log::Level failureLevel;
    Setting<Base::NetworkInterfaceProperty> interface;

    std::unique_ptr<Core::EventManager> eventManager;  // null until started
    Core::Networking::UDPSocket socket;
    Base::ListeningInterface adapter;
    bool hasJoined = false;
    std::vector<std::unique_ptr<Sender>> senders;
    std::atomic<size_t> senderCount = 0;
    size_t streamCount = 0;
};

}  // namespace Communication::Providers
