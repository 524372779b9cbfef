/*
 * Checks the stored form of a table's widths, sort column and selection in both directions. The
 * tests spell it as 32-bit words, which Load turns into settings bytes and reads over the
 * defaults; a refused read must leave these as they were.
 */
#include "UI/Support/Properties/TableState.h"

#include <gmock/gmock.h>

#include "Model/Base/Project/UISettings.h"

namespace UI::Support {
namespace {

using Model::Base::UISettings;
using Words = std::vector<uint32_t>;

const TableState defaults{.Widths = {70, 80}, .SortColumn = 0};

// The defaults when the words are refused.
TableState Load(const Words& words) {
    UISettings::Bytes bytes;
    bytes.AppendRange(reinterpret_cast<const uint8_t*>(words.data()), uint32_t(words.size() * 4));
    UISettings settings;
    settings.Set(U"Table", bytes);
    TableState state = defaults;
    const bool isLoaded = state.Load(settings, U"Table");
    // Accepted words have to differ from the defaults, or this check fails for them.
    EXPECT_EQ(isLoaded, state != defaults);
    return state;
}

TEST(TableState, IsStoredWordForWord) {
    const TableState state{
        {100, 81}, 1, {Core::Types::Uuid::FromString(U"00112233-4455-6677-8899-aabbccddeeff")}};
    // Version, number of columns, then three blocks led by their length in bytes: widths, sort
    // column plus one, identifiers. The identifier's first three fields are little-endian numbers,
    // so 4455 and 6677 share the word 0x66774455.
    const Words words{1, 2, 8, 100, 81, 4, 2, 16, 0x00112233, 0x66774455, 0xBBAA9988, 0xFFEEDDCC};
    EXPECT_EQ(Load(words), state);

    UISettings settings;
    state.Save(settings, U"Table");
    const UISettings::Bytes& bytes = *settings.Find(U"Table");
    ASSERT_EQ(bytes.GetCount(), words.size() * 4);
    EXPECT_EQ(std::memcmp(bytes.GetData(), words.data(), bytes.GetCount()), 0);
}

TEST(TableState, WhatIsDamagedOrForeignChangesNothing) {
    const Words refused[] = {{1, 2},                            // no widths
                             {1, 2, 0xFFFFFFF0},                // more than there is
                             {1, 2, 4, 100, 0, 0},              // too few widths
                             {1, 2, 8, 100, 100, 0},            // no selection
                             {1, 2, 8, 100, 100, 0, 4, 7},      // a part of an identifier
                             {2, 2, 8, 100, 100, 0, 0},         // a newer version
                             {1, 3, 12, 100, 100, 100, 0, 0}};  // other columns
    for (const Words& words : refused)
        EXPECT_EQ(Load(words), defaults) << testing::PrintToString(words);
}

TEST(TableState, WidthsAreKeptWithinReasonAndOnlyAColumnSorts) {
    // Version 0 is still read. As a signed number 0x80000000 is negative and rises to 8.
    EXPECT_THAT(Load({0, 2, 8, 0x80000000, 0x7FFFFFFF, 0, 0}).Widths,
                testing::ElementsAre(8, 4096));
    // Stored columns count from one, with 0 for none: 3 is beyond the two columns, and -2 means
    // column 1 despite its sign.
    const std::pair<uint32_t, int32_t> columns[] = {{0, -1}, {3, -1}, {0x80000000, -1}, {-2u, 1}};
    for (const auto& [stored, column] : columns)
        EXPECT_EQ(Load({1, 2, 8, 100, 100, 4, stored, 0}).SortColumn, column) << stored;
}

}  // namespace
}  // namespace UI::Support
