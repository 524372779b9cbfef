/*
 * Runs capture sessions against a fake camera whose state lives in one Socket. The test plugs it
 * in and out and sets the number in front of it, while it may be opened, read and released on
 * other threads, so the lock guards that state. A number travels from the socket through Read and
 * GetPicture to the image, where Shows waits for it.
 */
#include "Core/Imaging/Video/WMFVideoCaptureSession.h"

#include <gtest/gtest.h>

#include <condition_variable>
#include <mutex>

#include "Core/Imaging/Video/WMFVideoFramework.h"
#include "Player.h"

using namespace Core::Imaging;
using namespace Core::Imaging::Video;

namespace {

// One camera that can be plugged in, pulled out and opened by one user at a time.
struct Socket {
    std::mutex lock;
    std::condition_variable changed;
    bool plugged = false;
    // True while there is no news. As a flag it keeps a change that comes before anyone waits.
    bool noticed = true;  // by the system
    bool used = false;
    uint32_t shown = 0;
    std::atomic<int> reads = 0;

    void Plug(bool in) {
        const std::lock_guard hold(lock);
        plugged = in;
        noticed = false;
        changed.notify_all();
    }
    bool IsUsed() {
        const std::lock_guard hold(lock);
        return used;
    }
};

class FakeCamera : public FakeSource {
public:
    explicit FakeCamera(Socket& socket) : socket(socket) {}
    ~FakeCamera() override {
        const std::lock_guard hold(socket.lock);
        socket.used = false;
    }
    Result Read(bool) override {
        // Sleeps before taking the lock, so that Plug, Open and IsUsed are not held up.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        const std::lock_guard hold(socket.lock);
        number = socket.shown;
        ++socket.reads;
        return socket.plugged && !cancelled ? Result::Picture : Result::Failed;
    }

private:
    Socket& socket;
};

class FakeCameras : public Platform::Media::Cameras {
public:
    explicit FakeCameras(Socket& socket) : socket(socket) {}
    std::unique_ptr<Platform::Media::VideoSource> Open(std::u32string_view name) override {
        const std::lock_guard hold(socket.lock);
        // A camera in use cannot be opened again until the destructor of FakeCamera frees it.
        if (name != U"camera" || !socket.plugged || socket.used)
            return nullptr;
        socket.used = true;
        return std::make_unique<FakeCamera>(socket);
    }
    void Wait() override {
        std::unique_lock hold(socket.lock);
        socket.changed.wait(hold, [&] { return !socket.noticed; });
        // Taking the news here makes one change end one wait; otherwise each later Wait would
        // return at once.
        socket.noticed = true;
    }
    void Wake() override {
        const std::lock_guard hold(socket.lock);
        socket.noticed = false;
        socket.changed.notify_all();
    }

private:
    Socket& socket;
};

class Cameras : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(WMFVideoFramework::Start(std::make_unique<FakeCameras>(socket)));
    }
    // Must stop before the fixture's members go, since the cameras handed to Start refer to the
    // socket.
    void TearDown() override { WMFVideoFramework::Stop(); }

    // What is in front of the camera reaches the image.
    bool Shows(WMFVideoCaptureSession& session, uint32_t number) {
        {
            const std::lock_guard hold(socket.lock);
            socket.shown = number;
        }
        return PlayUntil([&] { session.GetFrame(); },
                         [&] { return *image->GetBgraPixels() == (0xFF000000 | number); });
    }

    Socket socket;
    const Core::Types::Ref<Image> image = Image::Create({}, 1, 1);
};

}  // namespace

TEST_F(Cameras, MayComeAndGo) {
    WMFVideoCaptureSession other(U"another", image);
    WMFVideoCaptureSession session(U"camera", image);
    session.GetFrame();
    for (const uint32_t number : {1, 2, 3}) {
        socket.Plug(true);
        EXPECT_TRUE(Shows(session, number));
        socket.Plug(false);
        if (number == 2)
            continue;  // back before the session has noticed
        EXPECT_TRUE(PlayUntil([&] { session.GetFrame(); }, [&] { return !socket.IsUsed(); }));
    }
}

TEST_F(Cameras, PassToTheNextSession) {
    socket.Plug(true);
    auto first = std::make_unique<WMFVideoCaptureSession>(U"camera", image);
    EXPECT_TRUE(Shows(*first, 1));
    WMFVideoCaptureSession second(U"camera", image);
    second.GetFrame();
    // No Plug announces that the camera is free again, so the second session has to get it without
    // one. The new number tells its picture from what the first one left in the shared image.
    first.reset();
    EXPECT_TRUE(Shows(second, 2));
}

// Otherwise the driver would keep the pictures of that time, and show them later.
TEST(WMFSourceReader, EmptiesTheQueueOfAPausedCamera) {
    Socket socket{.plugged = true, .used = true};
    WMFSourceReader reader(std::make_unique<FakeCamera>(socket), WMFSourceReader::Kind::Device);
    reader.Start();
    reader.Pause();
    const int before = socket.reads;
    // More than five, so that reads still under way at the pause do not suffice.
    EXPECT_TRUE(PlayUntil([&] { reader.GetFrame(); }, [&] { return socket.reads > before + 5; }));
}
