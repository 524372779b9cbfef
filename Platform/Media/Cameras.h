#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "Platform/Media/VideoSource.h"

namespace Platform::Media {

// Cameras and video input cards, as they come and go.
class Cameras {
public:
    // Null when the system cannot tell of them.
    static std::unique_ptr<Cameras> Watch();

    virtual ~Cameras() = default;

    // By the name that a device keeps whenever and wherever it is plugged in, as in /dev/v4l/by-id;
    // cards without one go by their slot, as in /dev/v4l/by-path. Null when there is none of that
    // name or it is in use. May take a second.
    virtual std::unique_ptr<VideoSource> Open(std::u32string_view name) = 0;

    // Returns when a device has come or gone, and after Wake.
    virtual void Wait() = 0;
    virtual void Wake() = 0;  // from any thread
};

// By the path of its device node.
std::unique_ptr<VideoSource> OpenCamera(const std::string& node);

}  // namespace Platform::Media
