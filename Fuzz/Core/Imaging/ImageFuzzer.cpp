/*
 * Feeds fuzzed bytes to the picture decoder and then to the reader of pictures in old projects.
 * The custom mutator keeps a set of small good files, made in memory on its first call, and puts
 * one of them in place of the input for one seed in sixteen before libFuzzer mutates it. Each run
 * then mends the checksums of what looks like a PNG, decodes it, and tries the unmended input as a
 * block tree.
 */
#include <ImfRgbaFile.h>
#include <ImfTiledRgbaFile.h>
#include <unistd.h>
#include <zlib.h>

#include <cstdio>  // jpeglib.h needs it

#include <jpeglib.h>

#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>
#include <vector>

#include "Core/IO/BlockTree.h"
#include "Core/Imaging/Image.h"
#include "Support/BlockTreeBytes.h"
#include "Support/GuardedBytes.h"
#include "Support/PngBytes.h"

// The input is a PNG, JPEG or EXR file by its first bytes, else a picture of an old project. The
// fuzzer cannot see into the libraries that read the files, so it would never find the way into
// them from nothing: now and then it gets a good file to begin with.
//
// Blocks of EXR files may take 512 MB, so run with -malloc_limit_mb=600.

using namespace Core;
using namespace Core::Imaging;

extern "C" size_t LLVMFuzzerMutate(uint8_t* data, size_t size, size_t maxSize);

