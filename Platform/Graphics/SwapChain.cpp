/*
 * Shows pictures drawn off screen in an X11 window, by way of EGL and OpenGL. The device wraps a
 * window surface in a swap chain, Resize gives it the textures to draw into, and Present copies
 * the colour texture to the window and swaps. Present borrows the device's first blit framebuffer
 * and changes its scissor, sRGB and framebuffer state, all of which it puts back before the swap.
 */
#include "Platform/Graphics/SwapChain.h"

#include <X11/Xlib.h>
#undef None

#include <poll.h>

#include <vector>

#include "Platform/Graphics/NativeContext.h"

namespace Platform::Graphics {
namespace {

// Asks without waiting. Unread replies do not count, since only the closing of the other end is
// requested; poll reports errors and hang-ups unasked.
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
    // The first call only counts, so that the second can fill a list of the right length. Without
    // a match the list is empty and the result null.
    eglChooseConfig(context->display, wanted, nullptr, 0, &count);
    std::vector<EGLConfig> configurations(count);
    eglChooseConfig(context->display, wanted, configurations.data(), count, &count);
    const auto visual = EGLint(XVisualIDFromVisual(attributes.visual));
    for (const EGLConfig configuration : configurations) {
        EGLint itsVisual = 0, samples = 0;
        eglGetConfigAttrib(context->display, configuration, EGL_NATIVE_VISUAL_ID, &itsVisual);
        eglGetConfigAttrib(context->display, configuration, EGL_SAMPLES, &samples);
        // EGL refuses a window surface whose configuration has another visual than the window.
        if (itsVisual != visual || samples > 1)
            continue;
        if (const EGLSurface surface =
                eglCreateWindowSurface(context->display, configuration, window, nullptr))
            return std::unique_ptr<SwapChain>(new SwapChain(*this, surface));
    }
    return nullptr;
}

SwapChain::~SwapChain() {
    eglDestroySurface(device.context->display, surface);
}

bool SwapChain::Resize(uint32_t width, uint32_t height, bool withDepthBuffer) {
    // The old textures go first, so that they take no memory beside the new ones and a failure
    // leaves null, not a texture of the old size.
    ReleaseBuffers();
    backBuffer =
        device.CreateTexture({.format = Format::Bgra8Srgb, .width = width, .height = height});
    if (backBuffer && withDepthBuffer)
        depthBuffer =
            device.CreateTexture({.format = Format::Depth32, .width = width, .height = height});
    return backBuffer && (depthBuffer || !withDepthBuffer);
}

void SwapChain::ReleaseBuffers() {
    backBuffer.reset();
    depthBuffer.reset();
}

Error SwapChain::Present() {
    if (!backBuffer)
        return Error::None;
    Device::Context& context = *device.context;
    if (!context.MakeCurrent(surface))
        return eglGetError() == EGL_CONTEXT_LOST ? Error::DeviceLost : Error::InvalidCall;
    // This applies to the surface that is current, hence after MakeCurrent.
    eglSwapInterval(context.display, 0);
    EGLint windowHeight = 0;
    eglQuerySurface(context.display, surface, EGL_HEIGHT, &windowHeight);
    const auto width = GLint(backBuffer->GetDescription().width);
    const auto height = GLint(backBuffer->GetDescription().height);

    // A context that began without a window draws into none until it is told to. Mesa hears that
    // only of the framebuffer that is bound.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glDrawBuffer(GL_BACK);

    // The window counts rows from the bottom, and takes the texture's bytes as they are.
    glDisable(GL_FRAMEBUFFER_SRGB);
    // A blit obeys the scissor test, which could cut the picture.
    if (device.raster.scissorEnabled)
        glDisable(GL_SCISSOR_TEST);
    device.Attach(device.blitFramebuffers[0], GL_COLOR_ATTACHMENT0, {backBuffer.get()});
    // Top and bottom of the target are exchanged, which turns the picture over and keeps it
    // unscaled at the window's top left. With a window 600 high and a buffer 480 high the target
    // runs from 600 down to 120: row 0 lands at the top, and the lowest 120 rows are not written.
    glBlitNamedFramebuffer(device.blitFramebuffers[0], 0, 0, 0, width, height, 0, windowHeight,
                           width, windowHeight - height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    device.Attach(device.blitFramebuffers[0], GL_COLOR_ATTACHMENT0, {});
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, device.framebuffer);
    if (device.raster.scissorEnabled)
        glEnable(GL_SCISSOR_TEST);
    glEnable(GL_FRAMEBUFFER_SRGB);

    // Mesa's software renderer offers its picture for half a minute to a server that has gone. It
    // would wait for the picture in any case.
    if (device.DrawsOnProcessor()) {
        glFinish();
        if (HasHungUp(static_cast<Display*>(context.xDisplay)))
            return Error::DeviceLost;
    }
    const bool isShown = eglSwapBuffers(context.display, surface);
    // Read at once, as a later EGL call replaces the error.
    const EGLint error = isShown ? EGL_SUCCESS : eglGetError();
    context.MakeCurrent();
    if (error == EGL_CONTEXT_LOST || glGetGraphicsResetStatus() != GL_NO_ERROR)
        return Error::DeviceLost;
    return isShown ? Error::None : Error::InvalidCall;
}

}  // namespace Platform::Graphics
