#pragma once

#include <cstdint>
#include <span>

#include "Core/Destructable.h"
#include "Core/EventManager.h"
#include "Core/IO/Buffer.h"
#include "Core/Types/Collections/PtrList.h"
#include "Core/Types/String.h"
#include "Platform/Serial/SerialPort.h"

namespace Communication::Base {

class VCPDriver;

// An open USB serial adapter (virtual COM port), with a console or a DMX widget behind it.
//
// Its handlers share one buffer. Who understands the bytes claims the device, and then takes them
// off the front; when nobody does within two seconds, the device is closed and left alone.
class VCPDevice : public Core::Destructable, private Core::EventManager::TimerHandler {
public:
    // Called on the thread of the adapters. Handlers may join and leave during any call.
    class Handler {
    public:
        virtual void HandleDataRead(VCPDevice& device, Core::IO::Buffer& received) = 0;
        // Unplugged, or not claimed in time. The device is about to be deleted.
        virtual void HandleReadError(VCPDevice& device) = 0;

    protected:
        ~Handler() = default;
    };

    VCPDevice(VCPDriver& driver, uint8_t index, Core::Types::String serialNumber,
              const std::filesystem::path& node);
    VCPDevice(const VCPDevice&) = delete;
    VCPDevice& operator=(const VCPDevice&) = delete;
    ~VCPDevice() override;

    void AddHandler(Handler& handler) { handlers.Append(&handler); }
    void RemoveHandler(Handler& handler) { handlers.Remove(&handler); }
    void Claim() { claimed = true; }
    bool IsClaimed() const { return claimed; }
    void Write(std::span<const uint8_t> data) const { port.Write(data); }

    const uint8_t Index;  // below VCPDriver::maxDevices
    const Core::Types::String SerialNumber;

private:
    friend VCPDriver;

    void OnTimer(int32_t id) override;
    bool Receive();  // false when the device has failed

    VCPDriver& driver;
    const Platform::Serial::Port port;
    const int64_t openTime;
    bool claimed = false;
    Core::Types::Collections::PtrList<Handler> handlers;
    Core::IO::Buffer received;
};

}  // namespace Communication::Base
