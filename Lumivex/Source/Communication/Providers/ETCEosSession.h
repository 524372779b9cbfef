#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "Communication/Base/OscMessage.h"
#include "Communication/Base/Universe.h"
#include "Communication/Base/UserSession.h"
#include "Core/EventManager.h"
#include "Core/Networking/TCPSocket.h"

namespace Communication::Providers {

class ETCEos;

// The connection with an Eos console, over OSC.
//
//   /eos/out/active/chan          ->   the channels that the operator has selected
//                                 <-   /eos/newcmd, a command line that selects channels
//                                 <-   /eos/chan/1/param/pan/tilt/dmx
class ETCEosSession : public Base::UserSession,
                      private Core::Networking::TCPSocket::Handler,
                      private Core::EventManager::TimerHandler {
public:
    explicit ETCEosSession(ETCEos& provider);
    ~ETCEosSession() override;  // also the end of its universes

    bool Connect(uint32_t address, uint16_t port);
    // Shows what another provider's universe shows as the one of this index, unless a different one
    // is shown there already. On any thread.
    void Mirror(const Base::Universe& universe, uint8_t changes, uint16_t index);

    Core::Types::String GetDescription() const override;
    int FindUniverseIndex(const Core::Types::Uuid& universe) const override;
    void SendFixtureValues(std::span<const FixtureValues> values) override;
    void SendFixtureSelection(std::span<const uint16_t> channels) override;

    // Of a text like "1-5,7 ..." in ascending order.
    static std::vector<uint16_t> ParseChannels(const Core::Types::String& text);

private:
    struct MirrorUniverse;

    void OnHandlerChanged(bool linked, const Core::Types::String& clientName) override;
    void HandleReceive(Core::Networking::TCPSocket* from, Core::IO::Buffer& receiveBuffer) override;
    void HandleClose(Core::Networking::TCPSocket* closed) override;
    void OnTimer(int32_t id) override;
    void HandleActiveChannels(std::vector<uint16_t> channels);
    void SendSelection(std::span<const uint16_t> channels);
    void Send(std::span<const Base::OscMessage> messages);

    ETCEos& provider;
    Core::Networking::TCPSocket socket;
    std::atomic<Base::OscMessage::Framing> framing = Base::OscMessage::Framing::Unknown;

    std::mutex reportLock;         // keeps selections in their order on the way to the handler
    mutable std::mutex stateLock;  // guards what follows; nothing else is called under it
    std::vector<std::unique_ptr<MirrorUniverse>> universes;  // as they came
    std::vector<uint16_t> consoleSelection;                  // ascending, as last sent or received
    int64_t lastFeedbackTime = Base::Universe::never;
    std::optional<int64_t> selectionResendTime;
};

}  // namespace Communication::Providers
