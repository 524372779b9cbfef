#include "Communication/Providers/SACN.h"

#include <algorithm>
#include <cstring>

#include "Application/Settings/Translator.h"
#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/NetworkOrder.h"
#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Types/IPv4Address.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Application::Translator;
using Base::Universe;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr char32_t initializeCategory[] = U"Communication::Providers::SACN::Initialize()";

constexpr uint32_t firstGroup = 0xEFFF0000;  // 239.255.0.0, for universe 0
constexpr uint16_t discoveryUniverse = 64214;
constexpr int32_t maxUniverse = 63'999;

constexpr int32_t sourceTimer = 100, groupTimer = 101;
constexpr int64_t announcementSilence = 31'000;  // sources announce every 10 seconds

constexpr int32_t maxRange = 512;  // groups, too
// Made-up sources cost no more than this.
constexpr size_t maxSources = 256, maxSourceUniverses = 16'384;

// Packets: a root layer, in which the vector tells what follows.
constexpr uint8_t rootStart[] = {0, 16, 0, 0, 'A', 'S', 'C', '-', 'E', '1', '.', '1', '7', 0};
constexpr uint32_t rootVectorOffset = 18, sourceOffset = 22, rootSize = 38;
constexpr uint32_t framingVectorOffset = 40;
enum RootVector : uint32_t { draftData = 3, data = 4, extended = 8 };

// Levels, as ratified and as in the draft that older devices speak.
struct DataLayout {
    uint32_t priority, universe;
    uint32_t properties;  // vector, type, first address (2), increment (2), count (2)
    uint32_t slots;
};
constexpr DataLayout ratified = {108, 113, 117, 126}, draft = {76, 78, 82, 90};
constexpr uint32_t optionsOffset = 112, startCodeOffset = 125;  // as ratified only
constexpr uint8_t previewOption = 0x80;

// Announced universes.
constexpr uint32_t listLengthOffset = 112, listVectorOffset = 114, listOffset = 120;

}  // namespace

SACN::SACN(Base::CommunicationManager& manager, uint16_t port)
    : Provider(manager, U"sACN"),
      port(port),
      interface(*this, U"MulticastInterface"),
      discovery(*this, U"EnableDiscovery",
                Translator::Translate(U"Communication", U"EnableDiscovery"), 1),
      firstUniverse(*this, U"FirstUniverse",
                    Translator::Translate(U"Communication", U"FirstUniverse"), 1, 0, maxUniverse),
      lastUniverse(*this, U"LastUniverse", Translator::Translate(U"Communication", U"LastUniverse"),
                   16, 0, maxUniverse) {
    discovery.AddAlternative(Translator::Translate(U"Common", U"Yes"), 1);
    discovery.AddAlternative(Translator::Translate(U"Common", U"No"), 0);
}

void SACN::LoadSettings(Core::Types::Ref<Core::Preferences> preferences) {
    Provider::LoadSettings(std::move(preferences));
    const int32_t first = firstUniverse.GetValue();
    lastUniverse.SetValue(std::clamp(lastUniverse.GetValue(), first, first + maxRange - 1), true);
}

// Whichever end of the range the user moves takes the other one along.
void SACN::OnPropertyEdited(Core::Types::Property& property) {
    Provider::OnPropertyEdited(property);
    const int32_t first = firstUniverse.GetValue(), last = lastUniverse.GetValue();
    if (last >= first && last - first < maxRange)
        return;
    if (&property == &firstUniverse)
        lastUniverse.SetValue(std::clamp(last, first, first + maxRange - 1));
    else
        firstUniverse.SetValue(std::clamp(first, last - maxRange + 1, last));
}

bool SACN::Initialize() {
    eventManager = Core::EventManager::Create(Name);
    if (eventManager && socket.Open(eventManager.get(), this, port) && JoinGroups())
        return true;
    Cleanup();
    return false;
}

void SACN::Cleanup() {
    socket.Close();
    eventManager.reset();
    for (const auto& [number, universe] : universes)
        Manager.RemoveUniverse(*universe);
    universes.clear();
    sources.clear();
    sourceUniverses = 0;
    receiving = false;
    memberships.clear();
}

