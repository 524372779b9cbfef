#include "Core/Windows/Direct3D11/Adapter.h"

#include <algorithm>

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Windows::Direct3D11 {

using Types::String;

std::unique_ptr<Adapter> Adapter::Create(
    std::shared_ptr<Platform::Graphics::Device::Context> context) {
    auto device = Platform::Graphics::Device::Create(std::move(context));
    if (!device)
        return nullptr;
    auto adapter = std::make_unique<Adapter>();
    adapter->MaxTextureDimension = std::min(device->GetMaxTextureSize(), 16384u);
    adapter->Device = std::move(device);
    return adapter;
}

AdapterInformation Adapter::GetDescription() const {
    return {String::FromUtf8(Device->GetName()), String::FromUtf8(Device->GetDriverVersion())};
}

void Adapter::HandleError(uint32_t result) {
    static const struct {
        uint32_t result;
        String name;
    } names[] = {
        {0x8007000E, U"E_OUTOFMEMORY"},
        {0x887A0001, U"DXGI_ERROR_INVALID_CALL"},
        {0x887A0002, U"DXGI_ERROR_NOT_FOUND"},
        {0x887A0003, U"DXGI_ERROR_MORE_DATA"},
        {0x887A0004, U"DXGI_ERROR_UNSUPPORTED"},
        {0x887A0005, U"DXGI_ERROR_DEVICE_REMOVED"},
        {0x887A0006, U"DXGI_ERROR_DEVICE_HUNG"},
        {0x887A0007, U"DXGI_ERROR_DEVICE_RESET"},
        {0x887A000A, U"DXGI_ERROR_WAS_STILL_DRAWING"},
        {0x887A000B, U"DXGI_ERROR_FRAME_STATISTICS_DISJOINT"},
        {0x887A000C, U"DXGI_ERROR_GRAPHICS_VIDPN_SOURCE_IN_USE"},
        {0x887A0020, U"DXGI_ERROR_DRIVER_INTERNAL_ERROR"},
        {0x887A0021, U"DXGI_ERROR_NONEXCLUSIVE"},
        {0x887A0022, U"DXGI_ERROR_NOT_CURRENTLY_AVAILABLE"},
        {0x887A0023, U"DXGI_ERROR_REMOTE_CLIENT_DISCONNECTED"},
        {0x887A0024, U"DXGI_ERROR_REMOTE_OUTOFMEMORY"},
        {0x887A0026, U"DXGI_ERROR_ACCESS_LOST"},
        {0x887A0027, U"DXGI_ERROR_WAIT_TIMEOUT"},
        {0x887A0028, U"DXGI_ERROR_SESSION_DISCONNECTED"},
        {0x887A0029, U"DXGI_ERROR_RESTRICT_TO_OUTPUT_STALE"},
        {0x887A002A, U"DXGI_ERROR_CANNOT_PROTECT_CONTENT"},
        {0x887A002B, U"DXGI_ERROR_ACCESS_DENIED"},
        {0x887A002C, U"DXGI_ERROR_NAME_ALREADY_EXISTS"},
        {0x887A002D, U"DXGI_ERROR_SDK_COMPONENT_MISSING"},
        {0x887A002E, U"DXGI_ERROR_NOT_CURRENT"},
        {0x887A0030, U"DXGI_ERROR_HW_PROTECTION_OUTOFMEMORY"},
        {0x887A0031, U"DXGI_ERROR_DYNAMIC_CODE_POLICY_VIOLATION"},
        {0x887A0032, U"DXGI_ERROR_NON_COMPOSITED_UI"},
    };
    if (!IsHealthy)
        return;
    const auto* known =
        std::ranges::find(names, result, [](const auto& row) { return row.result; });
    ErrorName = known != std::end(names)
                    ? known->name
                    : String::Formatter(U"{0}").AddPrintfArgument("0x%X", result).ToString();
    Log::Write(Log::error, U"Core::Windows::Direct3D11::Adapter::HandleError",
               String::FormatWithString(U"Error {0} caught.", ErrorName).ToString());
    IsHealthy = false;
}

uint32_t Adapter::GetResultCode(Platform::Graphics::Error error) {
    using Platform::Graphics::Error;
    switch (error) {
        case Error::None:
            return 0;
        case Error::OutOfMemory:
            return 0x8007000E;
        case Error::InvalidCall:
            return 0x887A0001;
        case Error::DeviceLost:
            return 0x887A0007;
    }
    return 0x887A0001;
}

}  // namespace Core::Windows::Direct3D11
