#pragma once

#include <zlib.h>

#include <cstdint>
#include <string>

// PNG files for readers to parse: grey 0, red green blue 2, palette 3, grey and alpha 4, all 6.

inline std::string MakePngNumber(uint32_t value) {
    return {char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
}

inline std::string MakePngChunk(const std::string& nameAndData) {
    const uint32_t checksum =
        crc32(0, reinterpret_cast<const Bytef*>(nameAndData.data()), uInt(nameAndData.size()));
    return MakePngNumber(uint32_t(nameAndData.size() - 4)) + nameAndData + MakePngNumber(checksum);
}

// Rows are given with their filter bytes, chunks as made above.
inline std::string MakePng(uint32_t width, uint32_t height, int bitDepth, int colorType,
                           const std::string& rows, const std::string& chunks = {}) {
    std::string packed(compressBound(rows.size()), 0);
    uLongf size = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &size,
             reinterpret_cast<const Bytef*>(rows.data()), rows.size());
    packed.resize(size);
    return "\x89PNG\r\n\x1A\n" +
           MakePngChunk("IHDR" + MakePngNumber(width) + MakePngNumber(height) + char(bitDepth) +
                        char(colorType) + std::string(3, 0)) +
           chunks + MakePngChunk("IDAT" + packed) + MakePngChunk("IEND");
}
