/*
 * Reads one pixel of the X11 root window through a display connection opened on the first call and
 * kept.
 */
#include "Screen.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>

uint32_t GetScreenColor(int x, int y) {
    static Display* const display = XOpenDisplay(nullptr);
    XImage* image = XGetImage(display, DefaultRootWindow(display), x, y, 1, 1, AllPlanes, ZPixmap);
    const auto color = uint32_t(XGetPixel(image, 0, 0) & 0xFFFFFF);
    XDestroyImage(image);
    return color;
}
