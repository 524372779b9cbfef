#include "Communication/Base/VCPDevice.h"

#include <algorithm>

#include "Communication/Base/VCPDriver.h"
#include "Core/Clock.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Base {

using Core::Types::String;

namespace {

constexpr int64_t patience = 2'000;  // milliseconds for somebody to claim it

}  // namespace

VCPDevice::VCPDevice(VCPDriver& driver, uint8_t index, String serialNumber,
                     const std::filesystem::path& node)
    : Index(index),
      SerialNumber(std::move(serialNumber)),
      driver(driver),
      port(node),
      openTime(Core::Clock::GetMilliseconds()) {
    Core::Log::Write(Core::Log::information, U"Communication::Providers::VCPDevice::Open()",
                     String::FormatWithUnsigned(port.IsOpen() ? String(U"Opened VCP device {0}.")
                                                              : U"Failed to open VCP device {0}.",
                                                Index)
                         .ToString());
    if (port.IsOpen())
        driver.eventManager->AddTimer(this, VCPDriver::timer, 25);
}

VCPDevice::~VCPDevice() {
    if (!port.IsOpen())
        return;
    driver.eventManager->RemoveTimer(this, VCPDriver::timer);
    Core::Log::Write(Core::Log::information, U"Communication::Providers::VCPDevice::Close()",
                     String::FormatWithUnsigned(U"Closing VCP device {0}.", Index).ToString());
}

void VCPDevice::OnTimer(int32_t) {
    const uint32_t before = received.length;
    const bool late = !claimed && Core::Clock::GetMilliseconds() - openTime > patience;
    if (!Receive() || late) {
        for (Handler* handler : handlers)
            handler->HandleReadError(*this);
        driver.Remove(*this);
    } else if (received.length > before) {
        for (Handler* handler : handlers)
            handler->HandleDataRead(*this, received);
    }
}

bool VCPDevice::Receive() {
    constexpr uint32_t step = 512;
    // A device that sends without end waits for its handlers.
    for (uint32_t total = 0; total < 128 * step;) {
        const auto waiting = port.CountWaiting();
        if (!waiting || !received.Reserve(step))
            return false;
        if (*waiting == 0)
            return true;
        const uint32_t count = port.Read(received.data + received.length, std::min(*waiting, step));
        received.length += count;
        total += count;
    }
    return true;
}

}  // namespace Communication::Base
