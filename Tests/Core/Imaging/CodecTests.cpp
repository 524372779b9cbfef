/*
 * Sends pictures through the image codecs and checks pixels, refusals and the bytes written. Input
 * is partly built by hand, byte by byte or with libjpeg and OpenEXR directly, so that decoders are
 * tested on files our own encoders would not produce. Decode is the common way in and gives null
 * for what is refused. The later tests look at the Exif block and the log, and finally ask
 * external command line programs, which must be installed, about the files written.
 */
#include <gtest/gtest.h>

#include <ImfRgbaFile.h>

#include <algorithm>
#include <cstdio>  // jpeglib.h needs it
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include <jpeglib.h>

#include "Core/Imaging/ExifBuilder.h"
#include "Core/Imaging/Image.h"
#include "Core/Imaging/ImageAVIF.h"
#include "Core/Imaging/ImageEXR.h"
#include "Core/Imaging/ImageJPEG.h"
#include "Core/Imaging/ImagePNG.h"
#include "Core/Log.h"
#include "Core/Types/StringFormatter.h"
#include "Support/GuardedBytes.h"
#include "Support/PngBytes.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Core::Imaging {

using Types::Ref;
using Types::String;
using Bytes = Types::Collections::ValBuffer<uint8_t>;

namespace {

// The guarded bytes live until the end of this statement, so they outlast the decoding but not the
// returned image. A view with its length is taken because encoded files contain zeros.
Ref<Image> Decode(std::string_view file, bool keepAlpha = false) {
    return Image::CreateFromEncodedData(GuardedBytes(file.data(), file.size()).bytes, keepAlpha);
}

// Copies the pixels as 32-bit values, which requires four bytes per pixel and rows without gaps.
std::vector<uint32_t> GetPixels(const Image& image) {
    return {image.GetBgraPixels(), image.GetBgraPixels() + image.width * image.height};
}

// Smooth, with room for what JPEG loses.
Ref<Image> MakeGradient(uint32_t width, uint32_t height, bool hasAlpha = false) {
    // Each channel has to stay below 256, so width and height may be at most 128. The pixel at
    // (10, 5) gets red 20, green 10 and blue 15. With alpha, x is the alpha too, so the first
    // column is fully transparent and still has colours that a lossless format must keep.
    Ref<Image> image = Image::Create(Types::Uuid::CreateRandom(), width, height, hasAlpha);
    for (uint32_t y = 0; y < height; ++y)
        for (uint32_t x = 0; x < width; ++x)
            image->GetBgraPixels()[y * width + x] =
                (hasAlpha ? x : 255) << 24 | (x * 2) << 16 | (y * 2) << 8 | (x + y);
    return image;
}

// No start of a file is taken for the whole, and no damage does harm.
void ExpectDamageIsFound(const std::string& file) {
    // The rest means something only if the intact file decodes. A failure here leaves this helper,
    // not the test that called it.
    ASSERT_TRUE(Decode(file));
    // At most 100 places, whatever the size: 250 bytes give a step of 3. A file below 100 bytes is
    // tried at every byte. As place stays below the size, the cut file lacks at least one byte.
    for (size_t place = 0; place < file.size(); place += 1 + file.size() / 100) {
        EXPECT_FALSE(Decode(std::string_view(file).substr(0, place))) << place;
        std::string damaged = file;
        // Flips four bits, so the byte surely changes. The outcome is not checked, since some
        // damage still leaves a valid picture; the decoder just has to come back without touching
        // memory outside the file.
        damaged[place] ^= 0x55;
        Decode(damaged);
    }
}

}  // namespace

