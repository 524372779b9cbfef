/*
 * Creates small images, writes to them, and compares pixels, revision and identifier with values
 * worked out by hand. Pixels come from eight-bit writers, encoded pictures or the block trees of
 * old projects, and GetPixels copies them out for comparison. Image data is followed from decoding
 * through serialising and back, which must keep the identifier. The table of old projects builds
 * each tree from child blocks and states either the pixels or that nothing is returned.
 */
#include "Core/Imaging/Image.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/IO/Buffer.h"
#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Imaging/ScaledImageSet.h"
#include "Support/BlockTreeBytes.h"
#include "Support/PngBytes.h"
#include "Support/PrintString.h"

namespace Core::Imaging {

using Types::Ref;
using Types::String;
using Types::Uuid;

namespace {

std::vector<uint32_t> GetPixels(const Ref<Image>& image) {
    return {image->GetBgraPixels(), image->GetBgraPixels() + image->width * image->height};
}

// Least significant byte first, so 100 becomes the bytes 100, 0, 0, 0.
std::string MakeNumber(uint32_t value) {
    return {char(value), char(value >> 8), char(value >> 16), char(value >> 24)};
}

}  // namespace

TEST(ImageTests, RefusesSizesThatNoPictureHas) {
    // At four bytes a pixel, 16384 x 16384 is exactly 1 GiB and still accepted. In 32 bits the
    // byte count of 0x40000001 x 1 wraps to 4 and the pixel count of the last pair to 1, so a
    // check on the wrapped product would let them pass.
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
    // The block starts in column 1, so its third column and third row fall outside the 3 x 2
    // image. The stride counts pixels: 4 steps over the 9s.
    image->WritePixels(1, source, 3, 3, 4);
    EXPECT_EQ(GetPixels(image), (std::vector<uint32_t>{0, 1, 2, 0, 4, 5}));
    // The first argument is a column, not an index: 3 lies beyond the right edge, so nothing
    // reaches the second row.
    image->WritePixels(3, source, 3, 3, 4);
    EXPECT_EQ(GetPixels(image), (std::vector<uint32_t>{0, 1, 2, 0, 4, 5}));
    image->WritePixels(0, source, 1, 1, 4);
    EXPECT_EQ(GetPixels(image), (std::vector<uint32_t>{1, 1, 2, 0, 4, 5}));
}

TEST(ImageTests, FillsItselfWithTheNearestPixels) {
    const uint32_t source[] = {1, 2, 9,  //
                               3, 4, 9};
    const Ref<Image> image = Image::Create({}, 4, 1);
    const uint32_t before = image->revision;
    // Here the stride is in bytes, 12 for three pixels. Four target columns over two source
    // columns take 0, 0, 1, 1, and alpha becomes 0xFF.
    image->CopyScaledFrom(source, 2, 2, 12);
    EXPECT_NE(image->revision, before);
    EXPECT_EQ(GetPixels(image), (std::vector{0xFF000001, 0xFF000001, 0xFF000002, 0xFF000002}));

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
    // A refused write must not count as a revision, and all 8 bytes of the one pixel stay zero.
    EXPECT_EQ(image->revision, 0u);
    EXPECT_EQ(std::count(image->GetPixels(), image->GetPixels() + 8, 0), 8);
}

TEST(ImageTests, GivesBackTheDataItWasMadeFrom) {
    const std::string png = MakePng(1, 1, 8, 6, {"\0\1\2\3\4", 5});
    const Uuid identifier = Uuid::CreateRandom();
    const std::span bytes(reinterpret_cast<const uint8_t*>(png.data()), png.size());
    const Ref<ImageData> kept = Image::DecodeWithId(identifier, bytes, true, true)->GetImageData();
    EXPECT_EQ(kept->identifier, identifier);
    EXPECT_TRUE(kept->keepAlpha);
    EXPECT_TRUE(std::equal(kept->bytes.begin(), kept->bytes.end(), bytes.begin(), bytes.end()));
    EXPECT_EQ(Image::CreateFromImageData(kept, true)->GetImageData(), kept);

    // Else the pixels are encoded anew.
    const Ref<Image> image = Image::CreateFromImageData(kept, false);
    IO::Buffer stream;
    IO::MemoryStreamWriter writer(stream);
    ASSERT_TRUE(image->Serialise(writer));
    IO::StreamingContext context;
    IO::MemoryStreamReader reader(stream.data, stream.length);
    const Ref<ImageData> made = ImageData::Deserialise(context, reader);
    ASSERT_TRUE(made);
    EXPECT_NE(made, kept);
    EXPECT_EQ(made->identifier, identifier);
    EXPECT_EQ(GetPixels(Image::CreateFromImageData(made, false)), GetPixels(image));
    // Without an identifier of its own, the image data takes one from the encoded bytes.
    image->identifier = {};
    EXPECT_EQ(image->GetImageData()->identifier,
              ImageData::MakeContentId({made->bytes.begin(), made->bytes.end()}, true));
}

TEST(ImageTests, ReadsThePicturesOfOldProjects) {
    const auto make = [](const char* name, const std::string& payload) {
        return MakeBlockTree(name, payload);
    };
    // Data with embedded zeros needs an explicit length at the caller, because a plain literal
    // would end at the first zero.
    const auto compressed = [&](uint32_t method, const std::string& data) {
        return std::vector{make("CT", MakeNumber(method)), make("CD", data)};
    };
    const std::string png = MakePng(1, 1, 8, 2, {"\0\1\2\3", 4});
    const std::string identifier(16, 'i');
    // The palette starts with its count, where 0 stands for 256, then holds four bytes a colour,
    // the fourth unused. Two colours take two bits an index: 0x60 reads 01, 10, 00, 00. The top
    // bit is dropped, so 10 means colour 0, and the fifth pixel finds no bits left and stays 0.
    std::string manyColors(1, 0), fewBits("\2ABCDabcd\x60", 10);
    for (int i = 0; i < 256; ++i)
        manyColors += {char(i), 0, 0, 0};
    manyColors += "\x01\xFF\xC0";  // nine bits each: 3, then 255 with a first bit too many
    const String rawError = U"Legacy raw ABGR image data deserialisation.";
    const String compressedError = U"Legacy compressed image data deserialisation.";
    // In method 100 three bytes are a colour, and 0 followed by a count repeats the last one, at
    // first black. A count of 0 announces a colour that itself starts with 0. So "runs" reads 0 0
    // as that sign, then the colour 00 00 10, then 20 01 02, then a run of 9 that is cut to the
    // two pixels left.
    const struct {
        const char* what;
        uint32_t width, height;
        std::vector<std::string> children;
        std::vector<uint32_t> pixels;  // none: refused
        String error;
    } cases[] = {
        {"raw", 2, 1, {make("RGBA", "\1\2\3\4\5\6\7\x08")}, {0x04010203, 0x08050607}, {}},
        {"raw, cut off", 2, 1, {make("RGBA", "\1\2\3\4\5\6\7")}, {}, rawError},
        {"raw, size wraps", 0x40000001, 1, {make("RGBA", "\1\2\3\4")}, {}, rawError},
        {"palette of two",
         5,
         1,
         compressed(1, fewBits),
         {0xFF616263, 0xFF414243, 0xFF414243, 0xFF414243, 0},
         {}},
        {"palette of 256", 2, 1, compressed(1, manyColors), {0xFF030000, 0xFFFF0000}, {}},
        {"run of black",
         4,
         1,
         compressed(100, {"\0\3", 2}),
         {0xFF000000, 0xFF000000, 0xFF000000, 0},
         {}},
        {"runs",
         2,
         2,
         compressed(100, {"\0\0\0\0\x10\x20\1\2\0\x09", 10}),
         {0xFF000010, 0xFF200102, 0xFF200102, 0xFF200102},
         {}},
        {"literal cut off", 1, 1, compressed(100, "\1\2"), {0}, {}},
        {"other compression", 1, 1, compressed(2, "\1\2"), {}, compressedError},
        {"compressed, no size", 0, 1, compressed(100, "\1\2"), {}, compressedError},
        {"encoded", 1, 1, {make("SD", png), make("I", identifier)}, {0xFF010203}, {}},
        {"encoded, damaged",
         1,
         1,
         {make("SD", "PNG"), make("I", identifier)},
         {},
         U"Image deserialisation."},
        {"encoded, no identifier", 1, 1, {make("SD", png)}, {}, {}},
    };
    for (const auto& [what, width, height, extra, pixels, error] : cases) {
        SCOPED_TRACE(what);
        std::vector children{make("W", MakeNumber(width)), make("H", MakeNumber(height))};
        children.insert(children.end(), extra.begin(), extra.end());
        const std::string bytes = MakeBlockTree("Image", {}, children);
        const auto tree = IO::BlockTree::ReadFromMemory(bytes.data(), uint32_t(bytes.size()));
        IO::StreamingContext context;
        // The tree is called Image, so this finds nothing, which must leave the context without an
        // error.
        EXPECT_FALSE(Image::Deserialise(context, *tree, U"Picture"));
        EXPECT_FALSE(context.HasFailed());
        const Ref<Image> image = Image::Deserialise(context, *tree, U"Image");
        // A refusal need not leave a message: encoded data without an identifier yields no image
        // and an empty message.
        EXPECT_EQ(context.GetMessage(), error);
        ASSERT_EQ(bool(image), !pixels.empty());
        if (image) {
            EXPECT_EQ(GetPixels(image), pixels);
            EXPECT_FALSE(image->hasAlpha);
            EXPECT_FALSE(image->identifier.IsNil());
        }
    }
}

TEST(ImageTests, KeepsScaledCopies) {
    const Ref<Image> source = Image::Create({}, 4, 4);
    const Ref<ScaledImageSet> set = ScaledImageSet::Create(source);
    EXPECT_EQ(set->GetImageForSize(4, 4), source);
    const Ref<Image> small = set->GetImageForSize(2, 3);
    ASSERT_TRUE(small);
    EXPECT_EQ(small->width, 2u);
    EXPECT_EQ(small->height, 3u);
    EXPECT_NE(small->identifier, source->identifier);
    EXPECT_EQ(set->GetImageForSize(2, 3), small);
    EXPECT_FALSE(set->GetImageForSize(0, 3));
    const Ref<Image> deep = Image::Create({}, 4, 4, false, PixelFormat::RgbaHalf);
    EXPECT_FALSE(ScaledImageSet::Create(deep)->GetImageForSize(2, 2));
}

}  // namespace Core::Imaging