// False when every attempt to join failed.
bool SACN::JoinGroups() {
    const auto callbacks = eventManager->Lock();
    adapter.Choose(interface.GetChoice());
    LogInterface();
    bool anyJoined = false, anyFailed = false;
    discovers = discovery.GetValue() != 0;
    if (discovers) {
        anyJoined = socket.JoinMulticastGroup(adapter.Get().index, firstGroup + discoveryUniverse);
        anyFailed = !anyJoined;
        if (anyFailed)
            Core::Log::Write(Core::Log::error, initializeCategory,
                             U"Failed to set up sACN discovery, Lumivex may not receive updates");
        eventManager->AddTimer(this, groupTimer, 10'000);
    }
    const int32_t last = lastUniverse.GetValue();
    for (int32_t number = firstUniverse.GetValue(); last > 0 && number <= last; ++number) {
        auto& membership = GetUniverseMulticastMembership(static_cast<uint16_t>(number));
        membership.inRange = membership.joined;
        (membership.joined ? anyJoined : anyFailed) = true;
    }
    maxMemberships = memberships.size() + maxAnnounced;
    eventManager->AddTimer(this, sourceTimer, 500);
    return anyJoined || !anyFailed;
}

void SACN::LogInterface() const {
    const auto& used = adapter.Get();
    Core::Log::Write(
        Core::Log::information, initializeCategory,
        String::FormatWithUnsigned(U"Using interface index {0}, address {1} ({2})", used.index)
            .AddArgument(Core::Types::FormatIPv4Address(used.address))
            .AddArgument(used.description)
            .ToString());
}

// Joins the group of the universe when it is new. A failure is remembered too, and so logged once.
SACN::UniverseMulticastMembership& SACN::GetUniverseMulticastMembership(uint16_t universe) {
    const auto found = memberships.find(universe);
    if (found != memberships.end())
        return found->second;
    const bool joined = socket.JoinMulticastGroup(adapter.Get().index, firstGroup + universe);
    if (!joined)
        Core::Log::Write(
            Core::Log::error, U"Communication::Providers::SACN::GetUniverseMulticastMembership()",
            String::FormatWithUnsigned(
                U"Failed to set up sACN for universe {0}, Lumivex may not receive updates",
                universe)
                .ToString());
    return memberships[universe] = {joined};
}

void SACN::HandleDatagram(Core::Networking::UDPSocket*, uint32_t, uint16_t, const uint8_t* packet,
                          uint32_t length) {
    Manager.Firewall.OnIncomingTraffic();
    if (length < rootSize || std::memcmp(packet, rootStart, sizeof rootStart) != 0)
        return;
    switch (ReadNetwork32(packet + rootVectorOffset)) {
        case data:
            if (length >= ratified.slots)
                HandleLevels(packet, length, false);
            break;
        case draftData:
            if (length >= draft.slots)
                HandleLevels(packet, length, true);
            break;
        case extended:
            if (length >= listOffset)
                HandleDiscovery(packet, length);
            break;
    }
}

void SACN::HandleDiscovery(const uint8_t* packet, uint32_t length) {
    const uint32_t listLength = ReadNetwork16(packet + listLengthOffset) & 0xFFF;
    if (!discovers || ReadNetwork32(packet + framingVectorOffset) != 2 ||
        ReadNetwork32(packet + listVectorOffset) != 1 || listLength < 10)
        return;
    const uint32_t count = std::min((listLength - 8) / 2, (length - listOffset) / 2);
    for (uint32_t i = 0; i < count; ++i) {
        const uint16_t universe = ReadNetwork16(packet + listOffset + 2 * i);
        if (universe == 0 || universe > maxUniverse ||
            (memberships.size() >= maxMemberships && !memberships.contains(universe)))
            continue;
        GetUniverseMulticastMembership(universe).lastAnnounced = Core::Clock::GetMilliseconds();
    }
}

void SACN::LeaveForgottenGroups() {
    const int64_t now = Core::Clock::GetMilliseconds();
    std::erase_if(memberships, [&](const auto& entry) {
        const auto& [universe, membership] = entry;
        if (membership.inRange || now - membership.lastAnnounced < announcementSilence)
            return false;
        if (membership.joined)
            socket.LeaveMulticastGroup(adapter.Get().index, firstGroup + universe);
        return true;
    });
}

void SACN::HandleLevels(const uint8_t* packet, uint32_t length, bool isDraft) {
    const DataLayout& layout = isDraft ? draft : ratified;
    const uint8_t* properties = packet + layout.properties;
    const uint32_t firstAddress = ReadNetwork16(properties + 2);
    uint32_t count = ReadNetwork16(properties + 6);
    if (ReadNetwork32(packet + framingVectorOffset) != 2 || properties[0] != 2 ||
        properties[1] != 0xA1 || ReadNetwork16(properties + 4) != 1)
        return;
    // The start code is a property before the slots; in the draft their first address tells it.
    if (!isDraft && (firstAddress != 0 || count-- == 0))
        return;
    const uint32_t startCode = isDraft ? firstAddress : packet[startCodeOffset];
    const bool isPriority = startCode == 0xDD;
    if (startCode != 0 && !isPriority)
        return;
    const bool isPreview = !isDraft && !isPriority && packet[optionsOffset] & previewOption;
    count = std::min({count, length - layout.slots, uint32_t{Universe::slotCount}});

    Uuid cid;
    std::memcpy(cid.bytes.data(), packet + sourceOffset, cid.bytes.size());
    const auto [universe, source] = FindOrAddSource(ReadNetwork16(packet + layout.universe), cid);
    if (!source)
        return;
    const int64_t now = Core::Clock::GetMilliseconds();
    source->lastReceiveTime = now;
    if (!isPreview)
        source->priority = packet[layout.priority] ? packet[layout.priority] : 100;
    auto& received = isPriority  ? source->slotPriorities
                     : isPreview ? source->preview
                                 : source->live;
    if (count > 0) {
        std::memcpy(received.slots.data(), packet + layout.slots, count);
        received.time = now;
    }
    if (isPreview ? universe->MergePreviewLevels(now) : universe->MergeLiveLevels(now))
        Manager.AddUniverse(*universe);
}

// Null when there is no room for more.
std::pair<SACNUniverse*, SACNNodeUniverse*> SACN::FindOrAddSource(uint16_t number,
                                                                  const Uuid& cid) {
    const auto found = universes.find(number);
    SACNUniverse* universe = found == universes.end() ? nullptr : found->second.get();
    if (universe) {
        const auto known = std::ranges::find(universe->sources, cid, &SACNNodeUniverse::source);
        if (known != universe->sources.end())
            return {universe, &*known};
    }
    if (sourceUniverses == maxSourceUniverses ||
        (sources.size() == maxSources && !sources.contains(cid)))
        return {};
    if (!universe)
        universe = (universes[number] = std::make_unique<SACNUniverse>(*this, number)).get();
    ++sources[cid];
    ++sourceUniverses;
    receiving = true;
    return {universe, &universe->sources.emplace_back(cid)};
}

void SACN::OnTimer(int32_t id) {
    if (id == groupTimer) {
        LeaveForgottenGroups();
        return;
    }
    DropSilentSources();
    const uint32_t former = adapter.Get().index;
    if (adapter.LookAgain(receiving))
        socket.MoveGroups(adapter.Get().index);
    if (adapter.Get().index != former)
        LogInterface();
}

void SACN::DropSilentSources() {
    const int64_t now = Core::Clock::GetMilliseconds();
    std::erase_if(universes, [&](const auto& entry) {
        SACNUniverse& universe = *entry.second;
        const size_t lost = std::erase_if(universe.sources, [&](const SACNNodeUniverse& source) {
            if (now - source.lastReceiveTime <= SACNNodeUniverse::silence)
                return false;
            if (--sources[source.source] == 0)
                sources.erase(source.source);
            return true;
        });
        sourceUniverses -= lost;
        if (universe.sources.empty()) {
            Manager.RemoveUniverse(universe);
            return true;
        }
        if (lost > 0)
            universe.MergeLiveLevels(now);
        return false;
    });
    receiving = !sources.empty();
}

}  // namespace Communication::Providers
