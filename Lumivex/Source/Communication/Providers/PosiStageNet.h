#pragma once

#include <span>

#include "Communication/Providers/TrackingProvider.h"
#include "Core/Types/IntProperty.h"

namespace Communication::Providers {

// Receives tracked objects over PosiStageNet, version 2.
class PosiStageNet : public TrackingProvider {
public:
    explicit PosiStageNet(Base::CommunicationManager& manager);

private:
    void HandlePacket(uint32_t sender, std::span<const uint8_t> packet, int64_t now) override;
    uint16_t GetPort() const override { return uint16_t(port.GetValue()); }
    void ReadValues(uint16_t tracker, std::span<const uint8_t> fields, int64_t now);
    void ReadNames(uint16_t tracker, std::span<const uint8_t> fields,
                   const Core::Types::String& system);

    Setting<Core::Types::IntProperty> port;
};

}  // namespace Communication::Providers
