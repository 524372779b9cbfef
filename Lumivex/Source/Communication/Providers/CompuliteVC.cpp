#include "Communication/Providers/CompuliteVC.h"

#include <algorithm>

#include "Communication/Base/CommunicationManager.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Base::Universe;
using Core::Types::String;

namespace {

// A packet is a header, whose size of the data begins with its lowest byte, and the data.
constexpr size_t kindOffset = 4, codingOffset = 5, sizeOffset = 6, headerSize = 24;
constexpr uint8_t levelsKind = 0, rawCoding = 0, runLengthCoding = 1;

// In run-length coding: escape, count of slots that stay as they are.
constexpr uint8_t escape = 0xFE, escapedLevel = 0xFF, longCount = 0x01;

Universe::Entry MakeNames(uint32_t index) {
    return {.Description = String::FormatWithUnsigned(U"Compulite VC {0}", index + 1).ToString(),
            .ShortName = String::FormatWithUnsigned(U"CompuliteVC{0}", index, 2).ToString(),
            .Key = String::FormatWithUnsigned(U"CompuliteVC/{0}", index).ToString(),
            .Number = int32_t(index)};
}

void DecodeRuns(std::span<const uint8_t> data, Universe::Slots& levels) {
    size_t slot = 0;
    for (auto next = data.begin(); next != data.end() && slot < levels.size();) {
        const uint8_t level = *next++;
        if (level != escape) {
            levels[slot++] = level;
            continue;
        }
        if (next == data.end())
            return;
        const uint8_t count = *next++;
        if (count == escapedLevel) {
            levels[slot++] = escape;
        } else if (count != longCount) {
            slot += count;
        } else {
            if (next == data.end())
                return;
            slot += *next++ + 255u;
        }
    }
}

}  // namespace

CompuliteVC::CompuliteVC(Base::CommunicationManager& manager, uint16_t firstPort)
    : Provider(manager, U"Compulite VC"), firstPort(firstPort) {}

bool CompuliteVC::Initialize() {
    eventManager = Core::EventManager::Create(Name);
    if (!eventManager)
        return false;
    inputs = std::vector<Input>(size_t(universeCount.GetValue()));
    bool opened = true;
    for (size_t i = 0; i < inputs.size(); ++i) {
        if (inputs[i].socket.Open(eventManager.get(), this, uint16_t(firstPort + i)))
            continue;
        opened = false;
        Core::Log::Write(
            Core::Log::error, U"Communication::Providers::CompuliteVC::Initialize()",
            String::FormatWithUnsigned(U"Could not open UDP socket {0} for IP address=INADDR_ANY",
                                       uint32_t(i))
                .ToString());
    }
    if (!opened)
        Cleanup();
    return opened;
}

void CompuliteVC::Cleanup() {
    for (Input& input : inputs)
        input.socket.Close();
    for (const Input& input : inputs) {
        if (input.universe)
            Manager.RemoveUniverse(*input.universe);
    }
    inputs.clear();
    eventManager.reset();
    receiving = false;
}

void CompuliteVC::HandleDatagram(Core::Networking::UDPSocket* socket, uint32_t, uint16_t,
                                 const uint8_t* data, uint32_t length) {
    Manager.Firewall.OnIncomingTraffic();
    const auto input = std::ranges::find(inputs, socket, [](Input& each) { return &each.socket; });
    if (!Decode({data, length}, input->levels))
        return;
    const bool isNew = !input->universe;
    if (isNew)
        input->universe =
            std::make_unique<Universe>(*this, MakeNames(uint32_t(input - inputs.begin())));
    input->universe->WriteLevels(0, input->levels);
    if (isNew)
        Manager.AddUniverse(*input->universe);
    receiving = true;
}

bool CompuliteVC::Decode(std::span<const uint8_t> packet, Universe::Slots& levels) {
    if (packet.size() < headerSize || packet[kindOffset] != levelsKind ||
        packet.size() != headerSize + (packet[sizeOffset] | packet[sizeOffset + 1] << 8))
        return false;
    const auto data = packet.subspan(headerSize);
    if (packet[codingOffset] == rawCoding)
        std::ranges::copy(data.first(std::min(data.size(), levels.size())), levels.begin());
    else if (packet[codingOffset] == runLengthCoding)
        DecodeRuns(data, levels);
    else
        return false;
    return true;
}

}  // namespace Communication::Providers
