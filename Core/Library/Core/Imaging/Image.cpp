#include "Core/Imaging/Image.h"

#include <algorithm>
#include <new>
#include <utility>
#include <vector>

namespace Core::Imaging {

using Types::Ref;
using Types::Uuid;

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
    PixelBuffer pixels(static_cast<uint8_t*>(std::calloc(size_t{width} * height, pixelSize)));
    if (!pixels)
        return nullptr;
    return new Image(identifier, width, height, hasAlpha, format, std::move(pixels));
}

void Image::WritePixels(uint32_t firstColumn, const uint32_t* source, uint32_t columnCount,
                        uint32_t rowCount, uint32_t stride) {
    uint32_t* const target = GetBgraPixels();
    if (!target)
        return;
    ++revision;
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
        const uint32_t* const pixels = source + size_t{row} * (stride / 4);
        for (const uint32_t column : columns)
            *target++ = pixels[column] | 0xFF000000;
    }
}

}  // namespace Core::Imaging
