/*
 * Watches for video devices through udev and opens them by their lasting names. A waiting thread
 * sleeps on two descriptors, the udev monitor and an event counter that Wake raises, and clears
 * both before it returns.
 */
#include "Platform/Media/Cameras.h"

#include <libudev.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>

#include "Platform/System/Files.h"

namespace Platform::Media {

namespace {

template <auto release>
struct Unreference {
    template <typename T>
    void operator()(T* object) const {
        release(object);
    }
};

class SystemCameras : public Cameras {
public:
    ~SystemCameras() override { close(wake); }

    // The filter is added before receiving is enabled, so that it holds from the first event. Wait
    // relies on the monitor set up here, and Watch hands out no object for which this failed.
    bool Start() {
        // The kernel tells of devices before this user may open them, the device manager after.
        return wake != -1 && monitor &&
               udev_monitor_filter_add_match_subsystem_devtype(monitor.get(), "video4linux",
                                                               nullptr) >= 0 &&
               udev_monitor_enable_receiving(monitor.get()) >= 0;
    }

    std::unique_ptr<VideoSource> Open(std::u32string_view name) override {
        for (const std::u32string folder : {U"/dev/v4l/by-id", U"/dev/v4l/by-path"}) {
            const std::vector<std::u32string> names = System::ListFolder(folder);
            // The name must equal an entry of the folder before it becomes part of a path. The
            // first folder that has it decides: if that device fails to open, the other is not
            // tried.
            if (std::ranges::find(names, name) != names.end())
                return OpenCamera(System::EncodePath(folder + U'/' + std::u32string(name)));
        }
        return nullptr;
    }

    void Wait() override {
        pollfd events[] = {{.fd = udev_monitor_get_fd(monitor.get()), .events = POLLIN},
                           {.fd = wake, .events = POLLIN}};
        poll(events, std::size(events), -1);
        // Takes all pending events, or the next poll would return at once for old ones. A burst of
        // changes thus ends one Wait.
        while (udev_device* const device = udev_monitor_receive_device(monitor.get()))
            udev_device_unref(device);
        eventfd_t ignored;
        // Resets the counter, so three calls of Wake before this count as one. It does not block
        // when only a device woke us.
        eventfd_read(wake, &ignored);
    }

    void Wake() override { eventfd_write(wake, 1); }

private:
    const int wake = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    // Declared before the monitor, which is made from it and is released first.
    std::unique_ptr<udev, Unreference<udev_unref>> context{udev_new()};
    std::unique_ptr<udev_monitor, Unreference<udev_monitor_unref>> monitor{
        udev_monitor_new_from_netlink(context.get(), "udev")};
};

}  // namespace

std::unique_ptr<Cameras> Cameras::Watch() {
    auto cameras = std::make_unique<SystemCameras>();
    return cameras->Start() ? std::move(cameras) : nullptr;
}

}  // namespace Platform::Media
