#include "Platform/Media/PixelConverters.h"

#include <algorithm>
#include <cstring>

namespace Platform::Media {

namespace {

void WriteYuv(uint8_t* pixel, int y, int u, int v) {
    const int c = 298 * (y - 16) + 128;
    const int d = u - 128;
    const int e = v - 128;
    const auto clip = [](int value) {
        return static_cast<uint8_t>(std::clamp(value >> 8, 0, 255));
    };
    pixel[0] = clip(c + 516 * d);
    pixel[1] = clip(c - 100 * d - 208 * e);
    pixel[2] = clip(c + 409 * e);
    pixel[3] = 0;
}

}  // namespace

void CopyRgb32(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
               ptrdiff_t sourceStride, uint32_t width, uint32_t height) {
    for (ptrdiff_t row = 0; row < height; ++row)
        std::memcpy(target + row * targetStride, source + row * sourceStride, size_t{width} * 4);
}

void ConvertRgb24ToBgra(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
                        ptrdiff_t sourceStride, uint32_t width, uint32_t height) {
    for (ptrdiff_t row = 0; row < height; ++row) {
        uint8_t* pixel = target + row * targetStride;
        const uint8_t* bytes = source + row * sourceStride;
        for (uint32_t column = 0; column < width; ++column, pixel += 4, bytes += 3) {
            std::copy_n(bytes, 3, pixel);
            pixel[3] = 255;
        }
    }
}

void ConvertYuy2ToBgra(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
                       ptrdiff_t sourceStride, uint32_t width, uint32_t height) {
    for (ptrdiff_t row = 0; row < height; ++row) {
        uint8_t* const pixels = target + row * targetStride;
        const uint8_t* const bytes = source + row * sourceStride;
        for (size_t column = 0; column < width; ++column) {
            const uint8_t* const pair = bytes + column / 2 * 4;
            WriteYuv(pixels + column * 4, pair[column % 2 * 2], pair[1], pair[3]);
        }
    }
}

void ConvertNv12ToBgra(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
                       ptrdiff_t sourceStride, uint32_t width, uint32_t height) {
    const uint8_t* const colors = source + sourceStride * static_cast<ptrdiff_t>(height);
    for (ptrdiff_t row = 0; row < height; ++row) {
        uint8_t* const pixels = target + row * targetStride;
        const uint8_t* const bytes = source + row * sourceStride;
        for (size_t column = 0; column < width; ++column) {
            const uint8_t* const pair = colors + row / 2 * sourceStride + column / 2 * 2;
            WriteYuv(pixels + column * 4, bytes[column], pair[0], pair[1]);
        }
    }
}

}  // namespace Platform::Media