TEST(CodecTests, DecodesEveryKindOfPng) {
    // Two entries, 0x010203 and 0xFF8040. The palette cases store the index in the top two bits,
    // so 0x40 selects entry 1.
    const std::string palette = MakePngChunk("PLTE\x01\x02\x03\xFF\x80\x40");
    // The data depends on the colour type: one alpha byte for each palette entry, or the one grey
    // or colour that counts as transparent, in 16 bits per channel. It may contain zeros, so
    // callers pass strings with a length.
    const auto transparent = [](const std::string& data) { return MakePngChunk("tRNS" + data); };
    const struct {
        const char* what;
        // Every row of pixel data starts with a filter byte, which is the leading zero in each
        // case.
        std::string file;
        // Red with alpha 0x80 over white keeps red at 255, while green and blue become 255 - 128 =
        // 127, hence 0xFFFF7F7F. With alpha kept, the colour stays as stored, even under an alpha
        // of 0.
        uint32_t overWhite, withAlpha;  // the first pixel; 0 when refused
        bool hasAlpha;
    } cases[] = {
        {"grey", MakePng(1, 1, 8, 0, {"\0\x80", 2}), 0xFF808080, 0xFF808080, false},
        {"two greys", MakePng(1, 1, 1, 0, {"\0\x80", 2}), 0xFFFFFFFF, 0xFFFFFFFF, false},
        {"colour", MakePng(1, 1, 8, 2, {"\0\1\2\3", 4}), 0xFF010203, 0xFF010203, false},
        // Scaled, where cutting off would give 0x00, 0x01 and 0xFE.
        {"16 bits", MakePng(1, 1, 16, 2, {"\0\x00\xFF\x01\xC0\xFE\x00", 7}), 0xFF0102FD, 0xFF0102FD,
         false},
        {"palette", MakePng(1, 1, 2, 3, {"\0\x40", 2}, palette), 0xFFFF8040, 0xFFFF8040, false},
        {"transparent palette",
         MakePng(1, 1, 2, 3, {"\0\x40", 2}, palette + transparent({"\xFF\0", 2})), 0xFFFFFFFF,
         0x00FF8040, true},
        {"transparent colour",
         MakePng(1, 1, 8, 2, {"\0\1\2\3", 4}, transparent({"\0\1\0\2\0\3", 6})), 0xFFFFFFFF,
         0x00010203, true},
        {"alpha", MakePng(1, 1, 8, 6, {"\0\xFF\0\0\x80", 5}), 0xFFFF7F7F, 0x80FF0000, true},
        {"grey and alpha", MakePng(1, 1, 8, 4, {"\0\0\x80", 3}), 0xFF7F7F7F, 0, false},
        {"transparent grey", MakePng(1, 1, 8, 0, {"\0\x80", 2}, transparent({"\0\x80", 2})),
         0xFFFFFFFF, 0, false},
    };
    for (const auto& [what, file, overWhite, withAlpha, hasAlpha] : cases) {
        SCOPED_TRACE(what);
        const Ref<Image> opaque = Decode(file);
        ASSERT_TRUE(opaque);
        EXPECT_EQ(*opaque->GetBgraPixels(), overWhite);
        EXPECT_FALSE(opaque->hasAlpha);
        const Ref<Image> image = Decode(file, true);
        // Grey pictures with transparency are refused when alpha is to be kept, though they decode
        // over white.
        ASSERT_EQ(bool(image), withAlpha != 0);
        if (image) {
            EXPECT_EQ(*image->GetBgraPixels(), withAlpha);
            EXPECT_EQ(image->hasAlpha, hasAlpha);
        }
    }
}

