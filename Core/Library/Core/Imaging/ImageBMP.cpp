/*
 * Appends an uncompressed BMP file to a buffer: a header, then the rows from the lowest up, three
 * bytes a pixel. The size is worked out first and the buffer grown once, so the loops can write
 * through a plain pointer. What the buffer held before stays in front.
 */
#include "Core/Imaging/ImageBMP.h"

#include <cstring>
#include <new>

namespace Core::Imaging::ImageBMP {

namespace {

// Unpacked, two bytes would follow the magic and shift the fields after it.
struct [[gnu::packed]] Header {
    char magic[2] = {'B', 'M'};
    uint32_t fileSize;
    uint32_t reserved = 0;
    uint32_t pixelsAt = sizeof(Header);
    uint32_t infoSize = 40;
    uint32_t width, height;  // a positive height: the lowest row comes first
    uint16_t planes = 1;
    uint16_t bitsPerPixel = 24;
    uint32_t unused[6] = {};  // compression, size, resolution, palette
};
static_assert(sizeof(Header) == 54);

}  // namespace

bool Encode(const Image& image, Types::Collections::ValBuffer<uint8_t>& output) {
    const uint32_t* const pixels = image.GetBgraPixels();
    if (!pixels)
        return false;
    // A width of 5 gives 15 bytes and 5 % 4 = 1 of padding, so 16.
    const uint32_t padding = image.width % 4;  // rows start at multiples of 4
    Header header;
    header.fileSize = sizeof header + (3 * image.width + padding) * image.height;
    header.width = image.width;
    header.height = image.height;
    const uint32_t start = output.GetCount();
    try {
        output.SetCount(start + header.fileSize);
    } catch (const std::bad_alloc&) {
        return false;
    }
    uint8_t* target = output.GetData() + start;
    std::memcpy(target, &header, sizeof header);
    target += sizeof header;
    for (uint32_t row = image.height; row-- > 0;) {
        for (uint32_t column = 0; column < image.width; ++column) {
            // Blue, green and red; alpha, the fourth byte, is left out.
            std::memcpy(target, &pixels[size_t{row} * image.width + column], 3);
            target += 3;
        }
        std::memset(target, 0, padding);
        target += padding;
    }
    return true;
}

}  // namespace Core::Imaging::ImageBMP
