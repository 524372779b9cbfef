/*
 * Mixes bytes into a running 32-bit hash: blocks of four first, then the one to three bytes left
 * over, then a final scramble. AddString sends its text through the same path as UTF-8. The
 * scramble ends each call that adds something, so splitting the same data over two calls gives
 * another hash.
 */
#include "Core/Types/Hash.h"

#include <cstring>

namespace Core::Types::Hash {
namespace {

// Copied with memcpy because the bytes may lie at an odd address. The half is in the byte order of
// the machine.
uint32_t ReadHalf(const uint8_t* bytes) {
    uint16_t half;
    std::memcpy(&half, bytes, sizeof half);
    return half;
}

}  // namespace

void AddBytes(uint32_t& hash, const void* data, uint64_t length) {
    if (length == 0 || !data)
        return;
    const uint8_t* bytes = static_cast<const uint8_t*>(data);
    uint32_t h = hash;
    // Rounds the length down to a multiple of 4: for 11 bytes the loop takes 8 and leaves 3 to the
    // switch.
    for (const uint8_t* last = bytes + (length & ~uint64_t(3)); bytes != last; bytes += 4) {
        h += ReadHalf(bytes);
        h = (h << 16) ^ (ReadHalf(bytes + 2) << 11) ^ h;
        h += h >> 11;
    }
    // The last byte counts as signed, as in the published function.
    switch (length & 3) {
        case 3:
            h += ReadHalf(bytes);
            h ^= h << 16;
            // With the sign, 0xFF becomes 0xFFFFFFFF and shifts to 0xFFFC0000; unsigned it would
            // be 0x03FC0000 and change the hash.
            h ^= uint32_t(int8_t(bytes[2])) << 18;
            h += h >> 11;
            break;
        case 2:
            h += ReadHalf(bytes);
            h ^= h << 11;
            h += h >> 17;
            break;
        case 1:
            h += uint32_t(int8_t(bytes[0]));
            h ^= h << 10;
            h += h >> 1;
            break;
    }
    h ^= h << 3;
    h += h >> 5;
    h ^= h << 4;
    h += h >> 17;
    h ^= h << 25;
    h += h >> 6;
    hash = h;
}

void AddString(uint32_t& hash, const String& text) {
    uint32_t sizeWithZero = 0;
    const auto bytes = text.ToUtf8(&sizeWithZero);
    AddBytes(hash, bytes.get(), sizeWithZero);
}

}  // namespace Core::Types::Hash
