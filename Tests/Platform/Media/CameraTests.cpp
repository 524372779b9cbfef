/*
 * Tests the camera source against a simulated video driver. This program's own ioctl catches the
 * video requests and hands them to the Driver that the global pointer names, while opening and
 * mapping work on an ordinary file in a temporary folder. A test sets formats and size first, then
 * opens the camera, which queues its buffers, then calls Capture to fill one, and reads the
 * picture back through the camera. The lock guards the queues, the descriptor and the plugged
 * state.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/videodev2.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <cstring>
#include <deque>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "Platform/Media/Cameras.h"
#include "Support/Clip.h"
#include "Support/TemporaryFolder.h"

using namespace Platform::Media;
using Result = VideoSource::Result;

namespace {

// What a driver does, for an ordinary file in place of the device's node. The file's content is the
// memory of the buffers.
struct Driver {
    std::vector<uint32_t> formats;
    uint32_t width = 4, height = 2;
    uint32_t stride = 0;  // 0: the format has none
    uint32_t capabilities = V4L2_CAP_VIDEO_CAPTURE | V4L2_CAP_STREAMING;

    std::mutex lock;
    // Descriptor of the last request, through which Capture writes, so a camera must be open
    // before pictures can come.
    int device = -1;
    bool plugged = true;
    uint32_t chosen = 0;
    // Indexes of buffers go round: VIDIOC_QBUF puts them in empty, Capture moves them to full and
    // VIDIOC_DQBUF gives them back to the program.
    std::deque<uint32_t> empty;
    std::deque<v4l2_buffer> full;
    // Offsets for mmap must be multiples of the page size, commonly 4096; buffer 2 starts at 8192.
    static constexpr uint32_t bufferSize = 4096;

    void Reset() {
        const std::lock_guard hold(lock);
        empty.clear();
        full.clear();
    }
    void Unplug() {
        const std::lock_guard hold(lock);
        plugged = false;
    }
    // Fills the next buffer, if there is one.
    void Capture(const std::string& bytes, uint32_t flags = 0) {
        const std::lock_guard hold(lock);
        if (empty.empty())
            return;
        const uint32_t index = empty.front();
        empty.pop_front();
        EXPECT_EQ(pwrite(device, bytes.data(), bytes.size(), index * bufferSize),
                  ssize_t(bytes.size()));
        full.push_back({.index = index,
                        .type = V4L2_BUF_TYPE_VIDEO_CAPTURE,
                        .bytesused = uint32_t(bytes.size()),
                        .flags = flags,
                        .memory = V4L2_MEMORY_MMAP,
                        .length = bufferSize});
    }

    int Control(int descriptor, unsigned long request, void* argument) {
        const std::lock_guard hold(lock);
        device = descriptor;
        return plugged ? Answer(request, argument) : ENODEV;
    }
    int Answer(unsigned long request, void* argument) {
        // Right for the requests about buffers only; the others cast the argument for themselves.
        auto& buffer = *static_cast<v4l2_buffer*>(argument);
        switch (request) {
            case VIDIOC_QUERYCAP:
                static_cast<v4l2_capability*>(argument)->device_caps = capabilities;
                return 0;
            case VIDIOC_ENUM_FMT: {
                auto& description = *static_cast<v4l2_fmtdesc*>(argument);
                if (description.index >= formats.size())
                    return EINVAL;
                description.pixelformat = formats[description.index];
                return 0;
            }
            case VIDIOC_ENUM_FRAMESIZES: {
                auto& size = *static_cast<v4l2_frmsizeenum*>(argument);
                size.type = V4L2_FRMSIZE_TYPE_DISCRETE;
                size.discrete = {width, height};
                return 0;
            }
            case VIDIOC_G_FMT:
                return 0;
            case VIDIOC_S_FMT: {
                v4l2_pix_format& pixels = static_cast<v4l2_format*>(argument)->fmt.pix;
                EXPECT_EQ(pixels.width, width);
                pixels.bytesperline = stride;
                chosen = pixels.pixelformat;
                return 0;
            }
            case VIDIOC_REQBUFS: {
                auto& wanted = *static_cast<v4l2_requestbuffers*>(argument);
                wanted.count = std::min(wanted.count, 3u);  // who asks for none gets none
                // Makes the file as long as the buffers together, 3 * 4096 bytes at most, since
                // memory mapped beyond its end cannot be used. A count of 0 empties it.
                return ftruncate(device, wanted.count * bufferSize) == 0 ? 0 : errno;
            }
            case VIDIOC_QUERYBUF:
                buffer.length = bufferSize;
                buffer.m.offset = buffer.index * bufferSize;
                return 0;
            case VIDIOC_QBUF:
                empty.push_back(buffer.index);
                return 0;
            case VIDIOC_STREAMON:
                return 0;
            case VIDIOC_DQBUF:
                if (buffer.type != V4L2_BUF_TYPE_VIDEO_CAPTURE || buffer.memory != V4L2_MEMORY_MMAP)
                    return EINVAL;
                if (full.empty())
                    return EAGAIN;
                buffer = full.front();
                full.pop_front();
                return 0;
            default:
                return ENOTTY;
        }
    }
};

// The C function has no other way to the test's driver. While this is null, requests go to the
// system.
Driver* driver;

}  // namespace

// Takes the place of the system's function in this program.
extern "C" int ioctl(int descriptor, unsigned long request, ...) noexcept {
    va_list arguments;
    va_start(arguments, request);
    void* const argument = va_arg(arguments, void*);
    va_end(arguments);
    // 'V' is the type of video requests. Others go on by syscall, because calling ioctl would end
    // up here again.
    if (!driver || _IOC_TYPE(request) != 'V')
        return static_cast<int>(syscall(SYS_ioctl, descriptor, request, argument));
    errno = driver->Control(descriptor, request, argument);
    return errno ? -1 : 0;
}

namespace {

class Camera : public testing::Test {
protected:
    void SetUp() override {
        folder.Put("video0", "");
        driver = &device;
    }
    // The driver is a member of the fixture, so the pointer must not outlive it. Cameras are
    // locals of the tests and have closed by now.
    void TearDown() override { driver = nullptr; }
    std::unique_ptr<VideoSource> Open() { return OpenCamera(folder / "video0"); }

    const TemporaryFolder folder;
    Driver device;
};

}  // namespace

TEST_F(Camera, DeliversItsFirstFormatThatIsKnown) {
    const Clip jpeg(folder, "picture.jpg", "s=4x2:d=1", "-vf lutrgb=r=255:g=0:b=0 -frames:v 1");
    constexpr uint32_t unknown = V4L2_PIX_FMT_SBGGR8;
    const std::string red24 = {0, 0, -1}, red32 = {0, 0, -1, 0};
    // Red is Y 81, U 90 and V 240, which is -16 as a signed char. 'Q' is 81 too, for the NV12
    // case. At stride 10 a row has 4 * 2 = 8 bytes of pixels and two of padding.
    const std::string redYuv = {81, 90, 81, -16};
    const struct {
        std::vector<uint32_t> formats;
        uint32_t stride;
        std::string bytes;  // red everywhere
    } cases[] = {
        {{V4L2_PIX_FMT_XBGR32, V4L2_PIX_FMT_YUYV},
         16,
         red32 + red32 + red32 + red32 + red32 + red32 + red32 + red32},
        {{V4L2_PIX_FMT_BGR24}, 0, red24 + red24 + red24 + red24 + red24 + red24 + red24 + red24},
        {{unknown, V4L2_PIX_FMT_YUYV}, 10, redYuv + redYuv + "--" + redYuv + redYuv + "--"},
        {{V4L2_PIX_FMT_NV12, V4L2_PIX_FMT_MJPEG}, 4, "QQQQQQQQ" + std::string{90, -16, 90, -16}},
        {{V4L2_PIX_FMT_MJPEG, V4L2_PIX_FMT_YUYV}, 0, folder.Take("picture.jpg")},
    };
    for (const auto& [formats, stride, bytes] : cases) {
        SCOPED_TRACE(bytes.size());
        device.formats = formats;
        device.stride = stride;
        // Buffers that the previous camera queued would otherwise be filled first.
        device.Reset();
        const auto camera = Open();
        ASSERT_TRUE(camera);
        // The comparison serves as the index: 1 when the first format is the unknown one,
        // otherwise 0.
        EXPECT_EQ(device.chosen, formats[formats[0] == unknown]);
        device.Capture(bytes);
        ASSERT_EQ(camera->Read(false), Result::Picture);
        Picture picture;
        ASSERT_TRUE(camera->GetPicture(picture));
        ASSERT_EQ(picture.width, 4u);
        ASSERT_EQ(picture.height, 2u);
        // First and last pixel of both rows; the stride is in bytes and a pixel has four.
        for (const uint32_t index : {0u, 3u, picture.stride / 4, picture.stride / 4 + 3}) {
            const uint32_t pixel = picture.pixels[index];
            EXPECT_GE(pixel >> 16 & 0xFF, 250u) << index;
            EXPECT_LE(pixel & 0xFFFF, 0x0505u) << index;
        }
        device.Capture(bytes.substr(0, bytes.size() / 2));
        ASSERT_EQ(camera->Read(false), Result::Picture);
        EXPECT_FALSE(camera->GetPicture(picture));
    }
}

TEST_F(Camera, GivesTheNewestPictureUntilItIsGone) {
    device.formats = {V4L2_PIX_FMT_XBGR32};
    device.width = device.height = 1;
    const auto camera = Open();
    ASSERT_TRUE(camera);
    Picture picture;
    // Each round fills all three buffers, so the next one fails unless Read has given back the
    // skipped and the damaged ones too.
    for (int i = 0; i < 5; ++i) {
        device.Capture("old ");
        device.Capture("new ");
        device.Capture("bad ", V4L2_BUF_FLAG_ERROR);
        ASSERT_EQ(camera->Read(false), Result::Picture);
        ASSERT_TRUE(camera->GetPicture(picture));
        EXPECT_EQ(std::memcmp(picture.pixels.get(), "new ", 4), 0);
    }
    device.Unplug();
    EXPECT_EQ(camera->Read(false), Result::Failed);
}

TEST_F(Camera, StopsWaitingWhenCancelled) {
    device.formats = {V4L2_PIX_FMT_XBGR32};
    const auto camera = Open();
    ASSERT_TRUE(camera);
    // No picture ever comes, so only Cancel can end the wait, whether it runs before Read or
    // during it.
    std::thread other([&] { camera->Cancel(); });
    EXPECT_EQ(camera->Read(false), Result::Failed);
    other.join();
}

TEST_F(Camera, IsADeviceThatCapturesPictures) {
    device.formats = {V4L2_PIX_FMT_XBGR32};
    // Streams, but metadata and no pictures. Further down, the file is an ordinary one without the
    // driver, and /dev/null is a device of another kind.
    device.capabilities = V4L2_CAP_META_CAPTURE | V4L2_CAP_STREAMING;
    EXPECT_FALSE(Open());
    driver = nullptr;
    EXPECT_FALSE(Open());
    EXPECT_FALSE(OpenCamera("/dev/null"));
}

TEST(Cameras, AreLookedForByNameAlone) {
    const auto cameras = Cameras::Watch();
    ASSERT_TRUE(cameras);
    for (const char32_t* name : {U"", U"missing", U".", U"../../null"})
        EXPECT_FALSE(cameras->Open(name));
    // Wake comes first, so Wait must return for a call that is already past, or the test would
    // hang.
    cameras->Wake();
    cameras->Wait();
}
