/*
 * Makes identifiers from random numbers or from a hashed name, and converts them to and from text.
 * Both ways of making one fill all 16 bytes first and then let WithVersion overwrite the six bits
 * that tell version and variant. Reading and writing text follow the same pattern, which fixes
 * where the hyphens stand.
 */
#include "Core/Types/Uuid.h"

#include <algorithm>
#include <cstring>
#include <random>

#include "Core/Types/Sha1.h"

namespace Core::Types {
namespace {

constexpr char32_t pattern[] = U"xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";
constexpr char32_t digits[] = U"0123456789abcdef";

int GetDigit(char32_t character) {
    if (character >= U'0' && character <= U'9')
        return int(character - U'0');
    // Setting this bit turns 'A' to 'F' into 'a' to 'f' and brings no other character into that
    // range.
    character |= 0x20;  // lower case
    return character >= U'a' && character <= U'f' ? int(character - U'a') + 10 : -1;
}

Uuid WithVersion(Uuid uuid, uint8_t version) {
    // The version replaces the upper half of byte 6, so 0xAB becomes 0x4B for version 4. The top
    // two bits of byte 8 become 10, so 0xFF becomes 0xBF.
    uuid.bytes[6] = uint8_t((uuid.bytes[6] & 0x0F) | version << 4);
    uuid.bytes[8] = (uuid.bytes[8] & 0x3F) | 0x80;
    return uuid;
}

}  // namespace

Uuid Uuid::CreateRandom() {
    thread_local std::random_device random;  // takes far longer to make than to use
    Uuid result;
    for (size_t at = 0; at < result.bytes.size(); at += 4) {
        const uint32_t word = random();
        std::memcpy(&result.bytes[at], &word, sizeof word);
    }
    return WithVersion(result, 4);
}

Uuid Uuid::CreateNameBased(const Uuid& nameSpace, uint32_t value) {
    Sha1 hash;
    for (const uint8_t byte : nameSpace.bytes)
        hash.Add(byte);
    // The order of the bytes is part of the result: another one would give other identifiers for
    // the same values.
    for (int shift = 0; shift < 32; shift += 8)
        hash.Add(uint8_t(value >> shift));
    const Sha1::Digest digest = hash.Finish();
    Uuid result;
    // A SHA-1 digest has 20 bytes; the last four are dropped.
    std::copy_n(digest.begin(), result.bytes.size(), result.bytes.begin());
    return WithVersion(result, 5);
}

Uuid Uuid::FromString(const String& text) {
    const std::u32string_view characters = text.View();
    // With the length settled, one index serves both texts.
    if (characters.size() != std::size(pattern) - 1)
        return {};
    Uuid result;
    size_t nibbles = 0;
    for (size_t at = 0; at < characters.size(); ++at) {
        if (pattern[at] == U'-') {
            if (characters[at] != U'-')
                return {};
            continue;
        }
        const int digit = GetDigit(characters[at]);
        if (digit < 0)
            return {};
        // Two digits go to each byte, the upper one first: "a7" makes it 0x0A and then 0xA7.
        uint8_t& byte = result.bytes[nibbles++ / 2];
        byte = uint8_t(byte << 4 | digit);
    }
    return result;
}

String Uuid::ToString() const {
    std::u32string text = pattern;
    size_t nibbles = 0;
    for (char32_t& character : text) {
        if (character != U'-') {
            const uint8_t byte = bytes[nibbles / 2];
            character = digits[nibbles++ % 2 ? byte & 15 : byte >> 4];
        }
    }
    return String::FromUtf32(text);
}

}  // namespace Core::Types
