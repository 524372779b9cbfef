/*
 * Builds small ILDA files in memory, writes them to a temporary folder and checks which frames,
 * points and colors ILDAFile reads back. Section makes one header with its records, and files are
 * made by joining sections, so a palette section can precede the frame that uses it. A null result
 * means the file was refused, which differs from a show without frames.
 */
#include "Interoperability/ILDA/ILDAFile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <string>

#include "Support/TemporaryFolder.h"

namespace Interoperability::ILDA {
namespace {

using namespace std::string_literals;
using Rgb = std::array<int, 3>;

// The header has 32 bytes, zero where nothing is set. The count is stored high byte first: 1000
// becomes 3 and 232.
std::string Section(char format, int count, const std::string& records, char projector = 0) {
    std::string header = "ILDA";
    header.resize(32);
    header[7] = format;
    header[24] = char(count >> 8);
    header[25] = char(count);
    header[30] = projector;
    return header + records;
}

std::unique_ptr<ILDAFile> Read(const std::string& bytes) {
    const TemporaryFolder folder;
    folder.Put("Show.ild", bytes);
    return ILDAFile::Read(folder.Get("Show.ild"));
}

std::vector<Communication::Base::LaserImage::Point> GetFirstFrame(const ILDAFile& show) {
    // Starts with a leftover point, so a CopyTo that appended instead of replacing would fail the
    // checks of the first point.
    std::vector<Communication::Base::LaserImage::Point> points{{}};
    show.Frames.at(0).CopyTo(points);
    return points;
}

// Two signed 16-bit numbers, high byte first: -32768 becomes x = 0 and 32767 becomes y = 1. The s
// suffix keeps the zero byte inside the string.
const std::string corner = "\x80\x00\x7F\xFF"s;  // leftmost, topmost
const std::string frame = Section(1, 1, corner + "\0\5"s);

// After the position comes a status byte, whose bit 0x40 blanks the point to black, while 0x80
// does not. Formats 4 and 5 store blue, green, red, so 1, 2, 3 reads as {3, 2, 1}. Index 64 lies
// past the 64 standard colors and gives black. With a palette of two colors, index 1 gives {4, 5,
// 6}, and index 5 still gives the standard color.
TEST(ILDAFileTests, ReadsEveryFormatOfPoints) {
    const struct {
        std::string bytes;
        Rgb color;
    } cases[] = {
        {Section(0, 1, corner + "zz\0\5"s), {255, 80, 0}},
        {frame, {255, 80, 0}},
        {Section(1, 1, corner + "\x40\5"s), {0, 0, 0}},
        {Section(1, 1, corner + "\0\x40"s), {0, 0, 0}},
        {Section(4, 1, corner + "zz\x80\1\2\3"s), {3, 2, 1}},
        {Section(5, 1, corner + "\0\1\2\3"s), {3, 2, 1}},
        {Section(2, 2, "\1\2\3\4\5\6") + Section(1, 1, corner + "\0\1"s), {4, 5, 6}},
        {Section(2, 2, "\1\2\3\4\5\6") + frame, {255, 80, 0}},
    };
    for (const auto& [bytes, color] : cases) {
        const auto show = Read(bytes);
        ASSERT_TRUE(show && show->Frames.size() == 1);
        const auto point = GetFirstFrame(*show).at(0);
        EXPECT_EQ(std::pair(point.x, point.y), std::pair(0.0f, 1.0f));
        EXPECT_EQ((Rgb{point.red, point.green, point.blue}), color);
    }
}

TEST(ILDAFileTests, HasThePublishedPalette) {
    std::string records;
    for (char index = 0; index < 64; ++index)
        records += corner + '\0' + index;
    const auto show = Read(Section(1, 64, records));
    Rgb sum{};
    for (const auto& point : GetFirstFrame(*show))
        sum = {sum[0] + point.red, sum[1] + point.green, sum[2] + point.blue};
    // The sums cover the 64 entries at once but would not notice two that changed places.
    EXPECT_EQ(sum, (Rgb{10207, 9066, 8291}));
}

TEST(ILDAFileTests, KeepsWholeFramesOfTheFirstProjectorAndRefusesWhatIsNoShow) {
    constexpr int refused = -1;
    // A frame cut short is dropped and the ones before it stay. An unknown format passes only with
    // a count of zero, since the size of its records is not known. A palette may have 256 colors
    // but not 257, and a stray byte after the last section refuses the file.
    const std::pair<std::string, int> cases[] = {
        {"", 0},
        {frame + frame + Section(0, 0, ""), 2},
        {Section(1, 1, corner + "\0\5"s, 1), 0},
        {frame + Section(1, 1000, corner + "\0\5"s), 1},
        {Section(3, 0, "") + frame, 1},
        {Section(2, 256, std::string(768, 1)) + frame, 1},
        {Section(2, 257, std::string(771, 1)) + frame, refused},
        {Section(3, 1, "abcd") + frame, refused},
        {frame + "x", refused},
    };
    for (const auto& [bytes, frames] : cases) {
        const auto show = Read(bytes);
        EXPECT_EQ(show ? int(show->Frames.size()) : refused, frames)
            << testing::PrintToString(bytes);
    }
    EXPECT_FALSE(ILDAFile::Read(U"/nowhere/Show.ild"));
}

}  // namespace
}  // namespace Interoperability::ILDA
