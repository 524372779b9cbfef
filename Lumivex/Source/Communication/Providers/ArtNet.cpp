#include "Communication/Providers/ArtNet.h"

#include <algorithm>
#include <cstring>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/NetworkOrder.h"
#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Networking/Network.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Base::Universe;
using Core::Types::String;

namespace {

constexpr uint32_t localhost = 0x7F000001;
constexpr int64_t silence = 4'500;  // milliseconds until a sender counts as gone

constexpr int32_t universeTimer = 100, pollTimer = 101, replyTimer = 102;

// Made-up senders cost no more than this.
constexpr size_t maxUniverses = 4'096, maxPollers = 256;

// Packets. Numbers are in network order, except for some that begin with their lowest byte.
constexpr char identification[8] = "Art-Net";
constexpr uint16_t opPoll = 0x2000, opDmx = 0x5000;  // lowest byte first

constexpr uint32_t headerSize = 12, pollSize = 14;
constexpr uint32_t opCodeOffset = 8;
constexpr uint32_t physicalOffset = 13, portAddressOffset = 14, dataLengthOffset = 16,
                   dmxDataOffset = 18;

struct PollReply {
    char id[8] = "Art-Net";
    uint8_t opCode[2] = {0x00, 0x21};
    uint8_t address[4]{};
    uint8_t port[2] = {0x36, 0x19};  // lowest byte first
    uint8_t firmwareVersion[2]{};
    uint8_t net = 0;
    uint8_t subNet = 0;
    uint8_t oem[2] = {0x00, 0xFF};  // unknown
    uint8_t biosVersion = 0;
    uint8_t status1 = 0xF0;
    uint8_t manufacturer[2] = {0xF0, 0x7F};  // lowest byte first; free for all
    char shortName[18] = "Lumivex";
    char longName[64] = "Lumivex";
    char report[64]{};
    uint8_t portCount[2]{};
    uint8_t portTypes[4]{};
    uint8_t goodInput[4]{};
    uint8_t goodOutput[4]{};
    uint8_t inputs[4]{};
    uint8_t outputs[4]{};
    uint8_t unused[6]{};
    uint8_t style = 6;  // visualiser
    uint8_t macAddress[6]{};
    uint8_t bindAddress[4]{};
    uint8_t bindIndex = 0;
    uint8_t status2 = 0;
    uint8_t filler[26]{};

    void AddOutput(uint8_t universe) {
        const uint8_t index = portCount[1]++;
        portTypes[index] = 0x85;  // puts out what it hears over Art-Net
        outputs[index] = universe;
    }
};
static_assert(sizeof(PollReply) == 239);

// A reply has room for four universes of one sub-net.
std::vector<PollReply> MakePollReplies(std::vector<int32_t> portAddresses) {
    std::erase_if(portAddresses, [](int32_t each) { return each < 0 || each > 0x7FFF; });
    std::ranges::sort(portAddresses);
    portAddresses.erase(std::ranges::unique(portAddresses).begin(), portAddresses.end());

    std::vector<PollReply> replies;
    for (const int32_t each : portAddresses) {
        const auto net = static_cast<uint8_t>(each >> 8),
                   subNet = static_cast<uint8_t>(each >> 4 & 15);
        if (replies.empty() || replies.back().portCount[1] == 4 || replies.back().net != net ||
            replies.back().subNet != subNet) {
            if (replies.size() == 255)
                break;  // all that the index can count
            replies.push_back({.net = net, .subNet = subNet, .status2 = 0x08});  // knows all nets
            replies.back().bindIndex = static_cast<uint8_t>(replies.size());
        }
        // Some consoles read the lower half of the byte; others want the sub-net in the upper one.
        replies.back().AddOutput(static_cast<uint8_t>(each));
    }
    if (replies.empty()) {
        replies.emplace_back();
        for (uint8_t universe = 0; universe < 4; ++universe)
            replies.back().AddOutput(universe);
    }
    return replies;
}

Universe::Entry MakeNames(uint16_t portAddress, uint8_t physicalInput) {
    const uint32_t net = portAddress >> 8, subNet = portAddress >> 4 & 15,
                   universe = portAddress & 15;
    return {.Description = String::FormatWithUnsigned(
                               U"ArtNet Universe {0}, Sub-Net {1}, Net {2} (Input {3})", universe)
                               .AppendUnsigned(subNet)
                               .AppendUnsigned(net)
                               .AppendUnsigned(physicalInput + 1u)
                               .ToString(),
            .ShortName = String::FormatWithUnsigned(U"ArtNet{0}{1}{2}", net, 5)
                             .AppendUnsigned(subNet, 2)
                             .AppendUnsigned(universe, 2)
                             .ToString(),
            .Key = String::FormatWithUnsigned(U"ArtNet/{0}", portAddress).ToString(),
            .Number = portAddress};
}

}  // namespace

class ArtNetUniverse : public Universe {
public:
    ArtNetUniverse(ArtNet& provider, uint32_t sender, uint16_t portAddress, uint8_t physicalInput)
        : Universe(provider, MakeNames(portAddress, physicalInput)), sender(sender) {}

    const uint32_t sender;
    int64_t lastReceiveTime = never;
};

ArtNet::ArtNet(Base::CommunicationManager& manager, uint16_t port)
    : Provider(manager, U"ArtNet"), port(port) {}

ArtNet::~ArtNet() = default;

