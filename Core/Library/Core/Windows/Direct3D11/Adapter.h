#pragma once

#include <cstdint>
#include <memory>

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Platform/Graphics/Device.h"

namespace Core::Windows::Direct3D11 {

struct AdapterInformation {
    Types::String Description;
    Types::String DriverVersion;
};

// The program's one graphics device, what it can do, and whether it still works. Main thread only.
class Adapter : public Destructable {
public:
    // Null when the computer has no device that can draw for us.
    static std::unique_ptr<Adapter> Create(std::shared_ptr<Platform::Graphics::Device::Context>
                                               context = Platform::Graphics::Device::Connect());

    AdapterInformation GetDescription() const;

    // Reports the first failure of a run and marks the adapter as failed for the rest of it. The
    // views then stand still, and the main window tells the user.
    void HandleError(uint32_t result);
    static uint32_t GetResultCode(Platform::Graphics::Error error);

    bool IsHealthy = true;
    Types::String ErrorName;  // of the first failure
    uint32_t MaxTextureDimension = 0;
    bool LightSourceRendering = true;
    std::unique_ptr<Platform::Graphics::Device> Device;
};

}  // namespace Core::Windows::Direct3D11
