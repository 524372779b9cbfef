/*
 * Captures live pictures from a Video4Linux device node. Opening it settles on a pixel format,
 * maps the driver's buffers into memory, queues them all and starts the stream. Read then waits
 * for pictures and holds back the newest buffer, and GetPicture converts that buffer, or has
 * FFmpeg decode it if it is compressed. Both share the held buffer without a lock; Cancel touches
 * nothing but an event counter, so it can interrupt a Read that waits in another thread.
 */
#include <fcntl.h>
#include <linux/videodev2.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <span>
#include <utility>
#include <vector>

#include "Platform/Media/Cameras.h"
#include "Platform/Media/Decoder.h"
#include "Platform/Media/PixelConverters.h"

namespace Platform::Media {

namespace {

struct CameraFormat {
    uint32_t code;
    PixelConverter convert;     // null for pictures that are compressed
    uint32_t pixels, bytes;     // pixels that share bytes in a row, and how many
    bool hasColorRows = false;  // below the picture, half as many
};

// The order here expresses no preference, since ChooseFormat follows the camera's list.
constexpr CameraFormat cameraFormats[] = {
    {V4L2_PIX_FMT_XBGR32, CopyRgb32, 1, 4},
    {V4L2_PIX_FMT_ABGR32, CopyRgb32, 1, 4},
    {V4L2_PIX_FMT_BGR32, CopyRgb32, 1, 4},
    {V4L2_PIX_FMT_BGR24, ConvertRgb24ToBgra, 1, 3},
    {V4L2_PIX_FMT_YUYV, ConvertYuy2ToBgra, 2, 4},
    {V4L2_PIX_FMT_NV12, ConvertNv12ToBgra, 2, 2, true},
    {V4L2_PIX_FMT_MJPEG, nullptr, 1, 0},
    {V4L2_PIX_FMT_JPEG, nullptr, 1, 0},
};

// A device of Video4Linux. The driver fills the buffers that it has and we keep the newest:
//
//   driver  [filling] [empty]  --Read-->  newest, until the next Read  --GetPicture-->  Picture
//
// Each Read empties the queue, so that nobody sees old pictures.
class Camera : public VideoSource {
public:
    ~Camera() override;
    bool Open(const std::string& node);

    Result Read(bool hurry) override;
    int64_t GetTime() const override { return 0; }
    int64_t GetEnd() const override { return 0; }
    bool GetPicture(Picture& picture) override;
    void Seek(int64_t) override {}
    // Nothing reads the counter back to zero, so a cancelled camera stays cancelled: each later
    // Read fails at once.
    void Cancel() override { eventfd_write(cancelled, 1); }

private:
    template <typename T>
    bool Control(unsigned long request, T& argument) const;
    bool ChooseFormat();
    bool SetFormat(const CameraFormat& candidate);
    bool MapBuffers();
    bool Decode(std::span<const uint8_t> bytes, Picture& picture);

