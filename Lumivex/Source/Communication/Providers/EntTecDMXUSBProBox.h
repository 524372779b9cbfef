#pragma once

#include <array>
#include <memory>

#include "Communication/Providers/EntTecDMXUSBPro.h"

namespace Communication::Providers {

class EntTecDMXUSBProUniverse;

// One widget, from its first answer until it is unplugged.
class EntTecDMXUSBProBox final : public Base::VCPDevice::Handler {
public:
    EntTecDMXUSBProBox(EntTecDMXUSBPro& provider, Base::VCPDevice& device);
    EntTecDMXUSBProBox(const EntTecDMXUSBProBox&) = delete;
    EntTecDMXUSBProBox& operator=(const EntTecDMXUSBProBox&) = delete;
    ~EntTecDMXUSBProBox();

    void HandleMessage(const EntTecDMXUSBPro::Message& message);
    void HandleDataRead(Base::VCPDevice& device, Core::IO::Buffer& received) override;
    void HandleReadError(Base::VCPDevice& device) override;

private:
    void OfferUniverse(uint8_t port);
    void SetUpSecondPort();

    EntTecDMXUSBPro& provider;
    Base::VCPDevice& device;
    std::array<std::unique_ptr<EntTecDMXUSBProUniverse>, 2> universes;
};

}  // namespace Communication::Providers
