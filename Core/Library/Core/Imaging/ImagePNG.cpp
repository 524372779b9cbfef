/*
 * Decodes PNG files to 8-bit BGRA and encodes images of 8 or 16 bits a channel, through libpng.
 * The outer functions create and destroy the libpng structs and own the image or the writer; Read
 * and Write call setjmp and do the work in between. Bytes pass through callbacks that find their
 * source or target by the io pointer, and an error in them jumps back like those of libpng. Both
 * public encoders only fill in a Picture for the one that does the work.
 */
#include "Core/Imaging/ImagePNG.h"

#include <png.h>

#include <cstring>

#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Imaging/IccProfile.h"

// After an error libpng jumps back to where setjmp was called, past all destructors in between. So
// the functions that call libpng hold nothing that needs one, and its callbacks do not throw.

namespace Core::Imaging::ImagePNG {

using Types::Ref;
using Types::Uuid;
using Types::Collections::ValBuffer;

namespace {

// libpng requires that this does not return. The jump goes to the setjmp in Read or Write.
[[noreturn]] void OnError(png_structp png, png_const_charp) {
    png_longjmp(png, 1);
}
void OnWarning(png_structp, png_const_charp) {}

// The span itself is the reading position: each call cuts what it took from the front. Asking for
// more than is left is an error, so files that end early fail.
void TakeBytes(png_structp png, png_bytep target, size_t length) {
    auto& source = *static_cast<std::span<const uint8_t>*>(png_get_io_ptr(png));
    if (length > source.size())
        png_error(png, "");
    std::memcpy(target, source.data(), length);
    source = source.subspan(length);
}

bool Read(png_structp png, png_infop info, const Uuid& identifier, bool keepAlpha,
          uint8_t background, Ref<Image>& image) {
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_chunk_cache_max(png, 1);  // texts could unpack to a thousand times their size
    png_read_info(png, info);

    const int colorType = png_get_color_type(png, info);
    const bool isGrey = !(colorType & PNG_COLOR_MASK_COLOR);
    // A tRNS chunk counts as alpha too, since png_set_expand turns it into a full channel.
    const bool hasAlpha = keepAlpha && ((colorType & PNG_COLOR_MASK_ALPHA) ||
                                        png_get_valid(png, info, PNG_INFO_tRNS));
    // Only with keepAlpha; otherwise grey files with alpha are laid over the background like the
    // rest.
    if (isGrey && hasAlpha)
        return false;
    if (!keepAlpha) {
        // The same value for red, green, blue and grey, so the background is a shade of grey, with
        // 255 for white. The leading 0 is the palette index.
        const png_color_16 color{0, background, background, background, background};
        png_set_background(png, &color, PNG_BACKGROUND_GAMMA_SCREEN, 0, 1.0);
    }
    // These bring each kind of file to four bytes a pixel: 16 bits become 8, palettes and small
    // depths are expanded, grey becomes three channels, red and blue change places, and pixels
    // without alpha get 255. They must all be set before png_read_update_info.
    png_set_scale_16(png);
    png_set_expand(png);
    png_set_gray_to_rgb(png);
    png_set_bgr(png);
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    // Gives 7 for interlaced files and 1 for others.
    const int passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);

