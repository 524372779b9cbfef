#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Communication/Base/MediaServer.h"
#include "Communication/Base/MediaStream.h"
#include "Communication/Providers/MulticastProvider.h"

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
class LaserProvider : public MulticastProvider {
public:
    ~LaserProvider() override;

    bool Initialize() override;
    Status GetStatus() const override;
    bool IsReceiving() const override { return senderCount > 0; }

protected:
    LaserProvider(Base::CommunicationManager& manager, Core::Types::String name,
                  Core::Log::Level failureLevel);

    // Whether the settings have what the protocol needs.
    virtual bool IsSetUp() const { return true; }
    virtual bool JoinGroups() = 0;
    // Null when a made-up crowd fills the list.
    LaserStream* FindOrCreateStream(uint32_t sender, const Core::Types::String& name, uint8_t index,
                                    int64_t now);

private:
    struct Sender;
    static constexpr size_t maxStreams = 256;

    bool Listen() override;
    void DropSilent(int64_t now) override;

    std::vector<std::unique_ptr<Sender>> senders;
    std::atomic<size_t> senderCount = 0;
    size_t streamCount = 0;
};

}  // namespace Communication::Providers
