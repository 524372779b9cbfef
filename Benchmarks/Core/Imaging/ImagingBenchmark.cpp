// Decoding against libpng and libjpeg-turbo alone, scaling against ImageMagick on one thread.

#if __has_include(<magick/MagickCore.h>)
#include <magick/MagickCore.h>
// The older ResizeImage takes a blur factor before the exception. The comma belongs to the macro
// so that the whole argument can vanish with the newer header.
#define BLUR_OF_RESIZE 1,
#else  // since version 7
#include <MagickCore/MagickCore.h>
#define BLUR_OF_RESIZE
#endif
#include <png.h>

#include <cstdio>  // jpeglib.h needs it

#include <jpeglib.h>

#include <cstdlib>
#include <memory>
#include <random>
#include <vector>

#include "Core/Imaging/Image.h"
#include "Core/Imaging/ImageJPEG.h"
#include "Core/Imaging/ImagePNG.h"
#include "Core/Imaging/Resize.h"
#include "Ratio.h"

namespace Core::Imaging {

using Types::Ref;
using Bytes = Types::Collections::ValBuffer<uint8_t>;

// That is 8,294,400 pixels or 33,177,600 bytes at four bytes each, which still fits into 32-bit
// arithmetic.
constexpr uint32_t width = 3840, height = 2160;

// Slopes with a little noise, as in photographs.
static Ref<Image> MakePicture() {
    Ref<Image> image = Image::Create({}, width, height);
    std::mt19937 random(1);
    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x) {
            // Adds 0 to 7 to each colour. The slopes end at 213, 215 and 214, so a sum reaches 222
            // at most and never carries into the neighbouring channel or into alpha. Other
            // divisors must keep that headroom.
            const uint32_t noise = random() & 0x070707;
            image->GetBgraPixels()[y * width + x] =
                0xFF000000 | ((x / 18 << 16 | y / 10 << 8 | (x + y) / 28) + noise);
        }
    return image;
}

static bool ComparePng(const Image& picture) {
    Bytes file;
    if (!ImagePNG::Encode(picture, file, false))
        return false;
    return PrintRatio(
        "Decoding a PNG of 3840 x 2160", 1.15 * 1.15,
        [&] {
            if (!ImagePNG::Decode({}, {file.begin(), file.end()}, false))
                std::abort();
        },
        [&] {
            // libpng wants the version set and the rest of the structure zeroed before it begins
            // to read.
            png_image image{.version = PNG_IMAGE_VERSION};
            if (!png_image_begin_read_from_memory(&image, file.GetData(), file.GetCount()))
                std::abort();
            // Beginning to read stores the file's own format here. Overwriting it afterwards asks
            // for the conversion to BGRA, and it has to happen before PNG_IMAGE_SIZE, which
            // computes the buffer from the format.
            image.format = PNG_FORMAT_BGRA;
            const auto pixels = std::make_unique_for_overwrite<uint8_t[]>(PNG_IMAGE_SIZE(image));
            // The stride of 0 stands for rows without gaps. Finishing also frees what libpng
            // allocated at the beginning, so no separate cleanup follows.
            if (!png_image_finish_read(&image, nullptr, pixels.get(), 0, nullptr))
                std::abort();
        });
}

static bool CompareJpeg(const Image& picture) {
    Bytes file;
    if (!ImageJPEG::Encode(picture, file))
        return false;
    return PrintRatio(
        "Decoding a JPEG of 3840 x 2160", 1.15 * 1.15,
        [&] {
            if (!ImageJPEG::Decode({}, {file.begin(), file.end()}))
                std::abort();
        },
        [&] {
            jpeg_decompress_struct decoder;
            jpeg_error_mgr errors;
            // The error handler must be in place before the decoder is created, since creating can
            // already report errors. The standard handler ends the process on a fatal one, which
            // is why the calls below are not checked.
            decoder.err = jpeg_std_error(&errors);
            jpeg_create_decompress(&decoder);
            jpeg_mem_src(&decoder, file.GetData(), file.GetCount());
            jpeg_read_header(&decoder, TRUE);
            // Reading the header chooses a default colour space, and starting to decompress fixes
            // the choice, so this belongs between the two.
            decoder.out_color_space = JCS_EXT_BGRA;
            jpeg_start_decompress(&decoder);
            const auto pixels = std::make_unique_for_overwrite<uint8_t[]>(width * height * 4);
            // jpeg_read_scanlines advances output_scanline by the rows that it delivers, so this
            // loop needs no counter of its own.
            while (decoder.output_scanline < height) {
                JSAMPROW row = &pixels[decoder.output_scanline * width * 4];
                jpeg_read_scanlines(&decoder, &row, 1);
            }
            jpeg_finish_decompress(&decoder);
            jpeg_destroy_decompress(&decoder);
        });
}

static bool CompareScaling(const Image& picture) {
    // Both directions shrink by the same factor, 7.5.
    constexpr uint32_t newWidth = 512, newHeight = 288;
    std::vector<uint32_t> target(newWidth * newHeight);
    MagickCoreGenesis(nullptr, MagickFalse);
    SetMagickResourceLimit(ThreadResource, 1);
    // The source image is built once, outside the timed part. The P in its map marks the fourth
    // byte as padding, so ImageMagick gets no alpha channel from it.
    ExceptionInfo* exception = AcquireExceptionInfo();
    ::Image* magick =
        ConstituteImage(width, height, "BGRP", CharPixel, picture.GetPixels(), exception);
    const bool good = PrintRatio(
        "Scaling 3840 x 2160 to 512 x 288 in linear light", 1.15,
        [&] {
            ResizeBgra(picture.GetBgraPixels(), width, height, target.data(), newWidth, newHeight);
        },
        [&] {
            // As -resize does, without even leaving sRGB.
            DestroyImage(ResizeImage(magick, newWidth, newHeight, UndefinedFilter,
                                     BLUR_OF_RESIZE exception));
        });
    // The image and the exception have to go before the library itself is shut down.
    DestroyImage(magick);
    DestroyExceptionInfo(exception);
    MagickCoreTerminus();
    return good;
}

static bool Compare() {
    const Ref<Image> picture = MakePicture();
    bool good = ComparePng(*picture);
    good &= CompareJpeg(*picture);
    good &= CompareScaling(*picture);
    return good;
}

}  // namespace Core::Imaging

int main() {
    return Core::Imaging::Compare() ? EXIT_SUCCESS : EXIT_FAILURE;
}
