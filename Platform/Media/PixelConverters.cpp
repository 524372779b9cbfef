/*
 * Turns camera images in four layouts into 32-bit pixels. Each converter hands ConvertRows a
 * lambda for one row, and ConvertRows moves through both images by their own strides; the YUV
 * layouts get their colours through Pair. The picture must have its size and memory beforehand, as
 * nothing here allocates.
 */
#include "Platform/Media/PixelConverters.h"

#include <algorithm>
#include <cstring>

namespace Platform::Media {

namespace {

// Calls convert(pixels, source, row) for each row.
template <typename Convert>
void ConvertRows(Picture& picture, const uint8_t* source, ptrdiff_t stride, Convert convert) {
    uint32_t* pixels = picture.pixels.get();
    for (uint32_t row = 0; row < picture.height; ++row) {
        convert(pixels, source, row);
        pixels += picture.stride / 4;
        source += stride;
    }
}

// The pixels of a pair that shares U and V.
class Pair {
public:
    // The factors are scaled by 256, and the added 128 makes the later shift round to the nearest
    // value. The shares of U and V are worked out once for the pixels that have them in common.
    Pair(int u, int v)
        : red(409 * (v - 128) + 128),
          green(-100 * (u - 128) - 208 * (v - 128) + 128),
          blue(516 * (u - 128) + 128) {}

    uint32_t GetPixel(int y) const {
        // For y = 235 and u = v = 128, each channel is 298 * 219 + 128 = 65390, and 65390 >> 8 =
        // 255. Strong colours can leave the range from 0 to 255, hence the clamp.
        const int c = 298 * (y - 16);
        const auto clip = [](int value) { return std::clamp(value >> 8, 0, 255); };
        return clip(c + blue) | clip(c + green) << 8 | clip(c + red) << 16;
    }

private:
    const int red, green, blue;
};

}  // namespace

void CopyRgb32(Picture& picture, const uint8_t* source, ptrdiff_t stride) {
    ConvertRows(picture, source, stride, [&](uint32_t* pixels, const uint8_t* bytes, uint32_t) {
        std::memcpy(pixels, bytes, size_t{picture.width} * 4);
    });
}

void ConvertRgb24ToBgra(Picture& picture, const uint8_t* source, ptrdiff_t stride) {
    const size_t width = picture.width;
    ConvertRows(picture, source, stride, [&](uint32_t* pixels, const uint8_t* bytes, uint32_t) {
        for (size_t i = 0; i < width; ++i)
            pixels[i] = 0xFF000000 | bytes[i * 3 + 2] << 16 | bytes[i * 3 + 1] << 8 | bytes[i * 3];
    });
}

void ConvertYuy2ToBgra(Picture& picture, const uint8_t* source, ptrdiff_t stride) {
    const size_t width = picture.width;
    ConvertRows(picture, source, stride, [&](uint32_t* pixels, const uint8_t* bytes, uint32_t) {
        for (size_t i = 0; i < width / 2; ++i) {
            const Pair pair(bytes[i * 4 + 1], bytes[i * 4 + 3]);
            pixels[i * 2] = pair.GetPixel(bytes[i * 4]);
            pixels[i * 2 + 1] = pair.GetPixel(bytes[i * 4 + 2]);
        }
        if (width % 2 > 0) {
            // With width 5 this is byte 8, where a third group starts: Y at 8, U at 9, V at 11.
            // The source row must therefore hold that group to its end.
            const uint8_t* const last = bytes + width * 2 - 2;
            pixels[width - 1] = Pair(last[1], last[3]).GetPixel(last[0]);
        }
    });
}

void ConvertNv12ToBgra(Picture& picture, const uint8_t* source, ptrdiff_t stride) {
    const size_t width = picture.width;
    const uint8_t* const colors = source + stride * static_cast<ptrdiff_t>(picture.height);
    ConvertRows(picture, source, stride, [&](uint32_t* pixels, const uint8_t* bytes, uint32_t row) {
        // Rows 0 and 1 both use colour row 0; with height 5, row 4 has colour row 2 to itself.
        const uint8_t* const pairs = colors + stride * (row / 2);
        for (size_t i = 0; i < width / 2; ++i) {
            const Pair pair(pairs[i * 2], pairs[i * 2 + 1]);
            pixels[i * 2] = pair.GetPixel(bytes[i * 2]);
            pixels[i * 2 + 1] = pair.GetPixel(bytes[i * 2 + 1]);
        }
        if (width % 2 > 0)
            pixels[width - 1] = Pair(pairs[width - 1], pairs[width]).GetPixel(bytes[width - 1]);
    });
}

}  // namespace Platform::Media