TEST(CodecTests, ReadsJpegFilesForPrint) {
    constexpr uint8_t inks[] = {0, 128, 255, 51};  // cyan, magenta, yellow, black
    for (const bool inverted : {false, true}) {
        uint8_t pixel[4];
        // Files with an Adobe marker store the inks inverted, so both rounds describe the same
        // colour and must give the same pixel.
        std::transform(inks, std::end(inks), pixel,
                       [&](uint8_t ink) { return inverted ? 255 - ink : ink; });
        JSAMPROW row = pixel;
        jpeg_error_mgr errors;
        jpeg_compress_struct encoder;
        // libjpeg reports through this structure, so it has to be set before the encoder is
        // created.
        encoder.err = jpeg_std_error(&errors);
        jpeg_create_compress(&encoder);
        // A null pointer makes libjpeg allocate the output itself; the caller then has to release
        // it with free.
        uint8_t* file = nullptr;
        unsigned long size = 0;
        jpeg_mem_dest(&encoder, &file, &size);
        encoder.image_width = encoder.image_height = 1;
        encoder.input_components = 4;
        encoder.in_color_space = JCS_CMYK;
        // Derives its settings from the input colour space, so that has to be set first.
        jpeg_set_defaults(&encoder);
        jpeg_set_quality(&encoder, 100, TRUE);
        // After the defaults, because they switch the marker on for these colours.
        encoder.write_Adobe_marker = inverted;
        jpeg_start_compress(&encoder, TRUE);
        jpeg_write_scanlines(&encoder, &row, 1);
        jpeg_finish_compress(&encoder);
        jpeg_destroy_compress(&encoder);
        const Ref<Image> image = Decode({reinterpret_cast<char*>(file), size});
        std::free(file);
        ASSERT_TRUE(image);
        // The bytes are blue, green, red and alpha. Each colour is (255 - ink) * (255 - black) /
        // 255: green is 127 * 204 / 255, about 102, and red is 255 * 204 / 255 = 204. Full yellow
        // leaves no blue.
        const int expected[] = {0, 102, 204, 255};
        for (int i = 0; i < 4; ++i)
            EXPECT_NEAR(image->GetPixels()[i], expected[i], 2) << i << inverted;
    }
}

TEST(CodecTests, RefusesDamagedFiles) {
    // Nothing at all, beginnings of PNG and JPEG, an EXR signature with a wrong last byte, and a
    // format that is not supported.
    for (const char* text : {"", "\x89", "\xFF\xD8", "\x76\x2F\x31\x02", "GIF89a"})
        EXPECT_FALSE(Decode(text)) << text;

    const TemporaryFolder folder;
    ASSERT_TRUE(MakeGradient(20, 20)->SaveToFile(folder.Get("a.jpg")));
    const uint16_t pixels[4 * 40 * 40] = {};
    ASSERT_TRUE(ImageEXR::Encode(folder.Get("a.exr"), pixels, 40, 40));
    std::string jpeg = folder.Take("a.jpg"), exr = folder.Take("a.exr");
    // Two rows of one filter byte and two pixels of 3 bytes make the 14 bytes.
    ExpectDamageIsFound(MakePng(2, 2, 8, 2, std::string(14, 0)));
    ExpectDamageIsFound(jpeg);
    ExpectDamageIsFound(exr);

    // Small files that say they are huge.
    EXPECT_FALSE(Decode(MakePng(65000, 65000, 8, 2, std::string(14, 0))));
    // Height and width follow the marker, a 2-byte length and the precision byte, so they start 5
    // bytes in. 0xFDE8 is 65,000.
    jpeg.replace(jpeg.find("\xFF\xC0") + 5, 4, "\xFD\xE8\xFD\xE8");
    EXPECT_FALSE(Decode(jpeg));
    // The attribute's name, its type and its size of 16 bytes, each with its zeros: 11 + 6 + 4 =
    // 21 characters, which have to be counted out because of the zeros.
    constexpr std::string_view window("dataWindow\0box2i\0\x10\0\0\0", 21);
    // The smaller corner takes the first 8 bytes after the size. The larger one behind it becomes
    // 0x1FDE8 in both directions, so the window is over 130,000 pixels wide and high.
    exr.replace(exr.find(window) + window.size() + 8, 8, "\xE8\xFD\1\0\xE8\xFD\1\0", 8);
    EXPECT_FALSE(Decode(exr));
}

