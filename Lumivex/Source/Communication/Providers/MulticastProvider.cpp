#include "Communication/Providers/MulticastProvider.h"

#include "Communication/Base/CommunicationManager.h"
#include "Core/Clock.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Providers {

using Core::Types::String;

namespace {
constexpr int32_t silenceTimer = 100;
}

MulticastProvider::MulticastProvider(Base::CommunicationManager& manager, String name,
                                     Core::Log::Level failureLevel, int32_t period)
    : Provider(manager, std::move(name)),
      interface(*this, U"MulticastInterface"),
      failureLevel(failureLevel),
      period(period) {}

bool MulticastProvider::Initialize() {
    eventManager = Core::EventManager::Create(Name);
    if (!eventManager)
        return false;
    adapter.Choose(interface.GetChoice());
    hasJoined = Listen();
    if (!hasJoined) {
        socket.Close();
        Core::Log::Write(
            failureLevel,
            String::FormatWithString(U"Communication::Providers::{0}::Initialize()", Name)
                .ToString(),
            U"Failed to initialize networking");
    }
    eventManager->AddTimer(this, silenceTimer, period);
    return true;
}

void MulticastProvider::Cleanup() {
    if (eventManager) {
        eventManager->RemoveTimer(this, silenceTimer);
        socket.Close();
        hasJoined = false;
        eventManager.reset();
    }
    DropSilent(INT64_MAX);
}

bool MulticastProvider::OpenSocket(uint16_t port, Reception reception) {
    return socket.Open(eventManager.get(), this, port, reception);
}

void MulticastProvider::HandleDatagram(Core::Networking::UDPSocket*, uint32_t sender, uint16_t,
                                       const uint8_t* data, uint32_t length) {
    Manager.Firewall.OnIncomingTraffic();
    HandlePacket(sender, {data, length}, Core::Clock::GetMilliseconds());
}

void MulticastProvider::OnTimer(int32_t) {
    DropSilent(Core::Clock::GetMilliseconds());
    if (adapter.LookAgain(IsReceiving()))
        socket.MoveGroups(adapter.Get().index);
}

}  // namespace Communication::Providers