    int device = -1;
    const int cancelled = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    const CameraFormat* format = nullptr;
    uint32_t width = 0, height = 0, stride = 0;
    std::vector<std::span<uint8_t>> buffers;
    v4l2_buffer newest{};  // length 0: none
    Decoder decoder;
};

// Repeats a request that a signal interrupted. After a failure errno still tells the reason, which
// Read depends on.
template <typename T>
bool Camera::Control(unsigned long request, T& argument) const {
    int result;
    do {
        result = ioctl(device, request, &argument);
    } while (result == -1 && errno == EINTR);
    return result == 0;
}

Camera::~Camera() {
    // After an Open that failed halfway, buffers that were not mapped are still empty spans.
    for (const std::span<uint8_t> buffer : buffers) {
        if (!buffer.empty())
            munmap(buffer.data(), buffer.size());
    }
    close(device);  // also ends the stream
    close(cancelled);
}

bool Camera::Open(const std::string& node) {
    // Without O_NONBLOCK, Read would hang in VIDIOC_DQBUF once the queue is empty, instead of
    // getting EAGAIN.
    device = open(node.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
    v4l2_capability capability{};
    if (device == -1 || cancelled == -1 || !Control(VIDIOC_QUERYCAP, capability))
        return false;
    // Most cameras have a second node, for metadata.
    constexpr uint32_t needed = V4L2_CAP_VIDEO_CAPTURE | V4L2_CAP_STREAMING;
    int type = V4L2_BUF_TYPE_VIDEO_CAPTURE;
    // The order matters: the format determines how large the buffers are, and they are queued
    // before the stream starts. device_caps speaks of this node alone, where capabilities would
    // cover the whole device.
    return (capability.device_caps & needed) == needed && ChooseFormat() && MapBuffers() &&
           Control(VIDIOC_STREAMON, type);
}

// The first that we know, in the camera's own order.
bool Camera::ChooseFormat() {
    v4l2_fmtdesc description{.type = V4L2_BUF_TYPE_VIDEO_CAPTURE};
    // The driver refuses an index past its last format, which ends the loop. A format that cannot
    // be set just leads on to the next.
    for (; Control(VIDIOC_ENUM_FMT, description); ++description.index) {
        for (const CameraFormat& candidate : cameraFormats) {
            if (candidate.code == description.pixelformat && SetFormat(candidate))
                return true;
        }
    }
    return false;
}

bool Camera::SetFormat(const CameraFormat& candidate) {
    v4l2_format wanted{.type = V4L2_BUF_TYPE_VIDEO_CAPTURE};
    // Starts from the current settings, so that fields not changed below keep values that the
    // driver knows. A bytesperline of 0 leaves the choice to the driver.
    if (!Control(VIDIOC_G_FMT, wanted))
        return false;
    v4l2_pix_format& pixels = wanted.fmt.pix;
    pixels.pixelformat = candidate.code;
    pixels.bytesperline = 0;
    // Without a list the size follows the incoming signal.
    v4l2_frmsizeenum size{.pixel_format = candidate.code};
    // The index is 0, so this takes the first size that the camera lists.
    if (Control(VIDIOC_ENUM_FRAMESIZES, size) && size.type == V4L2_FRMSIZE_TYPE_DISCRETE) {
        pixels.width = size.discrete.width;
        pixels.height = size.discrete.height;
    }
    // A driver may adjust a request and still report success, so what it granted is checked, and
    // the size is read back from the same structure.
    if (!Control(VIDIOC_S_FMT, wanted) || pixels.pixelformat != candidate.code ||
        !IsSizeAllowed(pixels.width, pixels.height))
        return false;
    format = &candidate;
    width = pixels.width;
    height = pixels.height;
    // Rounds up to whole groups of pixels: YUYV at a width of 641 needs 321 groups of 4 bytes,
    // 1284 in all. The stride is never less than this, even if the driver reports less. Compressed
    // formats get 0 here, and Decode uses no stride.
    const uint32_t row = (width + format->pixels - 1) / format->pixels * format->bytes;
    stride = std::max(pixels.bytesperline, row);
    return format->convert || decoder.Open(AV_CODEC_ID_MJPEG);
}

bool Camera::MapBuffers() {
    // One is kept while the driver fills the others. It may grant another number.
    v4l2_requestbuffers request{
        .count = 4, .type = V4L2_BUF_TYPE_VIDEO_CAPTURE, .memory = V4L2_MEMORY_MMAP};
    if (!Control(VIDIOC_REQBUFS, request))
        return false;
    buffers.resize(request.count);
    for (uint32_t i = 0; i < request.count; ++i) {
        v4l2_buffer buffer{.index = i, .type = request.type, .memory = request.memory};
        if (!Control(VIDIOC_QUERYBUF, buffer))
            return false;
        void* const memory =
            mmap(nullptr, buffer.length, PROT_READ, MAP_SHARED, device, buffer.m.offset);
        if (memory == MAP_FAILED)
            return false;
        // Stored under the driver's own index, by which GetPicture finds it again, and before the
        // queueing, so that the destructor unmaps it if that fails.
        buffers[i] = {static_cast<uint8_t*>(memory), buffer.length};
        if (!Control(VIDIOC_QBUF, buffer))
            return false;
    }
    return request.count > 0;
}

VideoSource::Result Camera::Read(bool) {
    for (;;) {
        pollfd events[] = {{.fd = device, .events = POLLIN}, {.fd = cancelled, .events = POLLIN}};
        poll(events, std::size(events), -1);
        // Checked first, so that cancelling wins over a picture that is ready.
        if (events[1].revents)
            return Result::Failed;
        bool found = false;
        for (;;) {
            v4l2_buffer buffer{.type = V4L2_BUF_TYPE_VIDEO_CAPTURE, .memory = V4L2_MEMORY_MMAP};
            if (!Control(VIDIOC_DQBUF, buffer))
                break;
            if (!(buffer.flags & V4L2_BUF_FLAG_ERROR)) {
                // Afterwards buffer holds the one kept until now, which goes back to the driver
                // below. If 2 was kept and 3 arrives, 3 is kept and 2 is queued. The first time
                // there is none to return, and its length of 0 skips the queueing. A damaged
                // picture is not swapped in and goes straight back.
                std::swap(buffer, newest);
                found = true;
            }
            if (buffer.length > 0 && !Control(VIDIOC_QBUF, buffer))
                break;
        }
        // EAGAIN means that the queue was emptied as intended; other errors, such as an unplugged
        // camera, end the reading. POLLERR without a picture must fail too, or the loop would spin
        // without ever waiting. If all pictures were damaged, it waits again.
        if (errno != EAGAIN || (!found && events[0].revents & POLLERR))
            return Result::Failed;
        if (found)
            return Result::Picture;
    }
}

bool Camera::GetPicture(Picture& picture) {
    const std::span<uint8_t> buffer = buffers[newest.index];
    // The driver's count of bytes is not allowed to reach beyond the mapping.
    const auto bytes = buffer.first(std::min<size_t>(newest.bytesused, buffer.size()));
    if (!format->convert)
        return Decode(bytes, picture);
    // An NV12 picture 481 rows high has 241 rows of colour below, 722 in all. A buffer with fewer
    // bytes than its rows need is refused, as the converter would read past its end.
    const size_t rows = size_t{height} + (format->hasColorRows ? (height + 1) / 2 : 0);
    if (bytes.size() < rows * stride || !picture.Resize(width, height))
        return false;
    format->convert(picture, bytes.data(), stride);
    return true;
}

bool Camera::Decode(std::span<const uint8_t> bytes, Picture& picture) {
    const std::unique_ptr<AVPacket, Release<av_packet_free>> packet(av_packet_alloc());
    // The copy is needed because decoders may read somewhat past the end of their input;
    // av_new_packet adds zeroed padding for that, which the mapped buffer lacks.
    if (!packet || av_new_packet(packet.get(), static_cast<int>(bytes.size())) != 0)
        return false;
    std::ranges::copy(bytes, packet->data);
    return avcodec_send_packet(decoder.context.get(), packet.get()) == 0 &&
           avcodec_receive_frame(decoder.context.get(), decoder.frame.get()) == 0 &&
           decoder.GetPicture(picture);
}

}  // namespace

std::unique_ptr<VideoSource> OpenCamera(const std::string& node) {
    // Needed even for uncompressed formats, since each Camera contains a Decoder, whose
    // constructor already calls the library.
    if (!LoadFFmpeg())
        return nullptr;
    auto camera = std::make_unique<Camera>();
    return camera->Open(node) ? std::move(camera) : nullptr;
}

}  // namespace Platform::Media
