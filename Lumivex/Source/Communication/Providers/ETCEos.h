#pragma once

#include <atomic>
#include <cstdint>
#include <memory>

#include "Communication/Base/Provider.h"
#include "Core/Concurrency/ReentrantLock.h"
#include "Core/EventManager.h"
#include "Core/Types/IPAddressProperty.h"
#include "Core/Types/IntProperty.h"

namespace Communication::Providers {

class ETCEosSession;

// Keeps a session with one ETC Eos console, whose address the user gives: tries to connect each
// second, and again when the connection has ended.
//
// It receives no levels itself. The console sends them over Art-Net or sACN; the session shows
// those universes once more, in the numbering of the console.
class ETCEos : public Base::Provider, private Core::EventManager::TimerHandler {
public:
    explicit ETCEos(Base::CommunicationManager& manager);
    ~ETCEos() override;

    bool Initialize() override;
    void Cleanup() override;
    Status GetStatus() const override {
        return eventManager ? Status::Running : Status::InitFailed;
    }
    bool IsReceiving() const override { return connected; }
    void HandleUniverseChanged(const Base::Universe& universe, uint8_t changes) override;

private:
    friend ETCEosSession;

    void OnPropertyEdited(Core::Types::Property& property) override;
    void ApplySettings();
    void OnTimer(int32_t id) override;
    void EndSession();

    Setting<Core::Types::IPAddressProperty> ipAddress{*this, U"IpAddress", U"Console IP address",
                                                      0u};
    Setting<Core::Types::IntProperty> oscPort{*this, U"OSCPort", U"Console OSC TCP port",
                                              3032,  0,          65535};
    Setting<Core::Types::IntProperty> sacnStart{*this, U"SACNStart", U"sACN start", 1, 1, 512};
    Setting<Core::Types::IntProperty> artNetStart{*this, U"ArtNetStart", U"Art-Net start", 0, 0,
                                                  255};

    // The settings for other threads.
    struct {
        std::atomic<uint32_t> address;
        std::atomic<uint16_t> port;
        std::atomic<int32_t> sacnStart, artNetStart;
    } applied;

    std::unique_ptr<Core::EventManager> eventManager;  // null until started
    // Universes change on the threads of other providers, which hold the shared side meanwhile.
    Core::Concurrency::ReentrantLock gate;
    std::unique_ptr<ETCEosSession> session;
    std::atomic<bool> connected = false;
};

}  // namespace Communication::Providers
