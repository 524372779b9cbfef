/*
 * Decrypts 16-byte blocks with AES, using tables computed at compile time. Initialize expands the
 * key and stores the round keys back to front, the inner ones already mixed to suit the combined
 * lookups of DecryptBlock. BlockDecrypt runs that over a buffer and adds the chaining of cbc mode.
 * It refuses to work before a successful Initialize, while DecryptBlock does not check.
 */
#include "Core/Cryptography/Rijndael.h"

#include <algorithm>
#include <array>
#include <bit>

namespace Core::Cryptography {

namespace {

// Product in the field of 256 elements that the cipher computes in.
constexpr uint8_t Multiply(uint8_t a, uint8_t b) {
    uint8_t product = 0;
    for (; b; b >>= 1) {
        if (b & 1)
            product ^= a;
        // Doubles a. A bit that leaves the byte is made up for with 0x1B, so 0x40 becomes 0x80 and
        // 0x80 becomes 0x1B.
        a = static_cast<uint8_t>(a << 1 ^ (a & 0x80 ? 0x1B : 0));
    }
    return product;
}

struct Tables {
    std::array<uint8_t, 256> box{};
    std::array<uint8_t, 256> inverseBox{};
    // What a byte in the first row adds to its column in one inverse round. Rotated for other rows.
    std::array<uint32_t, 256> inverseRound{};

    constexpr Tables() {
        // 3 generates the field and 0xF6 is its inverse, so the two run through all pairs.
        uint8_t value = 1, inverse = 1;
        do {
            value = Multiply(value, 3);
            inverse = Multiply(inverse, 0xF6);
            uint8_t sum = 0x63;
            // Adds the inverse and its rotations by 1 to 4. For value 1 the inverse is 1, they add
            // up to 0x1F, and with 0x63 box[1] is 0x7C.
            for (int i = 0; i < 5; ++i)
                sum ^= std::rotl(inverse, i);
            box[value] = sum;
        } while (value != 1);
        // 0 has no inverse, and the loop above never reaches it.
        box[0] = 0x63;
        for (int i = 0; i < 256; ++i) {
            const auto byte = static_cast<uint8_t>(i);
            inverseBox[box[i]] = byte;
            // Indexed by the substituted byte, so that one lookup undoes the substitution and
            // mixes the column.
            inverseRound[box[i]] = uint32_t{Multiply(byte, 14)} << 24 | Multiply(byte, 9) << 16 |
                                   Multiply(byte, 13) << 8 | Multiply(byte, 11);
        }
    }
};
constexpr Tables tables;

// Columns are words with the first row in the highest byte.
constexpr uint8_t GetRow(uint32_t column, int row) {
    return static_cast<uint8_t>(column >> (24 - 8 * row));
}

uint32_t Substitute(uint32_t column) {
    uint32_t result = 0;
    for (int row = 0; row < 4; ++row)
        result = result << 8 | tables.box[GetRow(column, row)];
    return result;
}

uint32_t LoadColumn(const uint8_t* bytes) {
    return uint32_t{bytes[0]} << 24 | bytes[1] << 16 | bytes[2] << 8 | bytes[3];
}

}  // namespace

int32_t Rijndael::Initialize(int32_t mode, const uint8_t* key, int32_t keyLengthCode) {
    // Cleared first, so that after a failed call BlockDecrypt does not go on with an earlier key.
    ready = false;
    if (mode != ecb && mode != cbc)
        return badMode;
    if (keyLengthCode < 0 || keyLengthCode > 2)
        return badKeyLength;
    if (!key)
        return noKey;
    chained = mode == cbc;
    // The codes 0, 1 and 2 give 4, 6 and 8 words, and thus 10, 12 and 14 rounds. The arrays have
    // room for the 15 round keys of the longest.
    const int keyWords = 4 + 2 * keyLengthCode;
    rounds = keyWords + 6;

    uint32_t words[15 * 4];
    uint8_t roundConstant = 1;
    for (int i = 0; i < 4 * (rounds + 1); ++i) {
        if (i < keyWords) {
            words[i] = LoadColumn(key + 4 * i);
            continue;
        }
        uint32_t word = words[i - 1];
        if (i % keyWords == 0) {
            word = Substitute(std::rotl(word, 8)) ^ uint32_t { roundConstant } << 24;
            roundConstant = Multiply(roundConstant, 2);
        } else if (keyWords == 8 && i % keyWords == 4) {
            // Only 32-byte keys get this extra substitution, halfway through each group of eight
            // words.
            word = Substitute(word);
        }
        words[i] = words[i - keyWords] ^ word;
    }
    for (int round = 0; round <= rounds; ++round) {
        for (int i = 0; i < 4; ++i) {
            // Expansion follows the order of encryption, so with 10 rounds, round 0 here takes
            // words 40 to 43.
            const uint32_t word = words[4 * (rounds - round) + i];
            uint32_t& roundKey = roundKeys[round][i];
            roundKey = word;
            if (round == 0 || round == rounds)
                continue;
            // Mixed like the columns, so that it can be added after them.
            roundKey = 0;
            // inverseRound begins by undoing a substitution. Going through box first cancels that
            // and leaves just the mixing.
            for (int row = 0; row < 4; ++row)
                roundKey ^= std::rotr(tables.inverseRound[tables.box[GetRow(word, row)]], 8 * row);
        }
    }
    ready = true;
    return success;
}

void Rijndael::DecryptBlock(const uint8_t* input, uint8_t* output) const {
    uint32_t state[4], shifted[4];
    for (int i = 0; i < 4; ++i)
        state[i] = LoadColumn(input + 4 * i) ^ roundKeys[0][i];
    for (int round = 1; round < rounds; ++round) {
        for (int i = 0; i < 4; ++i) {
            shifted[i] = roundKeys[round][i];
            // Each row comes from as many columns to the left as its number, which undoes the row
            // shift: row 1 of column 0 is read from column 3.
            for (int row = 0; row < 4; ++row)
                shifted[i] ^=
                    std::rotr(tables.inverseRound[GetRow(state[(i + 4 - row) % 4], row)], 8 * row);
        }
        std::copy_n(shifted, 4, state);
    }
    // The last round does not mix columns, hence the plain inverse table and an unmixed round key.
    for (int i = 0; i < 4; ++i) {
        for (int row = 0; row < 4; ++row)
            output[4 * i + row] = tables.inverseBox[GetRow(state[(i + 4 - row) % 4], row)] ^
                                  GetRow(roundKeys[rounds][i], row);
    }
}

int32_t Rijndael::BlockDecrypt(const uint8_t* input, int32_t lengthInBits, uint8_t* output) const {
    if (!ready)
        return notReady;
    if (!input || lengthInBits <= 0)
        return 0;
    constexpr int blockSize = 16;
    // Bits after the last whole block are ignored: 300 bits give 32 bytes and a result of 256.
    const int32_t size = lengthInBits / 128 * blockSize;
    for (int32_t start = 0; start < size; start += blockSize) {
        DecryptBlock(input + start, output + start);
        // Reads the previous encrypted block after its output was written. Decrypting in place
        // would find plain text there.
        for (int i = 0; chained && start > 0 && i < blockSize; ++i)
            output[start + i] ^= input[start - blockSize + i];
    }
    return size * 8;
}

}  // namespace Core::Cryptography
