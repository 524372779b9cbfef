/*
 * Gives a picture memory for a new size, and leaves it untouched when that fails.
 */
#include "Platform/Media/VideoSource.h"

#include <new>

namespace Platform::Media {

bool Picture::Resize(uint32_t newWidth, uint32_t newHeight) {
    if (width == newWidth && height == newHeight)
        return true;
    if (!IsSizeAllowed(newWidth, newHeight))
        return false;
    // Converters write whole vectors, past the last pixel of a row.
    constexpr uint32_t vector = 16;
    // Rounds up to a multiple of 16 pixels: a width of 1918 becomes 1920, which makes a stride of
    // 7680 bytes.
    const uint32_t rowLength = (newWidth + vector - 1) / vector * vector;
    std::unique_ptr<uint32_t[]> memory(new (std::nothrow)
                                           uint32_t[size_t{rowLength} * newHeight + vector]);
    if (!memory)
        return false;
    pixels = std::move(memory);
    width = newWidth;
    height = newHeight;
    stride = rowLength * 4;
    return true;
}

}  // namespace Platform::Media
