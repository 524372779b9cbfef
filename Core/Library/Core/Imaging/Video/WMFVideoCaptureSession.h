#pragma once

#include <memory>

#include "Core/Destructable.h"
#include "Core/Imaging/Image.h"
#include "Core/Imaging/Video/WMFSourceReader.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Platform/Media/Cameras.h"

namespace Core::Imaging::Video {

// The pictures of one camera or video input card. The device may come and go: the video framework
// opens it whenever it is there.
class WMFVideoCaptureSession : public Destructable {
public:
    // The link is what the system calls the device: its name in /dev/v4l/by-id or, for cards
    // without one, in /dev/v4l/by-path.
    WMFVideoCaptureSession(Types::String symbolicLink, Types::Ref<Image> target);
    ~WMFVideoCaptureSession() override;
    WMFVideoCaptureSession(const WMFVideoCaptureSession&) = delete;
    WMFVideoCaptureSession& operator=(const WMFVideoCaptureSession&) = delete;

    void GetFrame();  // as that of WMFSourceReader

    // Opens the devices that sessions wait for, where they are there. On one thread at a time.
    static void OpenDevices(Platform::Media::Cameras& cameras);

private:
    const Types::String symbolicLink;
    const Types::Ref<Image> target;
    std::shared_ptr<WMFSourceReader> reader;  // null while there is no device
};

}  // namespace Core::Imaging::Video