bool ArtNet::Initialize() {
    eventManager = Core::EventManager::Create(Name);
    if (eventManager && socket.Open(eventManager.get(), this, port)) {
        eventManager->AddTimer(this, universeTimer, 500);
        eventManager->AddTimer(this, pollTimer, 934);
        return true;
    }
    eventManager.reset();
    return false;
}

void ArtNet::Cleanup() {
    if (!eventManager)
        return;
    socket.Close();
    eventManager.reset();
    Core::Log::Write(
        Core::Log::information, U"Communication::Providers::ArtNet::Cleanup",
        String::FormatWithUnsigned(
            U"Received {0} packets: {1} polls, {2} dmx frames ({3} colliding). {4} were "
            U"malformed. {5} polls from unknown sub-net.",
            counts.packets)
            .AppendUnsigned(counts.polls)
            .AppendUnsigned(counts.frames)
            .AppendUnsigned(counts.colliding)
            .AppendUnsigned(counts.malformed)
            .AppendUnsigned(counts.strangers)
            .ToString());
    for (const auto& [portAddress, universe] : universes)
        Manager.RemoveUniverse(*universe);
    universes.clear();
    answering.clear();
    nextReply = 0;
}

bool ArtNet::IsReceiving() const {
    return Core::Clock::GetMilliseconds() - lastPacketTime < silence;
}

void ArtNet::HandleDatagram(Core::Networking::UDPSocket*, uint32_t sender, uint16_t,
                            const uint8_t* data, uint32_t length) {
    Manager.Firewall.OnIncomingTraffic();
    lastPacketTime = Core::Clock::GetMilliseconds();
    ++counts.packets;

    bool whole = length >= headerSize && std::memcmp(data, identification, 8) == 0;
    const int opCode = whole ? data[opCodeOffset] | data[opCodeOffset + 1] << 8 : -1;
    if (opCode == opPoll) {
        ++counts.polls;
        whole = length >= pollSize;
        if (whole)
            HandlePoll(sender);
    } else if (opCode == opDmx) {
        ++counts.frames;
        whole = length >= dmxDataOffset &&
                length - dmxDataOffset >= ReadNetwork16(data + dataLengthOffset);
        if (whole)
            HandleDmx(sender, data);
    }
    if (!whole)
        ++counts.malformed;
}

void ArtNet::HandlePoll(uint32_t sender) {
    if (pollers.size() < maxPollers && std::ranges::find(pollers, sender) == pollers.end())
        pollers.push_back(sender);
}

void ArtNet::HandleDmx(uint32_t sender, const uint8_t* data) {
    const auto portAddress =
        static_cast<uint16_t>(data[portAddressOffset] | data[portAddressOffset + 1] << 8);
    auto found = universes.find(portAddress);
    if (found == universes.end()) {
        if (universes.size() == maxUniverses)
            return;
        auto universe =
            std::make_unique<ArtNetUniverse>(*this, sender, portAddress, data[physicalOffset]);
        found = universes.emplace(portAddress, std::move(universe)).first;
    }
    ArtNetUniverse& universe = *found->second;
    if (universe.sender != sender) {
        ++counts.colliding;
        return;
    }
    universe.lastReceiveTime = lastPacketTime;
    const uint16_t count = ReadNetwork16(data + dataLengthOffset);
    if (count > 0 && count <= Universe::slotCount) {
        universe.WriteLevels(0, {data + dmxDataOffset, count});
        Manager.AddUniverse(universe);
    }
}

void ArtNet::OnTimer(int32_t id) {
    if (id == universeTimer) {
        DropSilentUniverses();
    } else if (id == replyTimer) {
        SendPollReplies();
    } else if (answering.empty() && !pollers.empty()) {
        answering.swap(pollers);
        eventManager->AddTimer(this, replyTimer, 20);
    }
}

void ArtNet::DropSilentUniverses() {
    const int64_t now = Core::Clock::GetMilliseconds();
    std::erase_if(universes, [&](const auto& entry) {
        const bool silent = now - entry.second->lastReceiveTime > silence;
        if (silent)
            Manager.RemoveUniverse(*entry.second);
        return silent;
    });
}

// A few at a time: a large project takes hundreds, which would overrun the buffers of consoles.
void ArtNet::SendPollReplies() {
    std::vector<PollReply> replies = MakePollReplies(Manager.GetWantedUniverses(*this, U"ArtNet/"));
    for (int sent = 0; sent < 32 && !answering.empty(); ++sent) {
        if (nextReply == 0)
            replyAddress = GetAddressFor(answering.back());
        if (nextReply < replies.size()) {
            PollReply& reply = replies[nextReply];
            for (int byte = 0; byte < 4; ++byte)
                reply.address[byte] = static_cast<uint8_t>(replyAddress >> (24 - 8 * byte));
            socket.SendTo(answering.back(), port, &reply, sizeof reply);
        }
        if (++nextReply >= replies.size()) {
            nextReply = 0;
            answering.pop_back();
        }
    }
    if (answering.empty())
        eventManager->RemoveTimer(this, replyTimer);
}

// Our own address in the network of the poller.
uint32_t ArtNet::GetAddressFor(uint32_t poller) {
    const auto addresses = Core::Networking::Network::EnumerateHostIPAddresses();
    for (const auto& each : addresses) {
        if ((poller & each.mask) == (each.address & each.mask))
            return each.address;
    }
    if (poller >> 16 == localhost >> 16)
        return localhost;
    ++counts.strangers;
    return addresses.empty() ? localhost : addresses.front().address;
}

}  // namespace Communication::Providers
