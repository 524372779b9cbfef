/*
 * Checks the reading of stored window placements and printer page settings from raw bytes. Both
 * readers report unreadable data through a StreamingContext, while a rectangle that is absent or
 * impossible merely comes back as not valid. The helpers lay out the bytes by hand, with the
 * lowest byte of a number first.
 */
#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Windows/Printer/PageSettings.h"
#include "Core/Windows/UserState.h"

namespace {

using namespace Core::Windows;
using Bytes = std::vector<uint8_t>;
using Core::IO::MemoryStreamReader;
using Core::IO::StreamingContext;

Bytes StoreRectangle(uint8_t version, std::vector<int32_t> sides, uint8_t state) {
    // The second byte tells whether a rectangle follows. With 0 there, as in {2, 0, 0}, the state
    // comes next and the rectangle is not valid, which is no failure.
    Bytes bytes{version, 1};
    for (int32_t side : sides) {
        for (int shift = 0; shift < 32; shift += 8)
            bytes.push_back(uint8_t(side >> shift));
    }
    bytes.push_back(state);
    return bytes;
}

Placement Read(const Bytes& bytes, StreamingContext& context) {
    MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
    return ReadUserState(context, reader);
}

TEST(StoredWindowTests, ReadsWhereAWindowWasLeft) {
    StreamingContext context;
    Placement placement = Read(StoreRectangle(1, {100, 50, 900, 650}, 1), context);
    EXPECT_EQ(placement.Rectangle, (Rect{100, 50, 900, 650, true}));
    EXPECT_EQ(placement.State, Placement::Maximised);
    EXPECT_FALSE(Read({2, 0, 0}, context).Rectangle.Valid);
    // This has to be asked before the next read, because an unknown version marks the same context
    // as failed.
    EXPECT_FALSE(context.HasFailed());
    EXPECT_FALSE(Read({3, 1}, context).Rectangle.Valid);
    EXPECT_EQ(context.GetMessage(),
              Core::Types::String(U"Unexpected window user state version 3."));
}

TEST(StoredWindowTests, DropsRectanglesThatNoWindowCanHave) {
    StreamingContext context;
    // The sides are left, top, right and bottom. The cases are a right side before the left one,
    // no width, a width of 20000, and a width that does not fit into 32 signed bits.
    for (std::vector<int32_t> sides : {std::vector{900, 50, 100, 650},
                                       {100, 50, 100, 650},
                                       {0, 0, 20000, 100},
                                       {INT32_MIN, 0, INT32_MAX, 100}})
        EXPECT_FALSE(Read(StoreRectangle(2, sides, 0), context).Rectangle.Valid) << sides[0];
}

TEST(StoredWindowTests, ReadsPageSettings) {
    // Each section starts with its length. In the second case the 11 bytes hold a block of two (4
    // + 2) and a block of one (4 + 1), and then comes a second section of one byte. In the third a
    // block claims four bytes where its section has two left, so it stays empty without a failure.
    // In the last the section itself is longer than the data, which fails.
    struct {
        Bytes bytes;
        uint32_t first, second;
        size_t blockA, blockB;
        bool failed;
    } cases[] = {
        {{0, 0, 0, 0, 0, 0, 0, 0}, 0, 0, 0, 0, false},
        {{11, 0, 0, 0, 2, 0, 0, 0, 7, 8, 1, 0, 0, 0, 9, 1, 0, 0, 0, 5}, 11, 1, 2, 1, false},
        {{6, 0, 0, 0, 4, 0, 0, 0, 7, 8, 0, 0, 0, 0}, 6, 0, 0, 0, false},  // half a block
        {{0xF0, 0xFF, 0xFF, 0xFF, 1, 2, 3}, 0, 0, 0, 0, true},
    };
    for (auto& [bytes, first, second, blockA, blockB, failed] : cases) {
        StreamingContext context;
        MemoryStreamReader reader(bytes.data(), uint32_t(bytes.size()));
        Printer::PageSettings settings;
        settings.Read(context, reader);
        EXPECT_EQ(settings.FirstSection.length, first);
        EXPECT_EQ(settings.SecondSection.length, second);
        EXPECT_EQ(settings.DeviceBlockA.size(), blockA);
        EXPECT_EQ(settings.DeviceBlockB.size(), blockB);
        EXPECT_EQ(context.HasFailed(), failed);
    }
}

}  // namespace
