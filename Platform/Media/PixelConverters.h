#pragma once

#include <cstddef>
#include <cstdint>

namespace Platform::Media {

// Turn what cameras deliver into rows of blue, green, red and an unused byte. Strides are in bytes
// and may be negative. Colours are those of ITU-R BT.601 with limited range. Odd sizes are fine:
// the last column or row then has its colour for itself.
using PixelConverter = void (*)(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
                                ptrdiff_t sourceStride, uint32_t width, uint32_t height);

void CopyRgb32(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
               ptrdiff_t sourceStride, uint32_t width, uint32_t height);
// Blue, green, red.
void ConvertRgb24ToBgra(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
                        ptrdiff_t sourceStride, uint32_t width, uint32_t height);
// Y0, U, Y1, V for two pixels.
void ConvertYuy2ToBgra(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
                       ptrdiff_t sourceStride, uint32_t width, uint32_t height);
// All rows of Y, then rows of U, V for two by two pixels.
void ConvertNv12ToBgra(uint8_t* target, ptrdiff_t targetStride, const uint8_t* source,
                       ptrdiff_t sourceStride, uint32_t width, uint32_t height);

}  // namespace Platform::Media