namespace {

// Not a multiple of 8, so the last JPEG block and the last EXR tile in each direction are only
// partly covered by the picture.
constexpr int side = 12;

std::string MakeJpeg(int componentCount, bool progressive, bool arithmetic) {
    jpeg_compress_struct encoder;
    jpeg_error_mgr errors;
    // The error handler has to be in place before jpeg_create_compress, which may already report
    // through it.
    encoder.err = jpeg_std_error(&errors);
    jpeg_create_compress(&encoder);
    uint8_t* output = nullptr;
    unsigned long size = 0;
    // With a null pointer the library allocates the buffer itself and leaves it to the caller,
    // hence the free below, once the bytes are copied.
    jpeg_mem_dest(&encoder, &output, &size);
    encoder.image_width = encoder.image_height = side;
    encoder.input_components = componentCount;
    encoder.in_color_space = componentCount == 1   ? JCS_GRAYSCALE
                             : componentCount == 3 ? JCS_RGB
                                                   : JCS_CMYK;
    // Needs in_color_space, and resets the coding options, so arithmetic coding, restarts and
    // progression are set after it.
    jpeg_set_defaults(&encoder);
    encoder.arith_code = arithmetic;
    encoder.restart_in_rows = 1;
    if (progressive)
        jpeg_simple_progression(&encoder);
    jpeg_start_compress(&encoder, TRUE);
    for (int row = 0; row < side; ++row) {
        uint8_t pixels[side * 4];
        // Filled for four components; fewer use only the front. Values wrap: i = 20 in row 3 gives
        // 300, stored as 44.
        for (int i = 0; i < side * 4; ++i)
            pixels[i] = uint8_t(i * row * 5);
        JSAMPROW next = pixels;
        jpeg_write_scanlines(&encoder, &next, 1);
    }
    jpeg_finish_compress(&encoder);
    jpeg_destroy_compress(&encoder);
    std::string file(reinterpret_cast<char*>(output), size);
    std::free(output);
    return file;
}

std::string MakeExr(Imf::Compression compression, Imf::RgbaChannels channels, bool tiled) {
    // The process number keeps fuzzers that run side by side from writing to the same file.
    const std::string path =
        std::filesystem::temp_directory_path() / ("lumivex-fuzz-" + std::to_string(getpid()));
    Imf::Rgba pixels[side * side];
    for (int i = 0; i < side * side; ++i)
        pixels[i] = {float(i), float(i % 7), 0.5f, 1.f};
    const Imf::Header header(side, side, 1, {0, 0}, 1, Imf::INCREASING_Y, compression);
    if (tiled) {
        Imf::TiledRgbaOutputFile file(path.c_str(), header, channels, 8, 8, Imf::ONE_LEVEL);
        file.setFrameBuffer(pixels, 1, side);
        // Tiles of 8 make two columns and two rows out of 12 pixels; both ranges include their
        // last index.
        file.writeTiles(0, 1, 0, 1);
    } else {
        Imf::RgbaOutputFile file(path.c_str(), header, channels);
        file.setFrameBuffer(pixels, 1, side);
        file.writePixels(side);
    }
    // The writer has left its block by now, and its destructor has completed the file, so all of
    // it can be read.
    std::ifstream file(path, std::ios::binary);
    std::string bytes{std::istreambuf_iterator<char>(file), {}};
    std::filesystem::remove(path);
    return bytes;
}

std::vector<std::string> MakeFiles() {
    std::vector<std::string> files;
    std::string rows;
    // Enough for the largest format, RGBA at 16 bits: a filter byte and 12 * 8 bytes make 97 a
    // row, 1164 in all.
    for (int i = 0; i < side * (1 + side * 8); ++i)
        rows += char(i % 5);  // wherever a row starts, there is a filter by this number
    // 48 bytes are 16 palette entries, as many as 4 bits can choose from. The gAMA text needs its
    // length because it contains zeros.
    const std::string colors = MakePngChunk("PLTE" + rows.substr(0, 48)) +
                               MakePngChunk("tRNS" + rows.substr(0, 6)) +
                               MakePngChunk(std::string("gAMA\0\0\xB1\x8F", 8));
    // Some of these pairs are not allowed in PNG, such as RGB at 4 bits or a palette at 16.
    for (const int colorType : {0, 2, 3, 4, 6})
        for (const int bitDepth : {4, 8, 16})
            files.push_back(MakePng(side, side, bitDepth, colorType, rows, colors));
    for (const int componentCount : {1, 3, 4})
        for (const bool progressive : {false, true})
            for (const bool arithmetic : {false, true})
                files.push_back(MakeJpeg(componentCount, progressive, arithmetic));
    // Three files for each method: tiled files cannot hold the subsampled chroma of WRITE_YC, so
    // that pair is left out.
    for (int compression = 0; compression < Imf::NUM_COMPRESSION_METHODS; ++compression)
        for (const auto channels : {Imf::WRITE_RGBA, Imf::WRITE_YC})
            for (const bool tiled : {false, true})
                if (!tiled || channels == Imf::WRITE_RGBA)
                    files.push_back(MakeExr(Imf::Compression(compression), channels, tiled));
    const std::string two("\2\0\0\0", 4), one("\1\0\0\0", 4);
    files.push_back(MakeBlockTree(
        "Image", {},
        {MakeBlockTree("W", two), MakeBlockTree("H", two), MakeBlockTree("CT", one),
         MakeBlockTree("CD", "\2abcdefgh\x55"), MakeBlockTree("I", std::string(16, 'i'))}));
    return files;
}

// A wrong checksum would end the reading of a PNG file at once.
void RepairPng(std::span<uint8_t> file) {
    // Begins behind the signature of 8 bytes. A chunk takes at least 12: length, type and
    // checksum, 4 each.
    for (size_t place = 8; place + 12 <= file.size();) {
        uint32_t length;
        std::memcpy(&length, &file[place], 4);
        length = __builtin_bswap32(length);
        // The loop condition keeps this subtraction from going below zero, while length + 12 could
        // wrap in 32 bits.
        if (length > file.size() - place - 12)
            return;
        // The checksum covers type and data but not the length. For an IHDR of 13 bytes at 8 it
        // spans 17 bytes from 12, is stored at 29, and the next chunk begins at 33.
        const auto checksum = uint32_t(crc32(0, &file[place + 4], length + 4));
        const uint32_t stored = __builtin_bswap32(checksum);
        std::memcpy(&file[place + 8 + length], &stored, 4);
        place += 12 + length;
    }
}

}  // namespace

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t maxSize,
                                          unsigned int seed) {
    static const std::vector<std::string> files = MakeFiles();
    if (seed % 16 == 0) {
        // The low four bits have decided on the swap, so the higher ones choose: seed 32 takes
        // file 2. A file longer than maxSize is cut.
        const std::string& file = files[seed / 16 % files.size()];
        size = std::min(file.size(), maxSize);
        std::memcpy(data, file.data(), size);
    }
    return LLVMFuzzerMutate(data, size, maxSize);
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    if (size == 0)
        return 0;
    const GuardedBytes file(data, size);
    if (data[0] == 0x89)
        RepairPng(file.bytes);
    Image::CreateFromEncodedData(file.bytes, size % 2);
    // Takes the bytes as they came, not those that RepairPng may have changed.
    if (const auto element = IO::BlockTree::ReadFromMemory(data, uint32_t(size))) {
        IO::StreamingContext context;
        Image::Deserialise(context, *element, element->GetName());
    }
    return 0;
}
