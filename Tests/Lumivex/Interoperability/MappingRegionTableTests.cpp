/*
 * Writes mapping regions to text tables and reads them back, covering quoting, foreign layouts,
 * odd numbers and refused files. Import puts its text into a file in the fixture's folder, clears
 * the shared records and returns the result, so the tests compare records and missingColumn
 * afterwards. An import that fails leaves no records, not even from rows that came before the
 * fault.
 */
#include "Interoperability/CSV/MappingRegionTable.h"

#include <gtest/gtest.h>

#include <string>

#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Interoperability::CSV {
namespace {

using namespace std::string_literals;
using Core::Types::String;
using Records = std::vector<MappingRegionRecord>;

const std::string headers =
    "Name,Resolution Width,Resolution Height,X Offset,Y Offset,Width,Height\r\n";

class MappingRegionTableTests : public testing::Test {
protected:
    ImportResult Import(const std::string& text) {
        folder.Put("Regions", text);
        // Cleared first, so that records left by an earlier case cannot pass for those of this
        // one. The missingColumn is not reset here.
        records.clear();
        return ImportMappingRegions(folder.Get("Regions"), records, missingColumn);
    }

    TemporaryFolder folder;
    Records records;
    String missingColumn;
};

TEST_F(MappingRegionTableTests, ComeBackAsTheyWereWritten) {
    const Records written = {{U"a,b", 1920, 1080, -1, 0, 100, 50}, {U"\"A\"\nB"}, {U"Bühne\t1"}};
    // The order matters: the comma-separated file is written last, and its exact text is compared
    // after the loop.
    for (const TableFormat format : {TableFormat::TabSeparated, TableFormat::CommaSeparated}) {
        ASSERT_TRUE(ExportMappingRegions(written, folder.Get("Out"), format));
        EXPECT_EQ(Import(folder.Take("Out")), ImportResult::Imported);
        EXPECT_EQ(records, written);
    }
    // A cell is quoted if it holds the separator, a quote or a line break, and inner quotes are
    // doubled. The tab in the last name needs no quotes here. Numbers are written unsigned, so -1
    // appears as 4294967295 and must come back as -1.
    EXPECT_EQ(folder.Take("Out"), headers +
                                      "\"a,b\",1920,1080,4294967295,0,100,50\r\n"
                                      "\"\"\"A\"\"\nB\",0,0,0,0,0,0\r\nBühne\t1,0,0,0,0,0,0\r\n");
    EXPECT_FALSE(
        ExportMappingRegions(written, folder.Get("No/Folder"), TableFormat::CommaSeparated));
}

TEST_F(MappingRegionTableTests, ReadWhatSpreadsheetsAndPeopleWrite) {
    // Columns are found by name, in whatever order, and Note is ignored. Without a byte order
    // mark, the byte FC is read as ü. Numbers wrap or clamp: 4294967291 is 2^32 - 5 and gives -5,
    // 9999999999 stops at 2^32 - 1 and gives -1, and 7px gives 7. An empty line is skipped, but a
    // line of spaces is an empty region.
    const std::pair<std::string, Records> cases[] = {
        {headers, {}},
        {"Height;Width;Y Offset;X Offset;Resolution Height;Resolution Width;Note; Name\n"
         "1;2;3;4;5;6;x,y; B\xFChne \n",
         {{U"Bühne", 6, 5, 4, 3, 2, 1}}},
        {headers + "A,-5,4294967291,-9999999999,9999999999,7px,none",
         {{U"A", -5, -5, INT32_MIN, -1, 7, 0}}},
        {headers + "\r\nShort,3\r\n  \r\n", {{U"Short", 3}, {}}},
    };
    for (const auto& [text, expected] : cases) {
        EXPECT_EQ(Import(text), ImportResult::Imported) << text;
        EXPECT_EQ(records, expected) << text;
    }
}

TEST_F(MappingRegionTableTests, AreRefusedWhole) {
    std::string brokenUtf16 = "\xFF\xFE";
    // Widens each character to two bytes, low byte first. The question mark becomes D800, the
    // first half of a surrogate pair with no second half after it.
    for (const char character : headers + "A?,1920,1080\r\n")  // ? becomes half a character
        brokenUtf16 += character == '?' ? "\0\xD8"s : std::string{character, '\0'};
    // After a UTF-8 mark the byte FC is an error, though the same byte passes without the mark. If
    // several columns are missing, the first in the order of the headers is named.
    const std::tuple<std::string, ImportResult, String> cases[] = {
        {"\xFE\xFF\0N\0a"s, ImportResult::TextEncodingError, nullptr},
        {"\xEF\xBB\xBF" + headers + "A\r\nB\xFChne\r\nC\r\n", ImportResult::TextEncodingError,
         nullptr},
        {brokenUtf16, ImportResult::TextEncodingError, nullptr},
        {"", ImportResult::ColumnMissing, U"Name"},
        {"Name,Resolution Width,height\nA,1,1", ImportResult::ColumnMissing, U"Resolution Height"},
    };
    for (const auto& [text, result, column] : cases) {
        EXPECT_EQ(Import(text), result) << text;
        EXPECT_EQ(missingColumn, column);
        EXPECT_TRUE(records.empty());
    }
    EXPECT_EQ(ImportMappingRegions(folder.Get("None"), records, missingColumn),
              ImportResult::FileAccessError);
}

}  // namespace
}  // namespace Interoperability::CSV
