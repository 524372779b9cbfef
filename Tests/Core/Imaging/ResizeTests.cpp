/*
 * Shrinks and grows tiny pictures and compares the results with averages worked out by hand.
 * ResizeBytes averages the bytes as they are, while ResizeBgra averages colours as light.
 */
#include "Core/Imaging/Resize.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace Core::Imaging {

TEST(ResizeTests, AveragesWhatAPixelCovers) {
    // Halves round up: the second block gives 10 / 4 = 2.5 and so 3. With three pixels on two,
    // each target covers one and a half: (30 + 60 / 2) / 1.5 = 40. When one side grows nothing is
    // averaged, so the row 1 2 3 4 becomes 1 3.
    const struct {
        const char* what;
        uint32_t sourceWidth, sourceHeight, width, height, channels;
        std::vector<uint8_t> source, expected;
    } cases[] = {
        {"blocks", 4, 2, 2, 1, 1, {10, 20, 1, 2, 30, 40, 3, 4}, {25, 3}},
        {"parts of a pixel", 3, 1, 2, 1, 1, {30, 60, 90}, {40, 80}},
        {"two channels", 2, 2, 1, 2, 2, {0, 8, 2, 10, 4, 12, 6, 14}, {1, 9, 5, 13}},
        {"three channels", 2, 1, 1, 1, 3, {0, 10, 20, 2, 12, 255}, {1, 11, 138}},
        {"four channels", 1, 2, 1, 1, 4, {0, 1, 2, 255, 4, 5, 6, 255}, {2, 3, 4, 255}},
        {"same size", 2, 1, 2, 1, 1, {7, 9}, {7, 9}},
        {"one side grows", 4, 2, 2, 4, 1, {1, 2, 3, 4, 5, 6, 7, 8}, {1, 3, 1, 3, 5, 7, 5, 7}},
        {"both grow", 1, 1, 2, 2, 3, {1, 2, 3}, {1, 2, 3, 1, 2, 3, 1, 2, 3, 1, 2, 3}},
    };
    for (const auto& test : cases) {
        std::vector<uint8_t> target(test.width * test.height * test.channels);
        ResizeBytes(test.source.data(), test.sourceWidth, test.sourceHeight, target.data(),
                    test.width, test.height, test.channels);
        EXPECT_EQ(target, test.expected) << test.what;
    }
}

TEST(ResizeTests, MixesColoursAsLight) {
    const uint32_t blackAndWhite[] = {0x00000000, 0xFFFFFFFF};
    uint32_t grey;
    ResizeBgra(blackAndWhite, 2, 1, &grey, 1, 1);
    // Half the light is 0xBC in sRGB, not 0x80. Alpha is averaged as a plain number and does not
    // weight the colour, or the transparent black would leave pure white.
    EXPECT_EQ(grey, 0x80BCBCBC);

    // Every colour stays itself, also where many pixels are added up.
    std::vector<uint32_t> source(3000 * 100), target(7 * 3);
    for (uint32_t value = 0; value < 256; value += 15) {
        std::fill(source.begin(), source.end(), value * 0x01010101);
        ResizeBgra(source.data(), 3000, 100, target.data(), 7, 3);
        EXPECT_EQ(target, std::vector(7 * 3, value * 0x01010101));
    }
}

}  // namespace Core::Imaging
