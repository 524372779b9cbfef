/*
 * Checks the lookup of files packed into the program and the parsing of such packs. A pack is read
 * from its end: a trailer gives the size of the directory in front of it, and the directory
 * entries point at data counted from the start. The helpers build these parts byte by byte, so
 * that each case can damage one of them.
 */
#include "Core/Resource.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Core {

namespace {

class ResourceTests : public testing::Test {
protected:
    // The loaded pack is static state, so it is released even when an assertion ends a test early.
    ~ResourceTests() override { Resource::Release(); }
};

// The lowest byte comes first: 0x1CEDB10B gives 0B B1 ED 1C.
std::string MakeNumber(uint32_t value) {
    return {char(value), char(value >> 8), char(value >> 16), char(value >> 24)};
}

std::string MakeTrailer(uint32_t directorySize, uint32_t magic = 0x1CEDB10B) {
    return MakeNumber(directorySize) + MakeNumber(magic) + "any.";
}

// The name ends with a zero byte, so the entry for "a" takes 2 + 4 + 4 = 10 bytes.
std::string MakeEntry(const std::string& name, uint32_t offset, uint32_t size) {
    return name + '\0' + MakeNumber(offset) + MakeNumber(size);
}

}  // namespace

TEST_F(ResourceTests, FindsTheFilesThatTheBuildPutIntoTheProgram) {
    ASSERT_TRUE(Resource::Initialize());
    const Resource::Entry* greeting = Resource::Find("Texts/Greeting.txt");
    ASSERT_TRUE(greeting);
    EXPECT_EQ(std::string_view(reinterpret_cast<const char*>(greeting->data), greeting->size),
              "Hello\n");
    EXPECT_EQ(reinterpret_cast<uintptr_t>(greeting->data) % 16, 0);
    // Files with equal content share one copy of the data, while names differ by case.
    EXPECT_EQ(Resource::Find("Texts/SameGreeting.txt")->data, greeting->data);
    EXPECT_FALSE(Resource::Find("Texts/greeting.txt"));
}

TEST_F(ResourceTests, RefusesDamagedPacks) {
    const std::string entry = MakeEntry("a", 0, 4);
    const auto size = static_cast<uint32_t>(entry.size());
    // Each bad pack breaks one bound. In the last one, 8 + 0xFFFFFFFC would become 4 in 32 bits
    // and seem to fit, so the check of offset and size must not overflow. A directory of
    // 0xFFFFFFFF bytes tests the same for the trailer.
    const struct {
        const char* what;
        std::string pack;
        bool good;
    } cases[] = {
        {"empty pack", MakeTrailer(0), true},
        {"one entry", "data" + entry + MakeTrailer(size), true},
        {"nothing", "", false},
        {"too short", MakeTrailer(0).substr(1), false},
        {"other magic", MakeTrailer(0, 0x1CEDB10C), false},
        {"directory before the start", entry + MakeTrailer(size + 1), false},
        {"directory of 4 GiB", entry + MakeTrailer(0xFFFFFFFF), false},
        {"name without end", "data" + std::string(size, 'a') + MakeTrailer(size), false},
        {"entry cut off", "data" + entry.substr(0, size - 1) + MakeTrailer(size - 1), false},
        {"data past the end", MakeEntry("a", 0, 1000) + MakeTrailer(size), false},
        {"data wraps around", MakeEntry("a", 8, 0xFFFFFFFC) + MakeTrailer(size), false},
    };
    for (const auto& [what, pack, good] : cases) {
        // A copy of exactly this size, so that the address sanitizer sees each byte too far.
        const std::vector<uint8_t> bytes(pack.begin(), pack.end());
        EXPECT_EQ(Resource::Parse(bytes.data(), bytes.size()), good) << what;
        Resource::Release();
    }
}

}  // namespace Core
