#include "Core/Imaging/Video/WMFVideoCaptureSession.h"

#include <algorithm>
#include <mutex>
#include <utility>
#include <vector>

#include "Core/Imaging/Video/WMFVideoFramework.h"

namespace Core::Imaging::Video {

namespace {

// For the list and the readers in it. Devices are opened and closed without it: both take long.
std::mutex sessionsLock;
std::vector<WMFVideoCaptureSession*> sessions;

}  // namespace

WMFVideoCaptureSession::WMFVideoCaptureSession(Types::String symbolicLink, Types::Ref<Image> target)
    : symbolicLink(std::move(symbolicLink)), target(std::move(target)) {
    {
        const std::lock_guard hold(sessionsLock);
        sessions.push_back(this);
    }
    WMFVideoFramework::LookForDevices();
}

WMFVideoCaptureSession::~WMFVideoCaptureSession() {
    {
        const std::lock_guard hold(sessionsLock);
        std::erase(sessions, this);
    }
    reader.reset();
    WMFVideoFramework::LookForDevices();  // another session may wait for the same one
}

void WMFVideoCaptureSession::GetFrame() {
    std::shared_ptr<WMFSourceReader> current;
    {
        const std::lock_guard hold(sessionsLock);
        current = reader;
    }
    if (!current)
        return;
    current->GetFrame();
    if (current->HasFailed()) {
        const std::lock_guard hold(sessionsLock);
        if (reader == current)
            reader = nullptr;
    }
}

void WMFVideoCaptureSession::OpenDevices(Platform::Media::Cameras& cameras) {
    std::vector<Types::String> missing;
    {
        // A device may be back before its session has noticed that it was gone. Its old reader lets
        // go of it here.
        std::vector<std::shared_ptr<WMFSourceReader>> failed;
        const std::lock_guard hold(sessionsLock);
        for (WMFVideoCaptureSession* session : sessions) {
            if (session->reader && session->reader->HasFailed())
                failed.push_back(std::move(session->reader));
            if (!session->reader)
                missing.push_back(session->symbolicLink);
        }
    }
    for (const Types::String& link : missing) {
        auto source = cameras.Open(link.View());
        if (!source)
            continue;
        auto reader =
            std::make_shared<WMFSourceReader>(std::move(source), WMFSourceReader::Kind::Device);
        const std::lock_guard hold(sessionsLock);
        const auto session = std::ranges::find_if(sessions, [&](WMFVideoCaptureSession* candidate) {
            return !candidate->reader && candidate->symbolicLink == link;
        });
        if (session != sessions.end()) {
            reader->SetTarget((*session)->target);
            reader->Start();
            (*session)->reader = std::move(reader);
        }
    }
}

}  // namespace Core::Imaging::Video
