#include "Communication/Providers/EntTecDMXUSBProBox.h"

#include <algorithm>

#include "Communication/Base/CommunicationManager.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Base::Universe;
using Core::Types::String;

namespace {

// Labels of the first port, and those that open the second.
constexpr uint8_t receivedPacket = 5, receiveOnChange = 8, changeOfState = 9, setKey = 13,
                  getHardwareVersion = 14;

constexpr std::array<uint8_t, 1> onChange{1};

Universe::Entry MakeNames(uint8_t device, uint8_t port) {
    return {.Description =
                String::FormatWithUnsigned(U"EntTec DMX USB Pro {0}, Universe {1}", device + 1u)
                    .AppendUnsigned(port + 1u)
                    .ToString(),
            .ShortName = String::FormatWithUnsigned(U"EntTecDMXUSBPro{0}{1}", device)
                             .AppendUnsigned(port)
                             .ToString(),
            .Key = String::FormatWithUnsigned(U"EntTecDMXUSBPro/{0}/{1}", device)
                       .AppendUnsigned(port)
                       .ToString(),
            .Number = device * 2 + port};
}

}  // namespace

class EntTecDMXUSBProUniverse : public Universe {
public:
    using Universe::Universe;

    // status | start code | slots
    void HandlePacket(std::span<const uint8_t> data) {
        if (data.size() < 2 || data[0] != 0)
            return;
        data = data.subspan(1, std::min(data.size() - 1, frame.size()));
        std::ranges::copy(data, frame.begin());
        WriteFrame();
    }

    // first of the positions, in eights | 40 bits, one for each position | the values that changed
    void HandleChanges(std::span<const uint8_t> data) {
        constexpr size_t maskOffset = 1, valuesOffset = 6;
        if (data.size() < valuesOffset)
            return;
        size_t value = valuesOffset;
        for (size_t bit = 0; bit < 40 && value < data.size(); ++bit) {
            if (!(data[maskOffset + bit / 8] >> bit % 8 & 1))
                continue;
            const size_t position = data[0] * 8 + bit;
            if (position < frame.size())
                frame[position] = data[value];
            ++value;
        }
        WriteFrame();
    }

private:
    void WriteFrame() {
        if (frame[0] == 0)  // else they are no levels
            WriteLevels(0, std::span(frame).subspan(1));
    }

    std::array<uint8_t, 1 + slotCount> frame{};  // the start code first
};

EntTecDMXUSBProBox::EntTecDMXUSBProBox(EntTecDMXUSBPro& provider, Base::VCPDevice& device)
    : provider(provider), device(device) {
    device.AddHandler(*this);
    EntTecDMXUSBPro::Send(device, receiveOnChange, onChange);
    EntTecDMXUSBPro::Send(device, getHardwareVersion, {});
    OfferUniverse(0);
}

EntTecDMXUSBProBox::~EntTecDMXUSBProBox() {
    device.RemoveHandler(*this);
    for (const auto& universe : universes) {
        if (universe)
            provider.Manager.RemoveUniverse(*universe);
    }
}

void EntTecDMXUSBProBox::OfferUniverse(uint8_t port) {
    universes[port] =
        std::make_unique<EntTecDMXUSBProUniverse>(provider, MakeNames(device.Index, port));
    provider.Manager.AddUniverse(*universes[port]);
}

void EntTecDMXUSBProBox::HandleDataRead(Base::VCPDevice&, Core::IO::Buffer& received) {
    std::span<const uint8_t> bytes(received.data, received.length);
    while (const auto message = EntTecDMXUSBPro::TakeMessage(bytes, false))
        HandleMessage(*message);
    received.RemoveFront(received.length - uint32_t(bytes.size()));
}

void EntTecDMXUSBProBox::HandleMessage(const EntTecDMXUSBPro::Message& message) {
    const auto& second = provider.secondPort;
    if (message.label == receivedPacket) {
        universes[0]->HandlePacket(message.data);
        EntTecDMXUSBPro::Send(device, receiveOnChange, onChange);
    } else if (message.label == changeOfState) {
        universes[0]->HandleChanges(message.data);
    } else if (message.label == getHardwareVersion) {
        // The first version has one port, and some of it answer nevertheless.
        if (!universes[1] && !message.data.empty() && message.data[0] != 1)
            SetUpSecondPort();
    } else if (universes[1] && message.label == second->receivedPacket) {
        universes[1]->HandlePacket(message.data);
        EntTecDMXUSBPro::Send(device, second->receiveOnChange, onChange);
    } else if (universes[1] && message.label == second->changeOfState) {
        universes[1]->HandleChanges(message.data);
    }
}

void EntTecDMXUSBProBox::SetUpSecondPort() {
    const auto& second = provider.secondPort;
    if (!second) {
        Core::Log::Write(
            Core::Log::warning, U"Communication::Providers::EntTecDMXUSBProBox::SetUpSecondPort()",
            String::FormatWithUnsigned(
                U"The second port of VCP device {0} needs an API key, which is not set.",
                device.Index)
                .ToString());
        return;
    }
    EntTecDMXUSBPro::Send(device, setKey, second->key);
    EntTecDMXUSBPro::Send(device, second->assignPorts, std::array<uint8_t, 2>{1, 1});
    EntTecDMXUSBPro::Send(device, receiveOnChange, onChange);
    EntTecDMXUSBPro::Send(device, second->receiveOnChange, onChange);
    OfferUniverse(1);
}

void EntTecDMXUSBProBox::HandleReadError(Base::VCPDevice&) {
    Core::Log::Write(
        Core::Log::information, U"Communication::Providers::EntTecDMXUSBProBox::HandleReadError()",
        String::FormatWithUnsigned(U"VCP device {0} read error occured.", device.Index).ToString());
    --provider.boxCount;
    provider.boxes[device.Index].reset();
}

}  // namespace Communication::Providers
