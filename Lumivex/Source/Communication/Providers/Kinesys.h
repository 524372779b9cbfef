#pragma once

#include "Communication/Providers/TrackingProvider.h"

namespace Communication::Providers {

// Receives the positions of hoists, tracks and turntables from a Kinesys motion-control system.
class Kinesys : public TrackingProvider {
public:
    explicit Kinesys(Base::CommunicationManager& manager);

private:
    void HandlePacket(uint32_t sender, std::span<const uint8_t> packet, int64_t now) override;
    uint16_t GetPort() const override { return 6061; }

    uint16_t lastSequence = 0;
    int64_t lastPacketTime = 0;
};

}  // namespace Communication::Providers
