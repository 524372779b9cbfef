#pragma once

#include <cstdint>
#include <memory>

#include "Platform/Graphics/Device.h"

namespace Platform::Graphics {

// What a window shows: a texture to draw into and the way to the screen.
class SwapChain {
public:
    ~SwapChain();

    // Also after a failure there is no back buffer until the next success.
    bool Resize(uint32_t width, uint32_t height);
    Texture* GetBackBuffer() const { return backBuffer.get(); }
    // Shows the back buffer, which keeps its contents. Waits for no screen refresh.
    Error Present();

private:
    friend Device;
    SwapChain(Device& device, void* surface) : device(device), surface(surface) {}

    Device& device;
    void* surface;
    std::unique_ptr<Texture> backBuffer;
};

}  // namespace Platform::Graphics
