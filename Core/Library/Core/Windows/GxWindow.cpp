#include "Core/Windows/GxWindow.h"

#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Windows {

using Types::String;

namespace {

// As the log has always named them: 8 bits for blue, green, red and alpha, gamma-encoded
constexpr const char* format = "0x0000005B";

String::Formatter FormatWithAddress(const String& text, const void* address) {
    String::Formatter formatter(text);
    formatter.AddPrintfArgument("0x%016llX", static_cast<unsigned long long>(uintptr_t(address)));
    return formatter;
}

}  // namespace

GxWindow::GxWindow(Direct3D11::Adapter& adapter, bool withDepthBuffer)
    : Adapter(adapter), withDepthBuffer(withDepthBuffer) {}

bool GxWindow::OnCreate(Message&) {
    return CreateD3D11SwapChain() && InitializeGx();
}

bool GxWindow::CreateD3D11SwapChain() {
    SwapChain = Adapter.Device->CreateSwapChain(Native::GetNativeSurface(Handle));
    if (SwapChain)
        Log::Write(
            Log::information, U"Core::Windows::GxWindow::CreateD3D11SwapChain",
            FormatWithAddress(U"Created swap chain {0} for format {1} with swap effect {2}, {3}",
                              SwapChain.get())
                .AddAsciiArgument(format)
                .AddAsciiArgument("0x00")
                .AddAsciiArgument("not using HDR")
                .ToString());
    else
        Log::Write(Log::information, U"Core::Windows::GxWindow::CreateD3D11SwapChain",
                   String::Formatter(
                       U"Failed to created swap chain for format {0} with swap effect {1}, {2}")
                       .AddAsciiArgument(format)
                       .AddAsciiArgument("0x00")
                       .AddAsciiArgument("not using HDR")
                       .ToString());
    return SwapChain != nullptr;
}

void GxWindow::OnSize(Message& message, uint16_t width, uint16_t height) {
    const Concurrency::CriticalSectionLock guard(lock);
    Width = width;
    Height = height;
    if (SwapChain)
        SwapChain->ReleaseBuffers();  // made by the next frame, as sizes often come in a row
    message.Handled = false;
}

void GxWindow::ResizeD3D11Buffers() {
    if (!Adapter.IsHealthy || SwapChain->Resize(Width, Height, withDepthBuffer))
        return;
    const Platform::Graphics::Error error = Adapter.Device->TakeError();
    auto message = SwapChain->GetBackBuffer()
                       ? FormatWithAddress(
                             U"Failed to resize swap chain {0} depth stencil buffers (window "
                             U"size is {1} x {2})",
                             SwapChain.get())
                       : FormatWithAddress(
                             U"Failed to resize swap chain {0} buffers for format {1} and "
                             U"flags {2} (window size is {3} x {4})",
                             SwapChain.get());
    if (!SwapChain->GetBackBuffer())
        message.AddAsciiArgument(format).AddAsciiArgument("0x00000002");
    Log::Write(Log::information, U"Core::Windows::GxWindow::ResizeD3D11Buffers",
               message.AppendInt(Width).AppendInt(Height).ToString());
    SwapChain->ReleaseBuffers();
    Adapter.HandleError(Direct3D11::Adapter::GetResultCode(
        error == Platform::Graphics::Error::None ? Platform::Graphics::Error::InvalidCall : error));
}

// Something lay over the window, or it was moved: the screen has forgotten the picture.
void GxWindow::OnPaint(Message&, DrawingContext&) {
    if (SwapChain)
        SwapChain->Present();
}

void GxWindow::WindowDestroy(Message& message) {
    if (SwapChain)
        Log::Write(Log::information, U"Core::Windows::GxWindow::WindowDestroy",
                   FormatWithAddress(U"Releasing swap chain {0}", SwapChain.get()).ToString());
    SwapChain.reset();
    Window::WindowDestroy(message);
}

void GxWindow::RenderFrame(bool flag) {
    if (!SwapChain || !Width || !Height)
        return;
    const Concurrency::CriticalSectionLock guard(lock);
    if (!SwapChain->GetBackBuffer())
        ResizeD3D11Buffers();
    if (SwapChain->GetBackBuffer())
        Render(flag);
}

}  // namespace Core::Windows
