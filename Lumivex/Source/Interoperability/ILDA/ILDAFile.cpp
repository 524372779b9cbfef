// A file is a sequence of sections: a header of 32 bytes, then its records. Numbers are big-endian.

#include "Interoperability/ILDA/ILDAFile.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <span>

#include "Core/IO/File.h"
#include "Core/IO/FileStreamReader.h"

namespace Interoperability::ILDA {

using Communication::Base::LaserImage;
using Frame = ILDAFile::Frame;

namespace {

// Read straight from the stream. All members are made of single bytes, so there is no padding, and
// numbers of two bytes have to go through GetWord.
struct Header {
    char signature[4];
    uint8_t reserved[3];
    uint8_t format;
    char name[8], company[8];
    uint8_t recordCount[2], number[2], frameCount[2];
    uint8_t projector;
    uint8_t lastReserved;
};
static_assert(sizeof(Header) == 32);

// A point is x, y, perhaps z, its status, and an index into the palette or blue, green and red.
struct PointFormat {
    uint8_t code;
    uint32_t size;
    uint32_t statusOffset;
    bool hasTrueColor;
};
// In format 0, x, y and z fill bytes 0 to 5, the status is byte 6 and the index byte 7. Format 5
// has no z, so its status is byte 4, and blue, green and red are bytes 5 to 7.
constexpr PointFormat pointFormats[] = {
    {0, 8, 6, false}, {1, 6, 4, false}, {4, 10, 6, true}, {5, 8, 4, true}};
constexpr uint8_t paletteFormat = 2;
constexpr uint8_t blankedBit = 0x40;

// Palette sections are read directly into these, so the order and size of the members must match
// the file.
struct Rgb {
    uint8_t red, green, blue;
};
using Palette = std::array<Rgb, 256>;

// Fills the first 64 entries, from red by way of yellow, green, cyan, blue, magenta and white back
// towards red. The other 192 stay black.
constexpr Palette MakeStandardPalette() {
    constexpr uint8_t falling[] = {255, 224, 192, 160, 128, 96, 64, 32};
    constexpr uint8_t towardsCyan[] = {0, 36, 73, 109, 146, 182, 219, 255};
    constexpr uint8_t towardsBlue[] = {227, 198, 170, 142, 113, 85, 56, 28};
    Palette palette{};
    for (int i = 0; i < 16; ++i)
        palette[i] = {255, uint8_t(16 * i), 0};
    for (int i = 0; i < 8; ++i) {
        palette[16 + i] = {falling[i], 255, 0};
        palette[24 + i] = {0, 255, towardsCyan[i]};
        palette[32 + i] = {0, towardsBlue[i], 255};
        palette[40 + i] = {uint8_t(32 * i), 0, 255};
        palette[48 + i] = {255, uint8_t(32 * i), 255};
        palette[56 + i] = {255, falling[i], falling[i]};
    }
    return palette;
}

uint16_t GetWord(const uint8_t* bytes) {
    return uint16_t(bytes[0] << 8 | bytes[1]);
}

// Those of files are signed.
uint16_t GetCoordinate(const uint8_t* bytes) {
    // Flipping the top bit moves the signed range up without changing its order: -32,768 becomes
    // 0, 0 becomes 32,768 and 32,767 becomes 65,535.
    return GetWord(bytes) ^ 0x8000;
}

// Expects whole records only. Depth is dropped, and palette colours are resolved here, so a frame
// does not depend on the palette afterwards. An index is one byte and cannot leave the 256
// entries.
Frame DecodeFrame(std::span<const uint8_t> records, const PointFormat& format,
                  const Palette& palette) {
    Frame frame;
    frame.Points.resize(records.size() / format.size);
    const uint8_t* record = records.data();
    for (Frame::Point& point : frame.Points) {
        const uint8_t* const status = record + format.statusOffset;
        Rgb color{};
        if (!(*status & blankedBit))
            color = format.hasTrueColor ? Rgb{status[3], status[2], status[1]} : palette[status[1]];
        point = {GetCoordinate(record), GetCoordinate(record + 2), color.red, color.green,
                 color.blue};
        record += format.size;
    }
    return frame;
}

}  // namespace

void Frame::CopyTo(std::vector<LaserImage::Point>& points) const {
    points.clear();
    for (const auto& [x, y, red, green, blue] : Points)
        points.push_back({x / 65535.0f, y / 65535.0f, red, green, blue});
}

std::unique_ptr<ILDAFile> ILDAFile::Read(const Core::Types::String& path) {
    Core::IO::File file(path);
    if (!file.OpenForReading())
        return nullptr;
    Core::IO::FileStreamReader reader(file);
    return Read(reader);
}

std::unique_ptr<ILDAFile> ILDAFile::Read(Core::IO::StreamReader& reader) {
    auto show = std::make_unique<ILDAFile>();
    // Lives across sections: a palette in the file applies to the indexed frames after it, not to
    // those before.
    Palette palette = MakeStandardPalette();
    std::vector<uint8_t> records;
    while (reader.GetRemaining() > 0 && !reader.HasFailed()) {
        Header header;
        reader.Read(&header, sizeof header);
        if (std::memcmp(header.signature, "ILDA", sizeof header.signature) != 0)
            return nullptr;
        const uint32_t count = GetWord(header.recordCount);
        const PointFormat* format =
            std::ranges::find(pointFormats, header.format, &PointFormat::code);
        if (header.format == paletteFormat) {
            if (count > palette.size())
                return nullptr;
            // A shorter palette replaces only the first entries.
            reader.Read(palette.data(), count * sizeof(Rgb));
        } else if (format != std::end(pointFormats) && count > 0) {
            // At most 65,535 records of 10 bytes, which 32 bits hold easily.
            records.resize(count * format->size);
            // Records for other projectors are read as well, because the next header comes right
            // behind them.
            reader.Read(records.data(), uint32_t(records.size()));
            // The zeros of a section that is cut short would be a standing red beam.
            if (!reader.HasFailed() && header.projector == 0)
                show->Frames.push_back(DecodeFrame(records, *format, palette));
        }
    }
    return show;
}

}  // namespace Interoperability::ILDA
