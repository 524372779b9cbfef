/*
 * Runs one thread that opens the devices sessions wait for, then sleeps until the cameras report
 * something or it is woken. The thread lives in a global pointer under a lock, so LookForDevices
 * does nothing before Start or after Stop.
 */
#include "Core/Imaging/Video/WMFVideoFramework.h"

#include <atomic>
#include <mutex>
#include <utility>

#include "Core/Imaging/Video/WMFVideoCaptureSession.h"
#include "Core/Thread.h"

namespace Core::Imaging::Video {

namespace {

class DeviceThread : public Thread {
public:
    explicit DeviceThread(std::unique_ptr<Platform::Media::Cameras> cameras)
        : Thread(U"Video Devices"), cameras(std::move(cameras)) {}

    void Wake() { cameras->Wake(); }
    void Stop() {
        // Set before waking, or the thread could find it false and wait again.
        stopping = true;
        Wake();
        Join();
    }

private:
    void Run() override {
        while (!stopping) {
            WMFVideoCaptureSession::OpenDevices(*cameras);
            cameras->Wait();
        }
    }

    const std::unique_ptr<Platform::Media::Cameras> cameras;
    std::atomic<bool> stopping = false;
};

std::mutex threadLock;
std::unique_ptr<DeviceThread> deviceThread;

}  // namespace

bool WMFVideoFramework::Start(std::unique_ptr<Platform::Media::Cameras> cameras) {
    if (!cameras)
        return false;
    auto thread = std::make_unique<DeviceThread>(std::move(cameras));
    if (!thread->Start())
        return false;
    // Only a thread that has started is published.
    const std::lock_guard hold(threadLock);
    deviceThread = std::move(thread);
    return true;
}

void WMFVideoFramework::Stop() {
    std::unique_ptr<DeviceThread> thread;
    {
        const std::lock_guard hold(threadLock);
        // Taken out under the lock but joined without it, so that LookForDevices never waits for a
        // device being opened.
        thread = std::move(deviceThread);
    }
    if (thread)
        thread->Stop();
}

void WMFVideoFramework::LookForDevices() {
    const std::lock_guard hold(threadLock);
    if (deviceThread)
        deviceThread->Wake();
}

}  // namespace Core::Imaging::Video