TEST(CodecTests, WritesImagesByTheEndOfThePath) {
    const TemporaryFolder folder;
    const Ref<Image> opaque = MakeGradient(100, 80), transparent = MakeGradient(100, 80, true);

    // The extension counts in either case, and PNG has to return exactly the pixels it was given.
    ASSERT_TRUE(opaque->SaveToFile(folder.Get("Opaque.PNG")));
    EXPECT_EQ(GetPixels(*Image::LoadFromFile(folder.Get("Opaque.PNG"), true, false)),
              GetPixels(*opaque));
    ASSERT_TRUE(transparent->SaveToFile(folder.Get("Transparent.png")));
    EXPECT_EQ(GetPixels(*Image::LoadFromFile(folder.Get("Transparent.png"), true, false)),
              GetPixels(*transparent));

    ASSERT_TRUE(opaque->SaveToFile(folder.Get("Photo.jpeg")));
    const Ref<Image> photo = Image::LoadFromFile(folder.Get("Photo.jpeg"), false, false);
    ASSERT_TRUE(photo);
    // JPEG loses a little, so each byte may be off by 8.
    for (size_t i = 0; i < 100 * 80 * 4; ++i)
        ASSERT_NEAR(photo->GetPixels()[i], opaque->GetPixels()[i], 8) << i;

    // A width of 1 makes the padding visible: 3 bytes of colour are filled up to 4.
    const Ref<Image> small = Image::Create({}, 1, 2);
    small->GetBgraPixels()[0] = 0xFF010203;
    small->GetBgraPixels()[1] = 0xFF040506;
    ASSERT_TRUE(small->SaveToFile(folder.Get("Small.bmp")));
    const std::string bitmap = folder.Take("Small.bmp");
    // 14 bytes of file header, 40 of picture header, and two rows of 4 bytes. The lower row comes
    // first, each pixel as blue, green, red.
    EXPECT_EQ(bitmap.size(), 54u + 8);
    EXPECT_EQ(bitmap.substr(54), std::string("\6\5\4\0\3\2\1\0", 8));

    EXPECT_FALSE(opaque->SaveToFile(folder.Get("Other.gif")));
    // Pixels of half floats have no place in this PNG path and are refused.
    EXPECT_FALSE(
        Image::Create({}, 1, 1, false, PixelFormat::RgbaHalf)->SaveToFile(folder.Get("Half.png")));
    // The four files saved above. The two refusals must not leave an empty file behind.
    EXPECT_EQ(folder.CountEntries(), 4u);
}

TEST(CodecTests, ReadsTheDataWindowOfExrFiles) {
    const TemporaryFolder folder;
    // Both corners belong to the window, so it is 3 pixels wide and 2 high and lies well inside
    // the display of 100 by 100.
    const Imath::Box2i display({0, 0}, {99, 99}), window({10, 20}, {12, 21});
    constexpr size_t rowSize = 3 * sizeof(Imf::Rgba);
    // OpenEXR finds a pixel at y * 13 + x counted from the picture's origin, so the frame has to
    // reach from (0, 0) to (12, 21), although just six pixels are written.
    std::vector<Imf::Rgba> frame(13 * 22);
    // Red is the pixel's index, so a shifted window shows; half floats hold these whole numbers
    // exactly. The 2 in blue must survive without being cut to 1.
    for (size_t i = 0; i < frame.size(); ++i)
        frame[i] = {float(i), 0.5f, 2.f, 0.25f};
    {
        Imf::Header header(display, window);
        // Without compression each row is stored as it is, which the damage at the end of this
        // test depends on.
        header.compression() = Imf::NO_COMPRESSION;
        Imf::RgbaOutputFile file((folder / "a.exr").c_str(), header, Imf::WRITE_RGBA);
        file.setFrameBuffer(frame.data(), 1, 13);
        // Two rows, from the top of the window. The file is complete when the object goes at the
        // end of this block, before it is read back.
        file.writePixels(2);
    }
    std::string file = folder.Take("a.exr");
    const Ref<Image> image = Decode(file);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->format, PixelFormat::RgbaHalf);
    EXPECT_EQ(image->width, 3u);
    EXPECT_EQ(image->height, 2u);
    // Row 0 of the image is the frame from index 20 * 13 + 10 = 270 onwards.
    for (int row = 0; row < 2; ++row)
        EXPECT_EQ(
            std::memcmp(image->GetPixels() + row * rowSize, &frame[(20 + row) * 13 + 10], rowSize),
            0);
    EXPECT_FALSE(image->GetImageData());

    // A last row that is only one byte long, and says so, makes nobody read past the end.
    file.resize(file.size() - rowSize + 1);
    // The file now ends with the row's 4-byte size and a single data byte, so the fifth byte from
    // the end is the lowest of the size. It was 24 and becomes 1 to match.
    file[file.size() - 5] = 1;
    Decode(file);
}

