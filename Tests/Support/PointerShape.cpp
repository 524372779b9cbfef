/*
 * Returns the pixels of the current pointer image, read through XFixes over a short-lived
 * connection.
 */
#include "Support/PointerShape.h"

#include <X11/Xlib.h>
#include <X11/extensions/Xfixes.h>

std::vector<unsigned long> GetPointerShape() {
    Display* display = XOpenDisplay(nullptr);
    int firstEvent, firstError;
    XFixesQueryExtension(display, &firstEvent, &firstError);
    XFixesCursorImage* image = XFixesGetCursorImage(display);
    // Copied, because the pixels go with the image in XFree.
    std::vector<unsigned long> pixels(image->pixels, image->pixels + image->width * image->height);
    XFree(image);
    XCloseDisplay(display);
    return pixels;
}
