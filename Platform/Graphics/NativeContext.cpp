#include "Platform/Graphics/NativeContext.h"

#include <X11/Xlib.h>

#include <iterator>

namespace Platform::Graphics {

namespace {

// A window may vanish while its last picture is on the way. That is no reason to end the program,
// which is what Xlib does by default.
Display* ownDisplay = nullptr;
XErrorHandler otherHandler = nullptr;

int HandleXError(Display* display, XErrorEvent* event) {
    return display == ownDisplay || !otherHandler ? 0 : otherHandler(display, event);
}

}  // namespace

bool Device::Context::Open() {
    // Without any driver not even the next calls exist.
    if (!epoxy_has_egl_extension(EGL_NO_DISPLAY, "EGL_EXT_platform_base"))
        return false;
    if (Display* x = XOpenDisplay(nullptr)) {
        xDisplay = ownDisplay = x;
        XErrorHandler previous = XSetErrorHandler(HandleXError);
        if (previous != HandleXError)
            otherHandler = previous;
        display = eglGetPlatformDisplayEXT(EGL_PLATFORM_X11_KHR, x, nullptr);
    } else {
        display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
    }
    if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_API))
        return false;

    const auto create = [this](bool isRobust) {
        const EGLint attributes[] = {EGL_CONTEXT_MAJOR_VERSION,
                                     4,
                                     EGL_CONTEXT_MINOR_VERSION,
                                     5,
                                     EGL_CONTEXT_OPENGL_PROFILE_MASK,
                                     EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT,
                                     EGL_CONTEXT_OPENGL_DEBUG,
                                     debugMessage ? EGL_TRUE : EGL_FALSE,
                                     isRobust ? EGL_CONTEXT_OPENGL_ROBUST_ACCESS : EGL_NONE,
                                     EGL_TRUE,
                                     EGL_CONTEXT_OPENGL_RESET_NOTIFICATION_STRATEGY,
                                     EGL_LOSE_CONTEXT_ON_RESET,
                                     EGL_NONE};
        // Without a configuration: the windows that it will draw into may have different ones.
        return eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, attributes);
    };
    context = create(true);
    if (context == EGL_NO_CONTEXT)  // the driver of virtual machines cannot tell of resets
        context = create(false);
    return context != EGL_NO_CONTEXT;
}

Device::Context::~Context() {
    if (display != EGL_NO_DISPLAY) {
        eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
        if (context != EGL_NO_CONTEXT)
            eglDestroyContext(display, context);
    }
    if (xDisplay) {  // without, EGL has one display for the whole process, which stays open
        eglTerminate(display);
        XCloseDisplay(static_cast<Display*>(xDisplay));
        ownDisplay = nullptr;
    }
}

const FormatInformation& GetInformation(Format format) {
    static constexpr FormatInformation table[] = {
        {},
        {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT},
        {GL_DEPTH32F_STENCIL8, GL_DEPTH_STENCIL, GL_FLOAT_32_UNSIGNED_INT_24_8_REV},
        {GL_RGBA32F, GL_RGBA, GL_FLOAT},
        {GL_RG32F, GL_RG, GL_FLOAT},
        {GL_R32F, GL_RED, GL_FLOAT},
        {GL_R32UI, GL_RED_INTEGER, GL_UNSIGNED_INT},
        {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT},
        {GL_RG16F, GL_RG, GL_HALF_FLOAT},
        {GL_R16F, GL_RED, GL_HALF_FLOAT},
        {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
        {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE},
        {GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE},
        {GL_SRGB8_ALPHA8, GL_BGRA, GL_UNSIGNED_BYTE},
        {GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV},
        {GL_R8, GL_RED, GL_UNSIGNED_BYTE},
        {GL_R8UI, GL_RED_INTEGER, GL_UNSIGNED_BYTE},
    };
    return table[size_t(format) < std::size(table) ? size_t(format) : 0];
}

}  // namespace Platform::Graphics
