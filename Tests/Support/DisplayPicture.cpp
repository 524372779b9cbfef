/*
 * Copies the whole root window into rows of 0xRRGGBB values. The connection is closed before the
 * constructor returns, so GetPixel needs no display.
 */
#include "Support/DisplayPicture.h"

#include <X11/Xlib.h>
#include <X11/Xutil.h>

#include <cstdlib>

DisplayPicture::DisplayPicture() {
    Display* display = XOpenDisplay(nullptr);
    Window root = DefaultRootWindow(display);
    XWindowAttributes area{};
    XGetWindowAttributes(display, root, &area);
    width = area.width;
    XImage* image = XGetImage(display, root, 0, 0, area.width, area.height, AllPlanes, ZPixmap);
    for (int y = 0; y < area.height; ++y) {
        for (int x = 0; x < area.width; ++x)
            pixels.push_back(XGetPixel(image, x, y) & 0xFFFFFF);
    }
    XDestroyImage(image);
    XCloseDisplay(display);
}

// Compares channel by channel: 0x000100 and 0x0000FF differ by 1 as numbers, but by 255 in blue.
bool DisplayPicture::AreNear(uint32_t a, uint32_t b, int tolerance) {
    for (int shift : {0, 8, 16}) {
        if (std::abs(int(a >> shift & 0xFF) - int(b >> shift & 0xFF)) > tolerance)
            return false;
    }
    return true;
}
