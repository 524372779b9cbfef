#pragma once

#include "Communication/Providers/TrackingProvider.h"
#include "Core/Types/IntProperty.h"

namespace Communication::Providers {

// Receives tracked objects over PosiStageNet, version 2.
class PosiStageNet : public TrackingProvider {
public:
    explicit PosiStageNet(Base::CommunicationManager& manager);

private:
    void HandlePacket(const uint8_t* data, uint32_t length, int64_t now) override;
    uint16_t GetPort() const override { return uint16_t(port.GetValue()); }

    Setting<Core::Types::IntProperty> port;
};

}  // namespace Communication::Providers
