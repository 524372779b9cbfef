/*
 * Checks a hash that updates a running 32-bit value in place, first against fixed values for plain
 * bytes. The tests for texts and vectors then build their expected hash from the bytes that should
 * have been fed in, so they mean something only while the test for bytes passes.
 */
#include "Core/Types/Hash.h"

#include <gtest/gtest.h>

#include <string_view>

using namespace Core::Types;

namespace {

uint32_t OfBytes(uint32_t seed, std::string_view bytes) {
    Hash::AddBytes(seed, bytes.data(), bytes.size());
    return seed;
}

// With the length as the seed this is the published function; the values come from a separate
// implementation of it in Python.
TEST(Hash, MatchesThePublishedFunction) {
    // The lengths leave each possible remainder by four, and the bytes from 0x80 up tell signed
    // from unsigned reading.
    const struct {
        std::string_view bytes;
        uint32_t fromZero, fromLength;
    } cases[] = {{"", 0, 0},
                 {"\x80", 0xE6DCBA62, 0xF30533C4},
                 {"ab", 0x5B8C0EC3, 0x516B8B44},
                 {"abc", 0xE5186B3A, 0xD2BE198A},
                 {"abcd", 0x3AB452D8, 0xDAD8B8DB},
                 {"\xFF\xFE\xFD\xFC\xFB\xFA\xF9", 0x151EFBD1, 0x7833C0F0}};
    for (const auto& [bytes, fromZero, fromLength] : cases) {
        EXPECT_EQ(fromZero, OfBytes(0, bytes)) << bytes;
        EXPECT_EQ(fromLength, OfBytes(uint32_t(bytes.size()), bytes)) << bytes;
    }
}

TEST(Hash, TextsAreHashedAsUtf8WithTheirZero) {
    uint32_t hash = 1;
    // Null adds nothing, whereas an empty text adds its zero byte, so the two hash differently.
    Hash::AddString(hash, nullptr);
    EXPECT_EQ(1u, hash);
    Hash::AddString(hash, U"");
    // The length is given because a view of the literal alone would end before the zero.
    EXPECT_EQ(OfBytes(1, std::string_view("\0", 1)), hash);
    hash = 1;
    Hash::AddString(hash, U"\u00E9");
    EXPECT_EQ(OfBytes(1, std::string_view("\xC3\xA9\0", 3)), hash);
}

TEST(Hash, EachComponentOfAVectorIsMixedByItself) {
    uint32_t hash = 1;
    Hash::AddVector3(hash, {1, 2, 3});
    uint32_t expected = 1;
    for (const float component : {1.f, 2.f, 3.f})
        Hash::AddBytes(expected, &component, sizeof component);
    EXPECT_EQ(expected, hash);
}

}  // namespace
