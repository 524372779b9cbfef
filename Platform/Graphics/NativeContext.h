#pragma once

#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include "Platform/Graphics/Device.h"

// Only for this folder's own sources: OpenGL's names must not reach others.

namespace Platform::Graphics {

struct Device::Context {
    void* xDisplay = nullptr;  // a connection of our own; null without an X server
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLContext context = EGL_NO_CONTEXT;

    bool Open();
    bool MakeCurrent(EGLSurface surface = EGL_NO_SURFACE) {
        return eglMakeCurrent(display, surface, surface, context);
    }
    ~Context();
};

struct FormatInformation {
    GLenum internalFormat;
    GLenum format;
    GLenum type;
};
const FormatInformation& GetInformation(Format format);

}  // namespace Platform::Graphics
