/*
 * Collects entries by directory and lays them out as one EXIF block. A directory names the place
 * of the next one before that is written, so sizes are computed ahead, and GetDirectorySize must
 * agree to the byte with what WriteDirectory appends. Entries go out in the order in which they
 * were added, which TIFF wants to ascend by tag.
 */
#include "Core/Imaging/ExifBuilder.h"

#include <cstddef>
#include <utility>

namespace Core::Imaging {

namespace {

constexpr uint32_t tiffHeader = 6;  // its place in the block
constexpr uint16_t exifPointer = 0x8769, typeLong = 4;

void Put(std::vector<uint8_t>& output, uint32_t value, int size) {
    for (int i = 0; i < size; ++i)
        output.push_back(uint8_t(value >> 8 * i));
}

}  // namespace

void ExifBuilder::AddEntry(Directory directory, DirectoryEntry entry) {
    directories[directory].push_back(std::move(entry));
}

std::vector<uint8_t> ExifBuilder::Build() const {
    constexpr uint32_t primaryOffset = 8;
    Entries first = directories[primary];
    // Added before the size is taken, as the pointer itself moves the exif directory: with no
    // other entry, that starts at 8 + 2 + 12 + 4 = 26.
    first.push_back({exifPointer, typeLong, 1, {}});
    const uint32_t exifOffset = primaryOffset + GetDirectorySize(first);
    Put(first.back().value, exifOffset, 4);

    std::vector<uint8_t> output{'E', 'x', 'i', 'f', 0, 0, 'I', 'I', '*', 0};
    Put(output, primaryOffset, 4);
    WriteDirectory(output, first, exifOffset + GetDirectorySize(directories[exif]));
    WriteDirectory(output, directories[exif], 0);
    WriteDirectory(output, directories[thumbnail], 0);
    output.insert(output.end(), {0xFF, 0xD8, 0xFF, 0xD9});
    return output;
}

uint32_t ExifBuilder::GetDirectorySize(const Entries& entries) {
    size_t size = 2 + 12 * entries.size() + 4;
    for (const DirectoryEntry& entry : entries)
        size += entry.value.size() > 4 ? entry.value.size() : 0;
    return uint32_t(size);
}

void ExifBuilder::WriteDirectory(std::vector<uint8_t>& output, const Entries& entries,
                                 uint32_t nextDirectory) {
    std::vector<uint8_t> values;
    // For the primary directory output holds 14 bytes, which is offset 8 from the TIFF header.
    const auto valuesOffset = uint32_t(output.size() - tiffHeader + 2 + 12 * entries.size() + 4);
    Put(output, uint32_t(entries.size()), 2);
    for (const auto& [tag, type, count, value] : entries) {
        Put(output, tag, 2);
        Put(output, type, 2);
        Put(output, count, 4);
        if (value.size() > 4) {
            Put(output, valuesOffset + uint32_t(values.size()), 4);
            values.insert(values.end(), value.begin(), value.end());
        } else {
            output.insert(output.end(), value.begin(), value.end());
            // Short values stand in the entry itself, filled up to four bytes so that it keeps its
            // 12.
            output.resize(output.size() + 4 - value.size());
        }
    }
    Put(output, nextDirectory, 4);
    output.insert(output.end(), values.begin(), values.end());
}

}  // namespace Core::Imaging
