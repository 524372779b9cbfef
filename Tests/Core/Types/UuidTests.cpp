/*
 * Checks the text form of UUIDs, the name-based and random ways to make them, and the SHA-1 hash.
 * Malformed text is expected to give the nil UUID, so a caller cannot tell it from a nil UUID that
 * was written out.
 */
#include "Core/Types/Uuid.h"

#include <gtest/gtest.h>

#include <string_view>

#include "Core/Types/Sha1.h"
#include "Support/PrintString.h"

using namespace Core::Types;

namespace {

const Uuid sample{{0x00, 0x11, 0x22, 0x33, 0x44, 0x55, 0x66, 0x77, 0x88, 0x99, 0xAA, 0xBB, 0xCC,
                   0xDD, 0xEE, 0xFF}};

TEST(Uuid, ReadsAndWritesItsTextForm) {
    EXPECT_EQ(sample.ToString(), U"00112233-4455-6677-8899-aabbccddeeff");
    EXPECT_EQ(Uuid::FromString(U"00112233-4455-6677-8899-AABBCCDDEEFF"), sample);
    // The last entry holds an Arabic-Indic zero; it has the right length and would pass a digit
    // test that knows Unicode.
    for (const String& text :
         {String(), String(U""), String(U"00112233-4455-6677-8899-aabbccddeef"),
          String(U"{00112233-4455-6677-8899-aabbccddeeff}"),
          String(U"00112233-4455-6677-88990aabbccddeeff"),
          String(U"00112233-4455-6677-8899-aabbccddeefg"),
          String(U"00112233-4455-6677-8899-aabbccddee٠f")})
        EXPECT_TRUE(Uuid::FromString(text).IsNil());
}

// As Python's uuid.uuid5(uuid.UUID(nameSpace), value.to_bytes(4, 'little').decode()) has them.
TEST(Uuid, NamesAreVersionFive) {
    // The number is hashed as four bytes, lowest first, so 0x01234567 goes in as 67 45 23 01.
    EXPECT_EQ(Uuid::CreateNameBased({}, 0).ToString(), U"6768033e-2164-5824-bbd0-31a0a2d9876d");
    EXPECT_EQ(Uuid::CreateNameBased(sample, 0x01234567).ToString(),
              U"70c8c803-7835-52fe-a5d1-04f6f6097499");
}

TEST(Uuid, RandomOnesDiffer) {
    const Uuid a = Uuid::CreateRandom(), b = Uuid::CreateRandom();
    EXPECT_NE(a, b);
    // Version 4 sits in the high half of byte 6, the variant in the top two bits of byte 8.
    EXPECT_EQ(0x40, a.bytes[6] & 0xF0);
    EXPECT_EQ(0x80, a.bytes[8] & 0xC0);
}

TEST(Sha1, MatchesThePublishedExamples) {
    // The last message has 56 bytes, which leaves no room for the 8-byte length in a 64-byte
    // block, so the padding runs into a second one.
    const struct {
        std::string_view message;
        uint8_t first, last;
    } cases[] = {{"", 0xDA, 0x09},
                 {"abc", 0xA9, 0x9D},
                 {"abcdbcdecdefdefgefghfghighijhijkijkljklmklmnlmnomnopnopq", 0x84, 0xF1}};
    for (const auto& [message, first, last] : cases) {
        Sha1 hash;
        for (const char byte : message)
            hash.Add(uint8_t(byte));
        const Sha1::Digest digest = hash.Finish();
        EXPECT_EQ(first, digest.front()) << message;
        EXPECT_EQ(last, digest.back()) << message;
    }
}

}  // namespace
