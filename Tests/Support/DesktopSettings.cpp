/*
 * Acts as the XSETTINGS manager of screen 0 on a display connection of its own. The constructor
 * takes the selection and announces its window, and SetDpi then replaces the settings stored on
 * that window. Each ends with XSync, so the server has handled the requests before the test goes
 * on.
 */
#include "Support/DesktopSettings.h"

#include <X11/Xatom.h>
#include <X11/Xlib.h>

#include <cstdint>
#include <cstring>

struct DesktopSettings::Manager {
    Display* display = XOpenDisplay(nullptr);
    Window window = XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, 1, 1, 0, 0, 0);
    uint32_t serial = 0;
};

DesktopSettings::DesktopSettings() : manager(std::make_unique<Manager>()) {
    Display* display = manager->display;
    Atom selection = XInternAtom(display, "_XSETTINGS_S0", False);
    XSetSelectionOwner(display, selection, manager->window, CurrentTime);
    // Programs that already run learn of the new owner from this message to the root window.
    XEvent news{};
    news.xclient.type = ClientMessage;
    news.xclient.window = DefaultRootWindow(display);
    news.xclient.message_type = XInternAtom(display, "MANAGER", False);
    news.xclient.format = 32;
    news.xclient.data.l[1] = long(selection);
    news.xclient.data.l[2] = long(manager->window);
    XSendEvent(display, DefaultRootWindow(display), False, StructureNotifyMask, &news);
    XSync(display, False);
}

DesktopSettings::~DesktopSettings() {
    // Closing the connection also destroys the window and gives up the selection.
    XCloseDisplay(manager->display);
}

void DesktopSettings::SetDpi(int dpi) {
    // One whole number, in the byte order of this machine.
    struct {
        uint8_t byteOrder = 0;
        uint8_t unused[3] = {};
        uint32_t serial;
        uint32_t count = 1;
        uint8_t type = 0;
        uint8_t padding = 0;
        uint16_t nameLength = 7;
        // Seven letters, and a zero that pads the name to a multiple of four.
        char name[8] = "Xft/DPI";
        uint32_t changed;
        int32_t value;
    } settings;
    settings.serial = settings.changed = ++manager->serial;
    // The setting counts in 1024ths, so 96 is stored as 98304.
    settings.value = dpi * 1024;
    Atom property = XInternAtom(manager->display, "_XSETTINGS_SETTINGS", False);
    XChangeProperty(manager->display, manager->window, property, property, 8, PropModeReplace,
                    reinterpret_cast<unsigned char*>(&settings), sizeof(settings));
    XSync(manager->display, False);
}
