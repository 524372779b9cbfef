#pragma once

#include <cstdint>
#include <memory>

#include "Core/Concurrency/CriticalSection.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "Core/Windows/Window.h"
#include "Platform/Graphics/SwapChain.h"

namespace Core::Windows {

// A window whose client area is drawn by the graphics device. Its buffers follow its size; while it
// has none, nothing is drawn. To be destroyed before the adapter.
class GxWindow : public Window {
public:
    GxWindow(Direct3D11::Adapter& adapter, bool withDepthBuffer);

    // Draws the next frame, unless the window has no size. For every pass of the main loop in which
    // the window is visible. The flag is for Render.
    void RenderFrame(bool flag);

    bool OnCreate(Message& message) override;
    void OnSize(Message& message, uint16_t width, uint16_t height) override;
    void OnPaint(Message& message, DrawingContext& context) override;
    void WindowDestroy(Message& message) override;

    uint16_t Width = 0;  // of the client area
    uint16_t Height = 0;
    std::unique_ptr<Platform::Graphics::SwapChain> SwapChain;  // from OnCreate to WindowDestroy

protected:
    virtual bool InitializeGx() { return true; }  // once there is a swap chain
    virtual void Render(bool flag) = 0;           // draws one frame and presents it

    Direct3D11::Adapter& Adapter;

private:
    bool CreateD3D11SwapChain();
    void ResizeD3D11Buffers();

    const bool withDepthBuffer;
    Concurrency::CriticalSection lock;  // resizing and rendering keep out of each other's way
};

}  // namespace Core::Windows
