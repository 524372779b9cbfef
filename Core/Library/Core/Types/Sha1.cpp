/*
 * Gathers bytes one at a time in a 64-byte block and mixes each full block into five 32-bit words
 * of state. Finish sends its padding through Add as well, then reads the digest out of the state,
 * which by then includes that padding, so an object serves one message.
 */
#include "Core/Types/Sha1.h"

#include <bit>
#include <cstddef>

namespace Core::Types {

void Sha1::Add(uint8_t byte) {
    block[length++ % block.size()] = byte;
    if (length % block.size() == 0)
        AddBlock();
}

Sha1::Digest Sha1::Finish() {
    // Taken before the padding, since Add raises length for padding bytes too.
    const uint64_t bits = length * 8;
    Add(0x80);
    // Leaves eight bytes for the bit count: three data bytes and the 0x80 are followed by 52
    // zeros, while 60 data bytes run over into a second block.
    while (length % block.size() != 56)
        Add(0);
    for (int shift = 56; shift >= 0; shift -= 8)
        Add(uint8_t(bits >> shift));
    Digest digest;
    for (size_t at = 0; at < digest.size(); ++at)
        digest[at] = uint8_t(state[at / 4] >> (24 - at % 4 * 8));
    return digest;
}

void Sha1::AddBlock() {
    uint32_t words[80];
    for (int t = 0; t < 16; ++t)
        words[t] = uint32_t(block[4 * t]) << 24 | block[4 * t + 1] << 16 | block[4 * t + 2] << 8 |
                   block[4 * t + 3];
    for (int t = 16; t < 80; ++t)
        words[t] = std::rotl(words[t - 3] ^ words[t - 8] ^ words[t - 14] ^ words[t - 16], 1);

    auto [a, b, c, d, e] = state;
    for (int t = 0; t < 80; ++t) {
        const uint32_t mixed = t < 20   ? ((b & c) | (~b & d)) + 0x5A827999
                               : t < 40 ? (b ^ c ^ d) + 0x6ED9EBA1
                               : t < 60 ? ((b & c) | (b & d) | (c & d)) + 0x8F1BBCDC
                                        : (b ^ c ^ d) + 0xCA62C1D6;
        const uint32_t next = std::rotl(a, 5) + mixed + e + words[t];
        e = d;
        d = c;
        c = std::rotl(b, 30);
        b = a;
        a = next;
    }
    state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d, state[4] + e};
}

}  // namespace Core::Types