TEST(CodecTests, BuildsExifDirectories) {
    ExifBuilder builder;
    builder.AddEntry(ExifBuilder::exif, {0xA001, 3, 1, {1, 0}});
    // Offsets count from the "II", 6 bytes into the block. The first directory starts at 8 and
    // takes 2 + 12 + 4 = 18 bytes, so the Exif directory is at 26 (0x1A) and the thumbnail's at 44
    // (0x2C). That one is empty and is followed by the shortest JPEG frame, a start and an end
    // marker.
    const uint8_t expected[] = {
        'E',  'x', 'i',  'f',  0, 0, 'I',  'I',  '*',  0,   8,    0, 0, 0,  //
        1,    0,   0x69, 0x87, 4, 0, 1,    0,    0,    0,   0x1A, 0, 0, 0,  //
        0x2C, 0,   0,    0,                                                 //
        1,    0,   0x01, 0xA0, 3, 0, 1,    0,    0,    0,   1,    0, 0, 0,  //
        0,    0,   0,    0,                                                 //
        0,    0,   0,    0,    0, 0, 0xFF, 0xD8, 0xFF, 0xD9};
    EXPECT_EQ(builder.Build(), std::vector(std::begin(expected), std::end(expected)));

    // A long value follows its directory, which grows by it.
    builder.AddEntry(ExifBuilder::thumbnail, {0x010E, 2, 6, {'L', 'i', 'g', 'h', 't', 0}});
    // Build can be called again after more entries have been added.
    const std::vector<uint8_t> block = builder.Build();
    // 12 bytes for the entry and 6 for its text, which is too long for the 4 bytes inside an
    // entry.
    ASSERT_EQ(block.size(), std::size(expected) + 18);
    // The directory begins at 50, and its entry's value field 2 + 8 bytes later. It holds the
    // text's offset: 44 for the directory plus its 18 bytes, 62.
    EXPECT_EQ(block[50 + 10], 50 - 6 + 18);
    EXPECT_EQ(std::string(block.begin() + 50 + 18, block.end() - 4), std::string("Light\0", 6));
}

TEST(CodecTests, LogsWhyAnAvifPictureWasNotEncoded) {
    struct : Log::Sink {
        void OnLine(int, const String& category, const String& message) override {
            lines.push_back(String::Formatter(U"{0}: {1}")
                                .AddArgument(category)
                                .AddArgument(message)
                                .ToString());
        }
        std::vector<String> lines;
    } sink;
    Log::Initialize(nullptr, &sink);
    // Drops what starting the log may have written, so that the count below covers the encoding
    // alone.
    sink.lines.clear();
    Bytes output;
    // Something to clear: an output that was empty before would prove nothing.
    output.Append(1);
    // One pixel less each way than the picture that is encoded successfully in the next test.
    const bool encoded =
        ImageAVIF::EncodeImage(63, 63, std::make_unique<uint16_t[]>(4 * 63 * 63), output);
    // The sink is a local object, so the log is shut down while it still exists.
    Log::Shutdown();
    EXPECT_FALSE(encoded);
    EXPECT_TRUE(output.IsEmpty());
    ASSERT_EQ(sink.lines.size(), 1u);
    // The library's own wording lies between the two parts compared and is left open.
    EXPECT_TRUE(sink.lines[0].StartsWith(U"Core::Imaging::ImageAVIF::IsAvifOk: AVIF: Got "));
    EXPECT_NE(sink.lines[0].View().find(U" from avifEncoderAddImage"), std::u32string_view::npos);
}

