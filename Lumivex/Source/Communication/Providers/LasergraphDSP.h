#pragma once

#include "Communication/Providers/LaserProvider.h"
#include "Core/Types/StringProperty.h"

namespace Communication::Providers {

// Receives the output of Lasergraph DSP controllers. Their makers do not publish two constants of
// the protocol; whoever has them enters them in the settings.
class LasergraphDSP : public LaserProvider {
public:
    explicit LasergraphDSP(Base::CommunicationManager& manager);

private:
    bool IsSetUp() const override;
    bool JoinGroups() override;
    void HandlePacket(uint32_t sender, std::span<const uint8_t> datagram, int64_t now) override;

    Setting<Core::Types::StringProperty> identification;  // with which all datagrams begin
    Setting<Core::Types::StringProperty> scrambling;      // a number of 32 bits in hexadecimal

    // For the provider's own thread, as copied by JoinGroups.
    Core::Types::String beginning;
    uint32_t keyStep = 0;
};

}  // namespace Communication::Providers
