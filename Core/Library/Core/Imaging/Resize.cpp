/*
 * Scales pictures of packed bytes by one of two methods, which both entry points choose between by
 * comparing the sizes. When a side grows, whole source pixels are copied. Otherwise an
 * AreaResampler works out once which source columns each target column covers, then goes down the
 * target rows and adds up weighted pixels. Its read and write callbacks decide what is averaged:
 * plain bytes, or colours converted to linear light and back. Write callbacks move the target
 * pointer on themselves, so they rely on being called in row order.
 */
#include "Core/Imaging/Resize.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstring>
#include <vector>

#include "Core/Assert.h"
#include "Core/Types/Color.h"

namespace Core::Imaging {

using Types::Color;

namespace {

template <size_t channels>
using Sums = std::array<float, channels>;

// Which source pixels a target pixel covers, and how much of each:
//
//   source   |   0   |   1   |   2   |
//   target   |     0     |     1     |     weights 1, 1/2 and 1/2, 1
class AreaResampler {
public:
    // Neighbouring source pixels from first on, with one weight for each.
    struct Span {
        uint32_t first;
        std::vector<float> weights;
    };

    AreaResampler(uint32_t sourceWidth, uint32_t sourceHeight, uint32_t width, uint32_t height)
        : sourceWidth(sourceWidth), sourceHeight(sourceHeight), height(height), columns(width) {
        // The share of one source pixel in a target pixel, so that all weights of an average add
        // up to 1. It goes into the column weights alone, and rows are computed with a scale of 1.
        // From 3x3 to 2x2 it is 1 / 2.25, or 0.444: columns weigh 0.444 and 0.222, rows 1 and 0.5,
        // and 0.667 * 1.5 is 1.
        const auto scale =
            float(1 / ((double(sourceHeight) / height) * (double(sourceWidth) / width)));
        for (uint32_t column = 0; column < width; ++column)
            ComputeSpan(column, sourceWidth, width, scale, columns[column]);
    }

    // Read turns a source pixel into its channels, write stores the averages as the next target
    // pixel.
    template <size_t channels, typename Read, typename Write>
    void Run(const uint8_t* source, Read read, Write write) const {
        // Reused for every target row, so that its weights keep their memory.
        Span rows;
        std::vector<Sums<channels>> sums(columns.size());
        for (uint32_t row = 0; row < height; ++row) {
            ComputeSpan(row, sourceHeight, height, 1, rows);
            std::fill(sums.begin(), sums.end(), Sums<channels>{});
            const uint8_t* pixels = source + size_t{rows.first} * sourceWidth * channels;
            for (const float rowWeight : rows.weights) {
                for (size_t column = 0; column < columns.size(); ++column) {
                    const Span& span = columns[column];
                    const uint8_t* pixel = pixels + size_t{span.first} * channels;
                    // Each source row is summed across first and weighted by its row once, not at
                    // every pixel.
                    Sums<channels> sum{};
                    for (const float weight : span.weights) {
                        const Sums<channels> values = read(pixel);
                        for (size_t i = 0; i < channels; ++i)
                            sum[i] += values[i] * weight;
                        pixel += channels;
                    }
                    for (size_t i = 0; i < channels; ++i)
                        sums[column][i] += sum[i] * rowWeight;
                }
                // A source row on the border of two target rows is read for both, as each target
                // row starts again from its own first row.
                pixels += size_t{sourceWidth} * channels;
            }
            for (const Sums<channels>& sum : sums)
                write(sum);
        }
    }

private:
    // The products need 64 bits: index * sourceCount can pass 32 bits when both sides are large,
    // such as 65536 * 65536.
    static void ComputeSpan(uint64_t index, uint64_t sourceCount, uint64_t count, float scale,
                            Span& span) {
        // In units of 1 / count of a source pixel.
        const uint64_t begin = index * sourceCount, end = begin + sourceCount;
        span.first = uint32_t(begin / count);
        span.weights.clear();
        // Stops before a pixel that only touches the end. The last target pixel ends at count *
        // sourceCount, so no index reaches sourceCount and nothing is read past the source.
        for (uint64_t i = span.first; i * count < end; ++i) {
            const uint64_t covered = std::min(end, (i + 1) * count) - std::max(begin, i * count);
            span.weights.push_back(float(covered) / float(count) * scale);
        }
    }

