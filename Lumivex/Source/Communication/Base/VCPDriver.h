#pragma once

#include <array>
#include <filesystem>
#include <memory>
#include <vector>

#include "Communication/Base/VCPDevice.h"
#include "Core/Destructable.h"
#include "Core/EventManager.h"

namespace Communication::Base {

class CommunicationManager;

// Looks for USB serial adapters, opens each and offers it to the providers. All of that and all
// that the adapters do happens on one thread.
class VCPDriver : public Core::Destructable, private Core::EventManager::TimerHandler {
public:
    static constexpr uint8_t maxDevices = 30;

    VCPDriver(CommunicationManager& manager, std::filesystem::path folder);
    VCPDriver(const VCPDriver&) = delete;
    VCPDriver& operator=(const VCPDriver&) = delete;

    // Waits for what is going on. The devices stay, but nothing happens any more.
    void Stop();

private:
    friend VCPDevice;

    static constexpr int32_t timer = 1;  // to look for adapters; each device has one to read it

    void OnTimer(int32_t id) override;
    bool IsInUse(const Core::Types::String& serialNumber) const;
    void Remove(VCPDevice& device);

    CommunicationManager& manager;
    const std::filesystem::path folder;  // that describes the adapters
    std::unique_ptr<Core::EventManager> eventManager;
    // One that cannot be opened keeps its place, so that it is not tried again and again.
    std::array<std::unique_ptr<VCPDevice>, maxDevices> devices;
    std::vector<Core::Types::String> unclaimed;  // serial numbers of those that nobody knows
};

}  // namespace Communication::Base
