#pragma once

#include "Communication/Providers/TrackingProvider.h"
#include "Core/Types/IntProperty.h"

namespace Communication::Providers {

// Receives tracked objects from a BlackTrax system, in RTTrP packets.
class BlackTrax : public TrackingProvider {
public:
    explicit BlackTrax(Base::CommunicationManager& manager);

private:
    void HandlePacket(uint32_t sender, std::span<const uint8_t> packet, int64_t now) override;
    uint16_t GetPort() const override { return uint16_t(port.GetValue()); }

    Setting<Core::Types::IntProperty> port;
};

}  // namespace Communication::Providers
