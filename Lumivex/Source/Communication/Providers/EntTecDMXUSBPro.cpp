#include "Communication/Providers/EntTecDMXUSBPro.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <thread>
#include <vector>

#include "Communication/Providers/EntTecDMXUSBProBox.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Base::VCPDevice;
using Core::Types::String;

namespace {

constexpr uint8_t start = 0x7E, end = 0xE7;
constexpr size_t headerSize = 4, maxDataSize = 600;

constexpr uint8_t getParameters = 3;

void Log(const String& function, const String& message, const VCPDevice& device) {
    Core::Log::Write(Core::Log::information, function,
                     String::FormatWithUnsigned(message, device.Index).ToString());
}

}  // namespace

EntTecDMXUSBPro::EntTecDMXUSBPro(Base::CommunicationManager& manager)
    : Provider(manager, U"EntTec DMX USB Pro") {}

EntTecDMXUSBPro::~EntTecDMXUSBPro() = default;

bool EntTecDMXUSBPro::Initialize() {
    // The key, and after it the labels when they are not the usual ones.
    int count = 0;
    const auto bytes = secondPortKey.GetValue().HexToBytes(&count);
    static_assert(sizeof(SecondPort) == 8);
    if (bytes && (count == sizeof(SecondPort::key) || count == sizeof(SecondPort))) {
        SecondPort given;
        std::memcpy(&given, bytes.get(), size_t(count));
        secondPort = given;
    }
    return true;
}

void EntTecDMXUSBPro::Cleanup() {
    boxes = {};
    boxCount = 0;
}

void EntTecDMXUSBPro::HandleVCPDeviceDetected(VCPDevice& device) {
    device.AddHandler(*this);
    Log(U"Communication::Providers::EntTecDMXUSBPro::HandleVCPDeviceDetected()",
        U"Sending get parameters request to VCP device {0} and awaiting response.", device);
    Send(device, getParameters, std::array<uint8_t, 2>{});
    // Time to answer, before another provider asks in another way.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
}

void EntTecDMXUSBPro::HandleDataRead(VCPDevice& device, Core::IO::Buffer& received) {
    constexpr String function = U"Communication::Providers::EntTecDMXUSBPro::HandleDataRead()";
    if (device.IsClaimed()) {
        Log(function, U"VCP device {0} ownership taken already taken, abandoning device.", device);
        device.RemoveHandler(*this);
        return;
    }
    std::span<const uint8_t> bytes(received.data, received.length);
    if (const auto message = TakeMessage(bytes, true)) {
        Log(function, U"VCP device {0} transmitted valid data - acquiring ownership.", device);
        device.Claim();
        device.RemoveHandler(*this);
        auto& box = boxes[device.Index];
        box = std::make_unique<EntTecDMXUSBProBox>(*this, device);
        ++boxCount;
        box->HandleMessage(*message);
        received.RemoveFront(received.length - uint32_t(bytes.size()));
    } else if (received.length > 1'024) {
        Log(function, U"VCP device {0} transmitted too much invalid data, abandoning device.",
            device);
        device.RemoveHandler(*this);
    }
}

void EntTecDMXUSBPro::HandleReadError(VCPDevice& device) {
    Log(U"Communication::Providers::EntTecDMXUSBPro::HandleReadError()",
        U"VCP device {0} read error occured.", device);
    device.RemoveHandler(*this);
}

std::optional<EntTecDMXUSBPro::Message> EntTecDMXUSBPro::TakeMessage(
    std::span<const uint8_t>& bytes, bool searchOn) {
    for (;;) {
        bytes = {std::ranges::find(bytes, start), bytes.end()};
        if (bytes.size() <= headerSize)
            return {};
        const size_t size = bytes[2] | bytes[3] << 8;
        const bool whole = bytes.size() > headerSize + size;
        if (size > maxDataSize || (!whole && searchOn)) {
            bytes = bytes.subspan(1);
            continue;
        }
        if (!whole)
            return {};
        const Message message{bytes[1], bytes.subspan(headerSize, size)};
        const bool valid = bytes[headerSize + size] == end;
        bytes = bytes.subspan(headerSize + size + 1);
        if (valid)
            return message;
    }
}

void EntTecDMXUSBPro::Send(const VCPDevice& device, uint8_t label, std::span<const uint8_t> data) {
    std::vector<uint8_t> message{start, label, uint8_t(data.size()), 0};
    message.insert(message.end(), data.begin(), data.end());
    message.push_back(end);
    device.Write(message);
}

}  // namespace Communication::Providers
