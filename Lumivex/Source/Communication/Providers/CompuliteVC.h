#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "Application/Settings/Translator.h"
#include "Communication/Base/Provider.h"
#include "Communication/Base/Universe.h"
#include "Core/EventManager.h"
#include "Core/Networking/UDPSocket.h"
#include "Core/Types/IntProperty.h"

namespace Communication::Providers {

// Receives DMX from a Compulite console, which sends each universe to a port of its own.
class CompuliteVC : public Base::Provider, private Core::Networking::UDPSocket::Handler {
public:
    explicit CompuliteVC(Base::CommunicationManager& manager, uint16_t firstPort = 4097);

    bool Initialize() override;
    void Cleanup() override;
    Status GetStatus() const override { return GetNetworkStatus(eventManager != nullptr); }
    bool IsReceiving() const override { return receiving; }

    // Changes the levels that the packet brings. False when it is damaged or of another kind.
    static bool Decode(std::span<const uint8_t> packet, Base::Universe::Slots& levels);

private:
    struct Input {
        Core::Networking::UDPSocket socket;
        Base::Universe::Slots levels{};
        std::unique_ptr<Base::Universe> universe;  // once it is heard
    };

    void HandleDatagram(Core::Networking::UDPSocket* socket, uint32_t address, uint16_t port,
                        const uint8_t* data, uint32_t length) override;

    Setting<Core::Types::IntProperty> universeCount{
        *this,
        U"UniverseCount",
        Application::Translator::Translate(U"Communication", U"NumberOfUniverses"),
        16,
        0,
        64};

    const uint16_t firstPort;
    std::unique_ptr<Core::EventManager> eventManager;  // null until started
    std::vector<Input> inputs;
    std::atomic<bool> receiving = false;
};

}  // namespace Communication::Providers