// What other programs make of our files: their output must hold each of the texts.
TEST(CodecTests, OtherProgramsUnderstandWhatIsWritten) {
    const TemporaryFolder folder;
    ASSERT_TRUE(MakeGradient(64, 64, true)->SaveToFile(folder.Get("a.png")));
    ASSERT_TRUE(MakeGradient(64, 64)->SaveToFile(folder.Get("a.jpg")));
    // A new buffer for each call, since the AVIF encoder is given ownership of its pixels.
    const auto pixels = [] { return std::make_unique<uint16_t[]>(4 * 64 * 64); };
    ASSERT_TRUE(ImageEXR::Encode(folder.Get("a.exr"), pixels().get(), 64, 64));
    Bytes deep, avif;
    // Takes four values per pixel, yet the file is expected to be 48-bit RGB, without alpha.
    ASSERT_TRUE(ImagePNG::Encode16(64, 64, pixels().get(), deep));
    folder.Put("deep.png", {deep.begin(), deep.end()});
    ASSERT_TRUE(ImageAVIF::EncodeImage(64, 64, pixels(), avif));
    folder.Put("a.avif", {avif.begin(), avif.end()});

    const struct {
        const char* command;
        // Compared character by character, spaces included, so the layout of a program's output
        // matters too.
        std::vector<const char*> expected;
    } programs[] = {
        {"pngcheck -v a.png", {"64 x 64 image, 32-bit RGB+alpha, non-interlaced", "No errors"}},
        {"pngcheck -v deep.png",
         {"64 x 64 image, 48-bit RGB, non-interlaced", "profile name = ITUR_2100_PQ_FULL",
          "gAMA at offset", "0.15000", "White x = 0.3127 y = 0.329,  Red x = 0.708 y = 0.292",
          "Green x = 0.17 y = 0.797,  Blue x = 0.131 y = 0.046", "No errors"}},
        {"exiftool a.jpg",
         {"Color Space                     : sRGB", "Profile Version                 : 4.3.0",
          "Profile Description             : sRGB"}},
        {"exrheader a.exr",
         {"B, 16-bit floating-point, sampling 1 1\n    G, 16-bit floating-point, sampling 1 1\n"
          "    R, 16-bit floating-point, sampling 1 1\nchromaticities",
          "zip, multi-scanline blocks", "red   (0.713 0.293)", "white (0.32168 0.33767)"}},
        {"avifdec --info a.avif",
         {"64x64", "Bit Depth      : 10", "YUV420", "Alpha          : Absent",
          "Range          : Full", "Color Primaries: 9", "Transfer Char. : 16",
          "Matrix Coeffs. : 9", "ICC Profile    : Absent"}},
    };
    for (const auto& [command, expected] : programs) {
        SCOPED_TRACE(command);
        // Quoted for folders with spaces. Both output streams go to one file, which each round
        // overwrites, so messages about errors are searched and shown as well.
        const std::string line = "cd '" + folder.path.string() + "' && " + command + " >out 2>&1";
        // Also fails when the program is not installed, because the shell then returns an error of
        // its own.
        EXPECT_EQ(std::system(line.c_str()), 0);
        const std::string output = folder.Take("out");
        for (const char* text : expected)
            EXPECT_NE(output.find(text), std::string::npos) << text << "\nis not in\n" << output;
    }
}

}  // namespace Core::Imaging
