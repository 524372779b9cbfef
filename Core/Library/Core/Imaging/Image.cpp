/*
 * Creates pictures from encoded files, from the elements of project files or empty, and turns them
 * back into encoded data. Encoded input ends up in Decode, which picks the decoder by the first
 * bytes, while the old project forms are unpacked here into an image from Create. An image may
 * hold the ImageData it came from; GetImageData prefers that to encoding the pixels, and Serialise
 * builds on it. The two methods that write pixels raise the revision.
 */
#include "Core/Imaging/Image.h"

#include <algorithm>
#include <bit>
#include <new>
#include <utility>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/File.h"
#include "Core/Imaging/ImageBMP.h"
#include "Core/Imaging/ImageEXR.h"
#include "Core/Imaging/ImageJPEG.h"
#include "Core/Imaging/ImagePNG.h"

namespace Core::Imaging {

using Types::Ref;
using Types::String;
using Types::Uuid;

namespace {

// Only PNG pictures make use of keepAlpha and background. Input shorter than a signature does not
// match it, so empty input gives null.
Ref<Image> Decode(const Uuid& identifier, std::span<const uint8_t> bytes, bool keepAlpha,
                  uint8_t background = 255) {
    const auto startsWith = [&](std::initializer_list<uint8_t> signature) {
        return bytes.size() >= signature.size() &&
               std::equal(signature.begin(), signature.end(), bytes.begin());
    };
    if (startsWith({0x89, 'P', 'N', 'G', '\r', '\n', 0x1A, '\n'}))
        return ImagePNG::Decode(identifier, bytes, keepAlpha, background);
    if (startsWith({0xFF, 0xD8}))
        return ImageJPEG::Decode(identifier, bytes);
    if (startsWith({0x76, 0x2F, 0x31, 0x01}))
        return ImageEXR::Decode(identifier, bytes);
    return nullptr;
}

// Old projects hold red in the lowest byte.
uint32_t ReadRgba(const uint8_t* bytes) {
    // The bytes 11 22 33 44, red first, become 0xAARRGGBB as 0x44112233.
    return bytes[3] << 24 | bytes[0] << 16 | bytes[1] << 8 | bytes[2];
}

// The compressions of old projects. Pixels that the data does not reach stay as they are.

// u8 length of the palette, 0 for 256 | its colours | an index for each pixel, bit after bit
void DecodePalette(std::span<const uint8_t> data, std::span<uint32_t> pixels) {
    // Reads the first byte unchecked; DecodeLegacyCompressed has turned away empty data.
    const uint32_t count = data[0] ? data[0] : 256;
    data = data.subspan(1);
    if (data.size() < count * 4)
        return;
    uint32_t palette[256];
    for (uint32_t i = 0; i < count; ++i)
        palette[i] = ReadRgba(&data[i * 4]) | 0xFF000000;
    data = data.subspan(count * 4);

    // The width is that of the number of colours, not of the highest index: 4 colours take 3 bits,
    // 256 take 9.
    const int indexBits = std::bit_width(count);
    uint32_t bits = 0;
    int bitCount = 0;
    size_t next = 0;
    for (uint32_t& pixel : pixels) {
        while (bitCount < indexBits) {
            if (next == data.size())
                return;
            // The highest bits come first. With 3 bits an index, the byte 01000111 gives 2 and 1,
            // and its last two bits begin the next index. Used bits are shifted out at the top.
            bits = bits << 8 | data[next++];
            bitCount += 8;
        }
        bitCount -= indexBits;
        const uint32_t index = bits >> bitCount & ((1 << indexBits) - 1);
        // The remainder keeps an index from reaching palette entries that were never set: of 4
        // colours, index 6 takes colour 2.
        pixel = palette[uint8_t(index) % count];  // the ninth bit of 256 colours is not used
    }
}

// A colour of three bytes stands for itself, 0 n for n more pixels of it. Colours without red
// follow a 0 0.
void DecodeRuns(std::span<const uint8_t> data, std::span<uint32_t> pixels) {
    // A run before the first colour is opaque black.
    uint32_t color = 0xFF000000;
    while (data.size() >= 2 && !pixels.empty()) {
        size_t count = 1;
        // FF 00 00 00 03 makes four red pixels: one for the colour and three for the run. The run
        // is cut to the pixels that are left.
        if (data[0] == 0 && data[1] != 0) {
            count = std::min<size_t>(data[1], pixels.size());
            data = data.subspan(2);
        } else {
            // Here the second byte is 0 too, so this is the escape: 00 00 00 80 00 is one green
            // pixel, and black takes five zeros.
            if (data[0] == 0)
                data = data.subspan(2);
            if (data.size() < 3)
                return;
            color = 0xFF000000 | data[0] << 16 | data[1] << 8 | data[2];
            data = data.subspan(3);
        }
        std::fill_n(pixels.begin(), count, color);
        pixels = pixels.subspan(count);
    }
}

bool DecodeLegacyCompressed(uint32_t method, std::span<const uint8_t> data,
                            std::span<uint32_t> pixels) {
    // True says that the method is known and there was data, not that it filled the picture; the
    // rest stays transparent black.
    if (data.empty())
        return false;
    if (method == 1)
        DecodePalette(data, pixels);
    else if (method == 100)
        DecodeRuns(data, pixels);
    else
        return false;
    return true;
}

}  // namespace

Image::Image(const Uuid& identifier, uint32_t width, uint32_t height, bool hasAlpha,
             PixelFormat format, PixelBuffer pixels)
    : width(width),
      height(height),
      format(format),
      hasAlpha(hasAlpha),
      identifier(identifier),
      pixels(std::move(pixels)) {}

Ref<Image> Image::Create(const Uuid& identifier, uint32_t width, uint32_t height, bool hasAlpha,
                         PixelFormat format) {
    if (!IsSizeAllowed(width, height))
        return nullptr;
    const size_t pixelSize = format == PixelFormat::Bgra8 ? 4 : 8;
    // calloc supplies the transparent black and returns null when memory is short, where new would
    // throw.
    PixelBuffer pixels(static_cast<uint8_t*>(std::calloc(size_t{width} * height, pixelSize)));
    if (!pixels)
        return nullptr;
    return new Image(identifier, width, height, hasAlpha, format, std::move(pixels));
}

Ref<Image> Image::LoadFromFile(const String& path, bool keepAlpha, bool keepData) {
    // keepAlpha travels inside the ImageData, from which CreateFromImageData hands it to the
    // decoder.
    const Ref<ImageData> data = ImageData::LoadFromFile(path, keepAlpha);
    return data ? CreateFromImageData(data, keepData) : nullptr;
}

Ref<Image> Image::LoadFromFileOverBlack(const String& path) {
    const Ref<ImageData> data = ImageData::LoadFromFile(path);
    return data ? Decode(data->identifier, {data->bytes.begin(), data->bytes.end()}, false, 0)
                : nullptr;
}

Ref<Image> Image::CreateFromEncodedData(std::span<const uint8_t> bytes, bool keepAlpha) {
    // The identifier is made with keepAlpha as well, since the same bytes can give different
    // pixels with and without it.
    return Decode(ImageData::MakeContentId(bytes, keepAlpha), bytes, keepAlpha);
}

Ref<Image> Image::DecodeWithId(const Uuid& identifier, std::span<const uint8_t> bytes,
                               bool keepAlpha, bool keepData) {
    Ref<Image> image = Decode(identifier, bytes, keepAlpha);
    if (image && keepData) {
        // The span belongs to the caller, so the encoded form has to be copied. If that fails,
        // imageData stays null and GetImageData falls back on encoding the pixels.
        try {
            ImageData::Bytes copy;
            copy.Reserve(uint32_t(bytes.size()));
            copy.AppendRange(bytes.data(), uint32_t(bytes.size()));
            image->imageData = new ImageData(identifier, std::move(copy), keepAlpha);
        } catch (const std::bad_alloc&) {
        }  // the picture is of use without it
    }
    return image;
}

Ref<Image> Image::CreateFromImageData(const Ref<ImageData>& data, bool keepData) {
    Ref<Image> image =
        Decode(data->identifier, {data->bytes.begin(), data->bytes.end()}, data->keepAlpha);
    if (image && keepData)
        image->imageData = data;
    return image;
}

// Tries raw pixels, then the old compressions, then an encoded file. Width and height are required
// for all three, though the last takes its size from the encoded data. A payload that is there but
// cannot be used sets an error.
Ref<Image> Image::Deserialise(IO::StreamingContext& context, const IO::BlockTree& element,
                              const String& expectedName) {
    if (element.GetName() != expectedName)
        return nullptr;
    Uuid identifier;
    uint32_t width = 0, height = 0;
    uint8_t keepAlpha = 0;
    const bool hasIdentifier = element.ReadUuid(context, U"I", identifier);
    const bool hasWidth = element.ReadUInt32(context, U"W", width);
    const bool hasHeight = element.ReadUInt32(context, U"H", height);
    element.ReadUInt8(context, U"A", keepAlpha);
    if (!hasWidth || !hasHeight)
        return nullptr;

    const auto create = [&](std::span<const uint8_t> payload) {
        // Old pictures may lack an identifier and then get one from their payload. They are
        // created without hasAlpha, so the alpha that raw pixels bring along has no meaning.
        return Create(hasIdentifier ? identifier : ImageData::MakeContentId(payload, keepAlpha),
                      width, height);
    };
    const uint64_t count = uint64_t{width} * height;
    if (const IO::BlockTree* raw = element.FindChild(U"RGBA")) {
        const std::span payload = raw->GetData();
        const Ref<Image> image =
            payload.size() % 4 == 0 && payload.size() / 4 == count ? create(payload) : nullptr;
        if (!image) {
            context.SetError(U"Legacy raw ABGR image data deserialisation.");
            return nullptr;
        }
        for (uint64_t i = 0; i < count; ++i)
            image->GetBgraPixels()[i] = ReadRgba(&payload[i * 4]);
        return image;
    }
    if (const IO::BlockTree* compressed = element.FindChild(U"CD")) {
        const std::span payload = compressed->GetData();
        uint32_t method = 0;
        const Ref<Image> image =
            element.ReadUInt32(context, U"CT", method) ? create(payload) : nullptr;
        // The span is formed only when there is an image, and so only for a count that passed
        // IsSizeAllowed.
        if (!image || !DecodeLegacyCompressed(method, payload, {image->GetBgraPixels(), count})) {
            context.SetError(U"Legacy compressed image data deserialisation.");
            return nullptr;
        }
        return image;
    }
    const IO::BlockTree* encoded = element.FindChild(U"SD");
    if (!hasIdentifier || !encoded)
        return nullptr;
    // The encoded form is kept so that saving writes it back. Without it a JPEG picture would be
    // saved as PNG, and one of half floats not at all.
    const Ref<Image> image = DecodeWithId(identifier, encoded->GetData(), keepAlpha, true);
    if (!image)
        context.SetError(U"Image deserialisation.");
    return image;
}

Ref<ImageData> Image::GetImageData() const {
    if (imageData)
        return imageData;
    ImageData::Bytes bytes;
    if (!ImagePNG::Encode(*this, bytes, hasAlpha))
        return nullptr;
    // An image with an identifier passes it on, so that the new data still goes by it.
    return identifier.IsNil() ? ImageData::Create(std::move(bytes), hasAlpha)
                              : new ImageData(identifier, std::move(bytes), hasAlpha);
}

bool Image::Serialise(IO::StreamWriter& writer) const {
    const Ref<ImageData> data = GetImageData();
    if (data)
        data->Serialise(writer);
    return bool(data);
}

bool Image::SaveToFile(const String& path) const {
    const String lowerCase = path.ToLower();
    // A view into lowerCase, which therefore has to outlive it.
    const std::u32string_view name = lowerCase.View();
    Types::Collections::ValBuffer<uint8_t> bytes;
    const bool encoded = name.ends_with(U"bmp") ? ImageBMP::Encode(*this, bytes)
                         : name.ends_with(U"jpg") || name.ends_with(U"jpeg")
                             ? ImageJPEG::Encode(*this, bytes)
                             : name.ends_with(U"png") && ImagePNG::Encode(*this, bytes, hasAlpha);
    IO::File file(path);
    // The file is opened only after encoding succeeded, so an unknown ending or a failed encoder
    // does not overwrite what is there. A failure to close counts as well.
    return encoded && file.OpenForWriting() && file.Write(bytes.GetData(), bytes.GetCount()) &&
           file.Close();
}

void Image::WritePixels(uint32_t firstColumn, const uint32_t* source, uint32_t columnCount,
                        uint32_t rowCount, uint32_t stride) {
    uint32_t* const target = GetBgraPixels();
    if (!target)
        return;
    ++revision;
    // Without this check the subtraction below would wrap. In an image 100 wide, 20 columns from
    // column 90 on are cut to 10.
    if (firstColumn >= width)
        return;
    const uint32_t columns = std::min(columnCount, width - firstColumn);
    for (uint32_t row = 0; row < std::min(rowCount, height); ++row)
        std::copy_n(source + size_t{row} * stride, columns,
                    target + size_t{row} * width + firstColumn);
}

void Image::CopyScaledFrom(const uint32_t* source, uint32_t sourceWidth, uint32_t sourceHeight,
                           uint32_t stride) {
    uint32_t* target = GetBgraPixels();
    if (!target)
        return;
    ++revision;
    // Which pixels are nearest depends on how the rounding errors of these sums add up. They can
    // lead past the end in very wide images.
    const auto getNearest = [](uint32_t count, uint32_t sourceCount) {
        // For 4 pixels out of 6 the step is 1.5, and the positions 0, 1.5, 3 and 4.5 are cut to 0,
        // 1, 3 and 4. The source must have at least one pixel each way, or sourceCount - 1 wraps.
        const float step = float(sourceCount) / float(count);
        std::vector<uint32_t> result(count);
        float position = 0;
        for (uint32_t& nearest : result) {
            nearest = std::min(uint32_t(position), sourceCount - 1);
            position += step;
        }
        return result;
    };
    const std::vector<uint32_t> columns = getNearest(width, sourceWidth);
    for (const uint32_t row : getNearest(height, sourceHeight)) {
        // The stride is in bytes and has to be a multiple of four. The target needs none, as its
        // rows follow each other without gaps.
        const uint32_t* const pixels = source + size_t{row} * (stride / 4);
        for (const uint32_t column : columns)
            *target++ = pixels[column] | 0xFF000000;
    }
}

}  // namespace Core::Imaging
