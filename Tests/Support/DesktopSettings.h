#pragma once

#include <memory>

// Tells programs settings as a desktop does, for as long as it lives. Programs that use it add
// DesktopSettings.cpp to their sources and link X11::X11.
class DesktopSettings {
public:
    DesktopSettings();
    ~DesktopSettings();

    void SetDpi(int dpi);

private:
    struct Manager;
    std::unique_ptr<Manager> manager;
};
