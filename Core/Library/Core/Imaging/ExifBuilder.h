#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace Core::Imaging {

// Builds what the APP1 marker of a JPEG file holds about the picture:
//
//   "Exif" 0 0 | TIFF header | primary, with a pointer to exif | exif | thumbnail | FF D8 FF D9
//
// Offsets count from the TIFF header. A directory is
//
//   u16 number of entries | entries of 12 bytes | u32 next directory | values over 4 bytes
class ExifBuilder {
public:
    enum Directory { primary, exif, thumbnail };

    struct DirectoryEntry {
        uint16_t tag;
        uint16_t type;  // of TIFF: 3 for 16-bit numbers, 4 for 32-bit ones
        uint32_t count;
        std::vector<uint8_t> value;  // little-endian
    };

    void AddEntry(Directory directory, DirectoryEntry entry);
    std::vector<uint8_t> Build() const;

private:
    using Entries = std::vector<DirectoryEntry>;

    static uint32_t GetDirectorySize(const Entries& entries);
    static void WriteDirectory(std::vector<uint8_t>& output, const Entries& entries,
                               uint32_t nextDirectory);

    std::array<Entries, 3> directories;
};

}  // namespace Core::Imaging
