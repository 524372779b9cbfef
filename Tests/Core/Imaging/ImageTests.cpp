#include "Core/Imaging/Image.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

namespace Core::Imaging {

using Types::Ref;
using Types::Uuid;

TEST(ImageTests, RefusesSizesThatNoPictureHas) {
    const struct {
        uint32_t width, height;
    } sizes[] = {{0, 1}, {1, 0}, {0x40000001, 1}, {16385, 16384}, {0xFFFFFFFF, 0xFFFFFFFF}};
    for (const auto& [width, height] : sizes)
        EXPECT_FALSE(Image::Create({}, width, height)) << width << " x " << height;
    EXPECT_TRUE(Image::Create({}, 16384, 16384));
}

TEST(ImageTests, WritesBlocksAsFarAsTheyFit) {
    const uint32_t source[] = {1, 2, 3, 9,  //
                               4, 5, 6, 9,  //
                               7, 8, 9, 9};
    const Ref<Image> image = Image::Create({}, 3, 2);
    const auto getPixels = [&] {
        return std::vector(image->GetBgraPixels(), image->GetBgraPixels() + 6);
    };
    image->WritePixels(1, source, 3, 3, 4);
    EXPECT_EQ(getPixels(), (std::vector<uint32_t>{0, 1, 2, 0, 4, 5}));
    image->WritePixels(3, source, 3, 3, 4);
    EXPECT_EQ(getPixels(), (std::vector<uint32_t>{0, 1, 2, 0, 4, 5}));
    image->WritePixels(0, source, 1, 1, 4);
    EXPECT_EQ(getPixels(), (std::vector<uint32_t>{1, 1, 2, 0, 4, 5}));
}

TEST(ImageTests, FillsItselfWithTheNearestPixels) {
    const uint32_t source[] = {1, 2, 9,  //
                               3, 4, 9};
    const Ref<Image> image = Image::Create({}, 4, 1);
    const uint32_t before = image->revision;
    image->CopyScaledFrom(source, 2, 2, 12);
    EXPECT_NE(image->revision, before);
    EXPECT_EQ(std::vector(image->GetBgraPixels(), image->GetBgraPixels() + 4),
              (std::vector{0xFF000001, 0xFF000001, 0xFF000002, 0xFF000002}));

    // Rounding errors lead 8,250 steps of 1920 / 8250 past the last pixel.
    const std::vector<uint32_t> row(1920, 5);
    const Ref<Image> wide = Image::Create({}, 8250, 1);
    wide->CopyScaledFrom(row.data(), 1920, 1, 1920 * 4);
    EXPECT_EQ(std::count(wide->GetBgraPixels(), wide->GetBgraPixels() + 8250, 0xFF000005), 8250);
}

TEST(ImageTests, KeepsHalfFloatPixelsFromEightBitWriters) {
    const uint32_t source[] = {1};
    const Ref<Image> image = Image::Create({}, 1, 1, false, PixelFormat::RgbaHalf);
    image->WritePixels(0, source, 1, 1, 1);
    image->CopyScaledFrom(source, 1, 1, 4);
    EXPECT_EQ(image->revision, 0u);
    EXPECT_EQ(std::count(image->GetPixels(), image->GetPixels() + 8, 0), 8);
}

}  // namespace Core::Imaging
