#pragma once

#include <cstdint>
#include <memory>

namespace Platform::Media {

// The largest picture that any level of H.264, HEVC and AV1 allows.
constexpr int64_t maxPixelCount = 8192 * 4352;
constexpr bool IsSizeAllowed(int64_t width, int64_t height) {
    return width > 0 && height > 0 && width <= maxPixelCount / height;
}

// Rows from top to bottom of pixels in the memory order blue, green, red, any value.
struct Picture {
    // The content is lost. False, with the old size, for a size that is not allowed and without
    // memory.
    bool Resize(uint32_t newWidth, uint32_t newHeight);

    uint32_t width = 0, height = 0;
    uint32_t stride = 0;  // bytes from row to row
    std::unique_ptr<uint32_t[]> pixels;
};

// A film or a camera. One thread at a time calls it, but Cancel comes from any.
class VideoSource {
public:
    enum class Result {
        Picture,
        End,     // of a film, until Seek
        Failed,  // for good: unplugged, or no film that can be shown
    };

    virtual ~VideoSource() = default;

    // Waits for the next picture. In a hurry, a film leaves out those that no others build on.
    virtual Result Read(bool hurry) = 0;
    // Of the picture that was read, in nanoseconds since the start of the film. 0 for cameras.
    virtual int64_t GetTime() const = 0;
    // When the next one follows, as far as the film says.
    virtual int64_t GetEnd() const = 0;
    // Converts that picture. False when it is damaged.
    virtual bool GetPicture(Picture& picture) = 0;

    // Goes on with a key frame, or its neighbour, at or before a time in the film. Of films that
    // have been read beyond it, only time 0 leads back. Cameras do nothing.
    virtual void Seek(int64_t time) = 0;

    // Ends a waiting Read, and every later one, with Failed.
    virtual void Cancel() = 0;
};

}  // namespace Platform::Media
