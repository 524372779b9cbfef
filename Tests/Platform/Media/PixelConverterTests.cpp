/*
 * Feeds hand-made source bytes to the converters and compares each pixel they leave in a small
 * Picture. The first test gives the two YUV layouts an odd width and height, the second gives the
 * RGB ones a negative stride.
 */
#include <gtest/gtest.h>

#include <vector>

#include "Platform/Media/PixelConverters.h"

using namespace Platform::Media;

// Black, white and red of ITU-R BT.601, in pictures whose last pixels have no neighbour.
TEST(PixelConverters, KnowColorsUpToTheLastPixel) {
    constexpr struct {
        uint8_t y, u, v;
        uint32_t pixel;
    } colors[] = {{16, 128, 128, 0}, {235, 128, 128, 0xFFFFFF}, {81, 90, 240, 0xFF0000}};
    Picture picture;
    ASSERT_TRUE(picture.Resize(3, 3));
    for (const auto& [y, u, v, pixel] : colors) {
        const std::vector<uint8_t> yuy2 = {y, u, y, v, y, u, y, v, y, u, y, v,
                                           y, u, y, v, y, u, y, v, y, u, y, v};
        // Three luma rows of 4 bytes, the last one padding, then two chroma rows, since 3 rows at
        // half height round up to 2.
        const std::vector<uint8_t> nv12 = {y, y, y, 0, y, y, y, 0, y, y,
                                           y, 0, u, v, u, v, u, v, u, v};
        const std::pair<PixelConverter, const std::vector<uint8_t>&> cases[] = {
            {ConvertYuy2ToBgra, yuy2}, {ConvertNv12ToBgra, nv12}};
        for (const auto& [convert, source] : cases) {
            // No expected colour is 1, so a pixel that a converter leaves out fails.
            std::fill_n(picture.pixels.get(), picture.stride / 4 * 3, 1);
            convert(picture, source.data(), convert == ConvertYuy2ToBgra ? 8 : 4);
            for (uint32_t i = 0; i < 9; ++i)
                EXPECT_EQ(picture.pixels[i / 3 * picture.stride / 4 + i % 3], pixel) << i;
        }
    }
}

TEST(PixelConverters, FollowRowsUpwards) {
    const uint8_t source[] = {1, 2, 3, 0, 4, 5, 6, 0};
    Picture picture;
    ASSERT_TRUE(picture.Resize(1, 2));
    for (const PixelConverter convert : {CopyRgb32, ConvertRgb24ToBgra}) {
        // Starting at the second source row and stepping back 4 bytes puts 4, 5, 6 into the first
        // picture row.
        convert(picture, source + 4, -4);
        EXPECT_EQ(picture.pixels[0] & 0xFFFFFF, 0x060504u);
        EXPECT_EQ(picture.pixels[picture.stride / 4] & 0xFFFFFF, 0x030201u);
    }
}
