#include "Platform/Graphics/SwapChain.h"

#include <X11/Xlib.h>
#undef None

#include <poll.h>

#include <vector>

#include "Platform/Graphics/NativeContext.h"

namespace Platform::Graphics {
namespace {

bool HasHungUp(Display* display) {
    pollfd connection{ConnectionNumber(display), POLLRDHUP, 0};
    return poll(&connection, 1, 0) > 0;
}

}  // namespace

std::unique_ptr<SwapChain> Device::CreateSwapChain(uint64_t window) {
    auto* x = static_cast<Display*>(context->xDisplay);
    XWindowAttributes attributes;
    if (!x || !XGetWindowAttributes(x, window, &attributes))
        return nullptr;
    const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_WINDOW_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT,
                             EGL_NONE};
    EGLint count = 0;
    eglChooseConfig(context->display, wanted, nullptr, 0, &count);
    std::vector<EGLConfig> configurations(count);
    eglChooseConfig(context->display, wanted, configurations.data(), count, &count);
    const auto visual = EGLint(XVisualIDFromVisual(attributes.visual));
    for (const EGLConfig configuration : configurations) {
        EGLint itsVisual = 0, samples = 0;
        eglGetConfigAttrib(context->display, configuration, EGL_NATIVE_VISUAL_ID, &itsVisual);
        eglGetConfigAttrib(context->display, configuration, EGL_SAMPLES, &samples);
        if (itsVisual != visual || samples > 1)
            continue;
        if (const EGLSurface surface =
                eglCreateWindowSurface(context->display, configuration, window, nullptr))
            return std::unique_ptr<SwapChain>(new SwapChain(*this, surface));
    }
    return nullptr;
}

SwapChain::~SwapChain() {
    ReleaseBuffers();
    eglDestroySurface(device.context->display, surface);
}

bool SwapChain::Resize(uint32_t width, uint32_t height, bool withDepthBuffer) {
    ReleaseBuffers();
    backBuffer =
        device.CreateTexture({.format = Format::Bgra8Srgb, .width = width, .height = height});
    if (backBuffer && withDepthBuffer)
        depthBuffer =
            device.CreateTexture({.format = Format::Depth32, .width = width, .height = height});
    if (backBuffer) {
        glGenTextures(1, &bytes);
        glTextureView(bytes, GL_TEXTURE_2D, backBuffer->name, GL_RGBA8, 0, 1, 0, 1);
    }
    return backBuffer && (depthBuffer || !withDepthBuffer);
}

void SwapChain::ReleaseBuffers() {
    glDeleteTextures(1, &bytes);
    bytes = 0;
    backBuffer.reset();
    depthBuffer.reset();
}

Error SwapChain::Present() {
    if (!backBuffer)
        return Error::None;
    Device::Context& context = *device.context;
    if (!context.MakeCurrent(surface))
        return eglGetError() == EGL_CONTEXT_LOST ? Error::DeviceLost : Error::InvalidCall;
    eglSwapInterval(context.display, 0);
    EGLint windowHeight = 0;
    eglQuerySurface(context.display, surface, EGL_HEIGHT, &windowHeight);
    device.DrawToWindow(bytes, backBuffer->GetDescription(), windowHeight);

    // Mesa's software renderer offers its picture for half a minute to a server that has gone. It
    // would wait for the picture in any case.
    if (device.DrawsOnProcessor()) {
        glFinish();
        if (HasHungUp(static_cast<Display*>(context.xDisplay)))
            return Error::DeviceLost;
    }
    const bool isShown = eglSwapBuffers(context.display, surface);
    const EGLint error = isShown ? EGL_SUCCESS : eglGetError();
    context.MakeCurrent();
    if (error == EGL_CONTEXT_LOST || glGetGraphicsResetStatus() != GL_NO_ERROR)
        return Error::DeviceLost;
    return isShown ? Error::None : Error::InvalidCall;
}

}  // namespace Platform::Graphics
