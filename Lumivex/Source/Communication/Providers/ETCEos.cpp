#include "Communication/Providers/ETCEos.h"

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Providers/ETCEosSession.h"

namespace Communication::Providers {

namespace {

constexpr int32_t connectTimer = 101;

}  // namespace

ETCEos::ETCEos(Base::CommunicationManager& manager) : Provider(manager, U"ETC Eos") {}

ETCEos::~ETCEos() = default;

bool ETCEos::Initialize() {
    ApplySettings();
    eventManager = Core::EventManager::Create(U"ETCEos");
    if (eventManager)
        eventManager->AddTimer(this, connectTimer, 1'000);
    return eventManager != nullptr;
}

void ETCEos::Cleanup() {
    if (!eventManager)
        return;
    eventManager->RemoveTimer(this, connectTimer);  // first, or it might connect once more
    {
        const auto callbacks = eventManager->Lock();
        EndSession();
    }
    eventManager.reset();
}

void ETCEos::OnPropertyEdited(Core::Types::Property& property) {
    Provider::OnPropertyEdited(property);
    ApplySettings();
}

void ETCEos::ApplySettings() {
    applied.address = ipAddress.GetValue();
    applied.port = uint16_t(oscPort.GetValue());
    applied.sacnStart = sacnStart.GetValue();
    applied.artNetStart = artNetStart.GetValue();
}

void ETCEos::OnTimer(int32_t) {
    if (connected || applied.address == 0)
        return;
    auto newSession = std::make_unique<ETCEosSession>(*this);
    if (!newSession->Connect(applied.address, applied.port))
        return;
    gate.Lock();
    session = std::move(newSession);
    gate.Unlock();
    connected = true;
    Manager.AddUserSession(*session);
}

void ETCEos::EndSession() {
    gate.Lock();
    const std::unique_ptr<ETCEosSession> ended = std::move(session);
    gate.Unlock();
    connected = false;
    if (ended)
        Manager.RemoveUserSession(*ended);
}

void ETCEos::HandleUniverseChanged(const Base::Universe& universe, uint8_t changes) {
    if (!connected)
        return;
    int32_t index;
    if (universe.Source.Name == U"ArtNet")
        index = (universe.Names.Number & 0xFF) - applied.artNetStart;
    else if (universe.Source.Name == U"sACN")
        index = universe.Names.Number + 1 - applied.sacnStart;
    else
        return;
    if (index < 0)
        return;
    gate.LockShared();
    if (session)
        session->Mirror(universe, changes, uint16_t(index));
    gate.UnlockShared();
}

}  // namespace Communication::Providers
