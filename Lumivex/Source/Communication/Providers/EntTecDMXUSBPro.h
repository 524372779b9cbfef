#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "Communication/Base/Provider.h"
#include "Communication/Base/VCPDriver.h"
#include "Core/Types/StringProperty.h"

namespace Communication::Providers {

class EntTecDMXUSBProBox;

// Receives DMX from EntTec DMX USB Pro widgets. Asks every serial device for its parameters; one
// that answers as such a widget does gets a box, which offers its one or two inputs.
class EntTecDMXUSBPro : public Base::Provider, public Base::VCPDevice::Handler {
public:
    // What the widgets say, and what they are told:
    //
    //   7E | label | size, lowest byte first | data, at most 600 bytes | E7
    struct Message {
        uint8_t label;
        std::span<const uint8_t> data;
    };

    // The second input answers only to who has a key of the maker, and to labels that go with it.
    struct SecondPort {
        std::array<uint8_t, 4> key;
        uint8_t assignPorts = 234, receiveOnChange = 201;   // to the widget
        uint8_t receivedPacket = 235, changeOfState = 198;  // from the widget
    };

    explicit EntTecDMXUSBPro(Base::CommunicationManager& manager);
    ~EntTecDMXUSBPro() override;

    bool Initialize() override;
    void Cleanup() override;
    Status GetStatus() const override { return Status::Running; }
    bool IsReceiving() const override { return boxCount > 0; }
    void HandleVCPDeviceDetected(Base::VCPDevice& device) override;

    void HandleDataRead(Base::VCPDevice& device, Core::IO::Buffer& received) override;
    void HandleReadError(Base::VCPDevice& device) override;

    // Takes a message off the front, and all before it. Without a whole one the rest stays, unless
    // it is to be searched for another beginning.
    static std::optional<Message> TakeMessage(std::span<const uint8_t>& bytes, bool searchOn);
    static void Send(const Base::VCPDevice& device, uint8_t label, std::span<const uint8_t> data);

private:
    friend EntTecDMXUSBProBox;

    Setting<Core::Types::StringProperty> secondPortKey{
        *this, U"SecondPortKey", U"API key for second ports (hexadecimal)", U""};
    std::optional<SecondPort> secondPort;  // none without a key

    std::array<std::unique_ptr<EntTecDMXUSBProBox>, Base::VCPDriver::maxDevices> boxes;
    std::atomic<int> boxCount = 0;
};

}  // namespace Communication::Providers
