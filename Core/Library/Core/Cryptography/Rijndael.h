#pragma once

#include <cstdint>

#include "Core/ReferenceCounted.h"

namespace Core::Cryptography {

// AES decryption (FIPS 197), for data that consoles and laser systems send.
class Rijndael : public ReferenceCounted {
public:
    enum Mode { ecb = 0, cbc = 1 };
    enum Result { success = 0, badMode = -1, badKeyLength = -3, noKey = -4, notReady = -5 };

    // The key is 16, 24 or 32 bytes long for the codes 0, 1 and 2.
    int32_t Initialize(int32_t mode, const uint8_t* key, int32_t keyLengthCode);

    void DecryptBlock(const uint8_t* input, uint8_t* output) const;  // 16 bytes
    // Decrypts the whole blocks of 128 bits into another buffer and returns their bits, or
    // notReady. Each call starts a new message with an initialisation vector of zeros.
    int32_t BlockDecrypt(const uint8_t* input, int32_t lengthInBits, uint8_t* output) const;

private:
    bool ready = false;
    bool chained = false;
    int rounds = 0;
    uint32_t roundKeys[15][4];  // in the order of decryption
};

}  // namespace Core::Cryptography
