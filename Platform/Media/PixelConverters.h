#pragma once

#include <cstddef>
#include <cstdint>

#include "Platform/Media/VideoSource.h"

namespace Platform::Media {

// Fill a picture with what a camera delivers, at the size that the picture has. The stride of the
// source is in bytes, and negative when its rows go upwards. Y, U and V are those of ITU-R BT.601
// with limited range; in odd sizes the last column or row has its U and V for itself.
using PixelConverter = void (*)(Picture& picture, const uint8_t* source, ptrdiff_t stride);

// Blue, green, red, any value.
void CopyRgb32(Picture& picture, const uint8_t* source, ptrdiff_t stride);
// Blue, green, red.
void ConvertRgb24ToBgra(Picture& picture, const uint8_t* source, ptrdiff_t stride);
// Y0, U, Y1, V for two pixels.
void ConvertYuy2ToBgra(Picture& picture, const uint8_t* source, ptrdiff_t stride);
// All rows of Y, then rows of U, V for two by two pixels.
void ConvertNv12ToBgra(Picture& picture, const uint8_t* source, ptrdiff_t stride);

}  // namespace Platform::Media