    uint32_t sourceWidth, sourceHeight, height;
    std::vector<Span> columns;
};

// Rounds to the nearest byte, 127.5 to 128. The limit catches sums that rounding of the weights
// has lifted above 255; values must not be negative.
uint8_t ToByte(float value) {
    return uint8_t(std::min(value + 0.5f, 255.f));
}

template <size_t channels>
void TakeNearest(const uint8_t* source, uint32_t sourceWidth, uint32_t sourceHeight,
                 uint8_t* target, uint32_t width, uint32_t height) {
    // Takes the source pixel under the near edge of the target pixel: from 2 to 4 pixels the
    // indices are 0, 0, 1, 1. The limit keeps float rounding from reaching sourceCount, which must
    // be at least 1.
    const auto getNearest = [](uint32_t index, uint32_t count, uint32_t sourceCount) {
        return std::min(uint32_t(float(index) / float(count) * float(sourceCount)),
                        sourceCount - 1);
    };
    // Byte offsets within a source row, the same for all rows.
    std::vector<size_t> columns(width);
    for (uint32_t column = 0; column < width; ++column)
        columns[column] = size_t{getNearest(column, width, sourceWidth)} * channels;
    for (uint32_t row = 0; row < height; ++row) {
        const uint8_t* const pixels =
            source + size_t{getNearest(row, height, sourceHeight)} * sourceWidth * channels;
        for (const size_t column : columns) {
            std::memcpy(target, pixels + column, channels);
            target += channels;
        }
    }
}

template <size_t channels>
void Resize(const uint8_t* source, uint32_t sourceWidth, uint32_t sourceHeight, uint8_t* target,
            uint32_t width, uint32_t height) {
    // One growing side is enough: from 4x4 to 8x2 the rows are picked too, not averaged.
    if (sourceWidth < width || sourceHeight < height) {
        TakeNearest<channels>(source, sourceWidth, sourceHeight, target, width, height);
        return;
    }
    AreaResampler(sourceWidth, sourceHeight, width, height)
        .Run<channels>(
            source,
            [](const uint8_t* pixel) {
                Sums<channels> values;
                std::copy_n(pixel, channels, values.begin());
                return values;
            },
            [&](const Sums<channels>& sum) {
                // The transform returns the end of what it wrote, which is where the next pixel
                // goes.
                target = std::transform(sum.begin(), sum.end(), target, ToByte);
            });
}

}  // namespace

void ResizeBgra(const uint32_t* source, uint32_t sourceWidth, uint32_t sourceHeight,
                uint32_t* target, uint32_t width, uint32_t height) {
    const auto* sourceBytes = reinterpret_cast<const uint8_t*>(source);
    auto* targetBytes = reinterpret_cast<uint8_t*>(target);
    // Copied pixels are not mixed, so they need no way through linear light.
    if (sourceWidth < width || sourceHeight < height) {
        TakeNearest<4>(sourceBytes, sourceWidth, sourceHeight, targetBytes, width, height);
        return;
    }
    const std::array<float, 256>& toLinear = Color::SrgbToLinearTable();
    AreaResampler(sourceWidth, sourceHeight, width, height)
        .Run<4>(
            sourceBytes,
            [&](const uint8_t* pixel) {
                // The fourth byte skips the table and is averaged in its own range, which is why
                // it alone is not multiplied by 255 when written.
                return Sums<4>{toLinear[pixel[0]], toLinear[pixel[1]], toLinear[pixel[2]],
                               float(pixel[3])};
            },
            [&](const Sums<4>& sum) {
                const auto color = Color::LinearToSrgb({sum[0], sum[1], sum[2]});
                *targetBytes++ = ToByte(color.x * 255);
                *targetBytes++ = ToByte(color.y * 255);
                *targetBytes++ = ToByte(color.z * 255);
                *targetBytes++ = ToByte(sum[3]);
            });
}

void ResizeBytes(const uint8_t* source, uint32_t sourceWidth, uint32_t sourceHeight,
                 uint8_t* target, uint32_t width, uint32_t height, uint32_t channelCount) {
    // Turns the channel count into a template argument, so that the inner loops have a fixed
    // length.
    const auto resize = [&]<size_t channels>() {
        Resize<channels>(source, sourceWidth, sourceHeight, target, width, height);
    };
    switch (channelCount) {
        case 1:
            return resize.operator()<1>();
        case 2:
            return resize.operator()<2>();
        case 3:
            return resize.operator()<3>();
        case 4:
            return resize.operator()<4>();
        default:
            CORE_ASSERT("Core/Library/Core/Imaging/Image", false);
    }
}

}  // namespace Core::Imaging
