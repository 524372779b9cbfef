#pragma once

#include <cstdint>
#include <cstdlib>
#include <memory>
#include <span>

#include "Core/Imaging/ImageData.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::IO {
class BlockTree;
}

namespace Core::Imaging {

enum class PixelFormat : uint32_t {
    Bgra8,     // words 0xAARRGGBB, gamma-encoded sRGB
    RgbaHalf,  // four half floats in linear light, from EXR files only
};

#ifdef FUZZING_BUILD_MODE_UNSAFE_FOR_PRODUCTION
constexpr uint64_t maxPixelCount = 1 << 20;  // for speed
#else
constexpr uint64_t maxPixelCount = 1 << 28;  // 16,384 x 16,384
#endif

// A picture in memory: width * height pixels, rows from top to bottom, nothing between them.
//
// Only the values of the pixels ever change. Whoever writes them keeps readers away meanwhile and
// raises the revision, by which the renderer sees that its texture is out of date.
class Image : public ReferenceCounted {
public:
    // Sizes from files and devices are asked about before anything is computed from them; what
    // passes cannot overflow 32 bits in a row, nor 64 in all pixels.
    static constexpr bool IsSizeAllowed(uint64_t width, uint64_t height) {
        return width > 0 && height > 0 && width <= maxPixelCount / height;
    }

    // All pixels are transparent black. Null for a size that is not allowed and without memory.
    static Types::Ref<Image> Create(const Types::Uuid& identifier, uint32_t width, uint32_t height,
                                    bool hasAlpha = false, PixelFormat format = PixelFormat::Bgra8);

    // These decode PNG, JPEG and EXR files, whatever they are called, and give null for all else
    // and for damaged ones. Without keepAlpha a PNG picture is laid over white. With keepData the
    // image keeps the encoded form too, so that GetImageData gives it back unchanged.
    static Types::Ref<Image> LoadFromFile(const Types::String& path, bool keepAlpha = false,
                                          bool keepData = false);
    // The same over black, for what shows light.
    static Types::Ref<Image> LoadFromFileOverBlack(const Types::String& path);
    static Types::Ref<Image> CreateFromEncodedData(std::span<const uint8_t> bytes, bool keepAlpha);
    static Types::Ref<Image> DecodeWithId(const Types::Uuid& identifier,
                                          std::span<const uint8_t> bytes, bool keepAlpha = false,
                                          bool keepData = false);
    static Types::Ref<Image> CreateFromImageData(const Types::Ref<ImageData>& data, bool keepData);

    // The forms in which tagged project files hold pictures. Null, without an error, for an element
    // of another name or without a picture.
    static Types::Ref<Image> Deserialise(IO::StreamingContext& context,
                                         const IO::BlockTree& element,
                                         const Types::String& expectedName);

    // The encoded form that was kept, or else a new one made from the pixels on every call. Half
    // floats give only a kept one, otherwise null.
    Types::Ref<ImageData> GetImageData() const;
    bool Serialise(IO::StreamWriter& writer) const;  // GetImageData; false when that is null
    // Writes the format that the path ends with: bmp, jpg, jpeg or png. Bgra8 only.
    bool SaveToFile(const Types::String& path) const;

    uint8_t* GetPixels() { return pixels.get(); }  // in the image's format
    const uint8_t* GetPixels() const { return pixels.get(); }
    // Null for any other format than Bgra8.
    uint32_t* GetBgraPixels() {
        return format == PixelFormat::Bgra8 ? reinterpret_cast<uint32_t*>(pixels.get()) : nullptr;
    }
    const uint32_t* GetBgraPixels() const { return const_cast<Image*>(this)->GetBgraPixels(); }

    // Both do nothing for any other format than Bgra8. The stride of the first counts pixels, that
    // of the second bytes.

    // Copies a block into the top rows, as far as it fits.
    void WritePixels(uint32_t firstColumn, const uint32_t* source, uint32_t columnCount,
                     uint32_t rowCount, uint32_t stride);
    // Fills the image with the nearest pixels of another size, all opaque.
    void CopyScaledFrom(const uint32_t* source, uint32_t sourceWidth, uint32_t sourceHeight,
                        uint32_t stride);

    const uint32_t width, height;
    const PixelFormat format;
    const bool hasAlpha;  // false: alpha has no meaning

    Types::Uuid identifier;
    uint32_t revision = 0;

private:
    struct Free {
        void operator()(void* block) const { std::free(block); }
    };
    using PixelBuffer = std::unique_ptr<uint8_t[], Free>;

    Image(const Types::Uuid& identifier, uint32_t width, uint32_t height, bool hasAlpha,
          PixelFormat format, PixelBuffer pixels);

    const PixelBuffer pixels;
    Types::Ref<ImageData> imageData;  // what the image was decoded from, if that was kept
};

}  // namespace Core::Imaging