    image = Image::Create(identifier, png_get_image_width(png, info),
                          png_get_image_height(png, info), hasAlpha);
    if (!image)
        return false;
    const size_t rowSize = size_t{image->width} * 4;
    // libpng writes as many bytes a row as it states here, so with any other number it would not
    // keep to the rows of the image.
    if (png_get_rowbytes(png, info) != rowSize)
        return false;
    // Each pass adds its pixels to the rows that earlier ones left, so it must be given the same
    // rows again.
    for (int pass = 0; pass < passes; ++pass)
        for (uint32_t row = 0; row < image->height; ++row)
            png_read_row(png, image->GetPixels() + row * rowSize, nullptr);
    // Reads on to the end chunk, so a file that breaks off after its pixels fails as well.
    png_read_end(png, nullptr);
    return true;
}

void PutBytes(png_structp png, png_bytep bytes, size_t length) {
    auto& writer = *static_cast<IO::MemoryStreamWriter*>(png_get_io_ptr(png));
    if (!writer.Write(bytes, static_cast<uint32_t>(length)))
        png_error(png, "");
}

struct Picture {
    uint32_t width, height;
    int bitDepth;
    int colorType;
    const uint8_t* pixels;  // of four values, whatever is written of them
    // Empty for 8-bit pictures, which then get no colour chunks.
    std::span<const uint8_t> pqProfile;
};

bool Write(png_structp png, png_infop info, const Picture& picture) {
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_IHDR(png, info, picture.width, picture.height, picture.bitDepth, picture.colorType,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    if (!picture.pqProfile.empty()) {
        // Readers that know the profile go by it; gamma and chromaticities serve those that do
        // not. The latter are the white point, red, green and blue of BT.2020.
        png_set_iCCP(png, info, "ITUR_2100_PQ_FULL", PNG_COMPRESSION_TYPE_BASE,
                     picture.pqProfile.data(), static_cast<uint32_t>(picture.pqProfile.size()));
        png_set_gAMA(png, info, 0.15);
        png_set_cHRM(png, info, 0.3127, 0.329, 0.708, 0.292, 0.17, 0.797, 0.131, 0.046);
    }
    png_write_info(png, info);
    // The file has three channels but the rows have four values, so the filler makes libpng skip
    // the last. These settings describe the rows, and so come after the header is written.
    if (picture.colorType == PNG_COLOR_TYPE_RGB)
        png_set_filler(png, 0, PNG_FILLER_AFTER);
    if (picture.bitDepth == 16)
        png_set_swap(png);  // to big-endian
    else
        png_set_bgr(png);
    // Measures the rows in memory, not in the file: 100 pixels of 16 bits take 100 * 4 * 2 = 800
    // bytes.
    const size_t rowSize = size_t{picture.width} * 4 * (picture.bitDepth / 8);
    for (uint32_t row = 0; row < picture.height; ++row)
        png_write_row(png, picture.pixels + row * rowSize);
    png_write_end(png, nullptr);
    return true;
}

bool Encode(const Picture& picture, ValBuffer<uint8_t>& output) {
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, OnError, OnWarning);
    // A null info stands for either failure. Nothing is then written, and the destroy function
    // accepts null structs.
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    IO::MemoryStreamWriter writer(output);
    if (info)
        png_set_write_fn(png, &writer, PutBytes, [](png_structp) {});
    const bool written = info && Write(png, info, picture);
    png_destroy_write_struct(&png, &info);
    return written;
}

}  // namespace

Ref<Image> Decode(const Uuid& identifier, std::span<const uint8_t> bytes, bool keepAlpha,
                  uint8_t background) {
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, OnError, OnWarning);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    // The span is a parameter by value, so TakeBytes shortens only this copy.
    if (info)
        png_set_read_fn(png, &bytes, TakeBytes);
    Ref<Image> image;
    // Read may fail after it has created the image, which must not get out half-filled.
    if (!info || !Read(png, info, identifier, keepAlpha, background, image))
        image = nullptr;
    png_destroy_read_struct(&png, &info, nullptr);
    return image;
}

// The test for BGRA pixels comes first, so other formats give false before anything is written.
bool Encode(const Image& image, ValBuffer<uint8_t>& output, bool withAlpha) {
    return image.GetBgraPixels() && Encode({image.width,
                                            image.height,
                                            8,
                                            withAlpha ? PNG_COLOR_TYPE_RGBA : PNG_COLOR_TYPE_RGB,
                                            image.GetPixels(),
                                            {}},
                                           output);
}

// The pixels have four values each, of which the last is left out.
bool Encode16(uint32_t width, uint32_t height, const uint16_t* pixels, ValBuffer<uint8_t>& output) {
    return Encode({width, height, 16, PNG_COLOR_TYPE_RGB, reinterpret_cast<const uint8_t*>(pixels),
                   IccProfile::GetPq()},
                  output);
}

}  // namespace Core::Imaging::ImagePNG
