#pragma once

#include <memory>

#include "Platform/Media/Cameras.h"

namespace Core::Imaging::Video {

// Follows cameras and video input cards as they come and go, on a thread of its own.
class WMFVideoFramework {
public:
    // False when the system cannot tell of them.
    static bool Start(
        std::unique_ptr<Platform::Media::Cameras> cameras = Platform::Media::Cameras::Watch());
    static void Stop();

    // Has the devices opened that sessions wait for. Does not wait for it; from any thread.
    static void LookForDevices();
};

}  // namespace Core::Imaging::Video
