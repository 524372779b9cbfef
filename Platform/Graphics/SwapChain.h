#pragma once

#include <cstdint>
#include <memory>

#include "Platform/Graphics/Device.h"

namespace Platform::Graphics {

// What a window shows: a back buffer to draw into, perhaps with a depth buffer, and the way to the
// screen.
class SwapChain {
public:
    ~SwapChain();

    // Makes both anew. After a failure those that are missing stay so until the next success.
    bool Resize(uint32_t width, uint32_t height, bool withDepthBuffer);
    void ReleaseBuffers();
    Texture* GetBackBuffer() const { return backBuffer.get(); }
    Texture* GetDepthBuffer() const { return depthBuffer.get(); }

    // Shows the back buffer, which keeps its contents. Waits for no screen refresh.
    Error Present();

private:
    friend Device;
    SwapChain(Device& device, void* surface) : device(device), surface(surface) {}

    Device& device;
    void* surface;
    std::unique_ptr<Texture> backBuffer;
    std::unique_ptr<Texture> depthBuffer;
};

}  // namespace Platform::Graphics
