#include "Communication/Base/VCPDriver.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "Communication/Base/CommunicationManager.h"
#include "Communication/Base/Provider.h"
#include "Core/Types/StringFormatter.h"

namespace Communication::Base {

using Core::Types::String;

namespace {

// All 16 bytes that an adapter has for it, in hexadecimal.
String FormatSerialNumber(std::string serialNumber) {
    serialNumber.resize(16);
    String::Formatter text(U"{0}{1}");
    for (const size_t half : {0, 8}) {
        uint64_t value = 0;
        for (size_t i = half; i < half + 8; ++i)
            value = value << 8 | uint8_t(serialNumber[i]);
        text.AddPrintfArgument("%016lX", value);
    }
    return text.ToString();
}

}  // namespace

VCPDriver::VCPDriver(CommunicationManager& manager, std::filesystem::path folder)
    : manager(manager),
      folder(std::move(folder)),
      eventManager(Core::EventManager::Create(U"Communication Manager")) {
    if (eventManager)
        eventManager->AddTimer(this, timer, 2'000);
}

void VCPDriver::Stop() {
    if (!eventManager)
        return;
    const auto callbacks = eventManager->Lock();
    eventManager->RemoveTimer(this, timer);
    for (const auto& device : devices)
        eventManager->RemoveTimer(device.get(), timer);
}

void VCPDriver::OnTimer(int32_t) {
    for (const Platform::Serial::Adapter& adapter : Platform::Serial::FindAdapters(folder)) {
        const String serialNumber = FormatSerialNumber(adapter.serialNumber);
        const auto place = std::ranges::find_if(devices, std::logical_not());
        if (place == devices.end() || IsInUse(serialNumber))
            continue;
        *place = std::make_unique<VCPDevice>(*this, uint8_t(place - devices.begin()), serialNumber,
                                             adapter.node);
        if (!(*place)->port.IsOpen())
            continue;
        for (Provider* provider : manager.GetProviders())
            provider->HandleVCPDeviceDetected(**place);
    }
}

bool VCPDriver::IsInUse(const String& serialNumber) const {
    return std::ranges::find(unclaimed, serialNumber) != unclaimed.end() ||
           std::ranges::any_of(devices, [&](const auto& device) {
               return device && device->SerialNumber == serialNumber;
           });
}

void VCPDriver::Remove(VCPDevice& device) {
    if (!device.IsClaimed())
        unclaimed.push_back(device.SerialNumber);
    devices[device.Index].reset();
}

}  // namespace Communication::Base
