/*
 * Checks Blowfish and Rijndael against known pairs of plain and encrypted data, written as
 * hexadecimal text and turned into bytes by FromHex. Blowfish is tried in both directions,
 * Rijndael only in decryption, by single blocks and by chained ones. The remaining checks pin down
 * the results for unusable keys, modes and lengths.
 */
#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "Core/Cryptography/Blowfish.h"
#include "Core/Cryptography/Rijndael.h"

namespace Core::Cryptography {
namespace {

// Takes two digits for each byte, so "F0E1" gives 0xF0 and 0xE1. Text that does not start with a
// hexadecimal digit at some pair makes std::stoi throw.
std::vector<uint8_t> FromHex(const std::string& text) {
    std::vector<uint8_t> bytes;
    for (size_t i = 0; i < text.size(); i += 2)
        bytes.push_back(static_cast<uint8_t>(std::stoi(text.substr(i, 2), nullptr, 16)));
    return bytes;
}

// Vectors that the cipher's author published.
TEST(Blowfish, AgreesWithThePublishedVectors) {
    struct Case {
        const char* key;
        uint64_t plain, encrypted;
    };
    const Case cases[] = {
        {"0000000000000000", 0x0000000000000000, 0x4EF997456198DD78},
        {"FEDCBA9876543210", 0x0123456789ABCDEF, 0x0ACEAB0FC6A0A28D},
        {"F0E1D2C3B4A5968778695A4B3C2D1E0F", 0xFEDCBA9876543210, 0x93142887EE3BE15C},
    };
    for (const Case& c : cases) {
        const auto key = FromHex(c.key);
        const auto cipher = Blowfish::Create(key.data(), static_cast<int32_t>(key.size()));
        // The upper half is left: 0x0123456789ABCDEF splits into 0x01234567 and 0x89ABCDEF. Both
        // calls below change the halves in place, so Decrypt starts from what Encrypt left.
        auto left = static_cast<uint32_t>(c.plain >> 32), right = static_cast<uint32_t>(c.plain);
        cipher->Encrypt(left, right);
        EXPECT_EQ(uint64_t{left} << 32 | right, c.encrypted) << c.key;
        cipher->Decrypt(left, right);
        EXPECT_EQ(uint64_t{left} << 32 | right, c.plain) << c.key;
    }
    EXPECT_EQ(Blowfish::Create(nullptr, 0), nullptr);
}

const std::string longKey = "000102030405060708090A0B0C0D0E0F101112131415161718191A1B1C1D1E1F";

// The examples of FIPS 197, appendix C.
TEST(Rijndael, DecryptsTheExamplesOfTheStandard) {
    const char* encrypted[] = {"69C4E0D86A7B0430D8CDB78070B4C55A",
                               "DDA97CA4864CDFE06EAF70A0EC0D7191",
                               "8EA2B7CA516745BFEAFC49904B496089"};
    // The examples use the first 16, 24 and 32 bytes of this one key, for the codes 0, 1 and 2.
    const auto key = FromHex(longKey);
    for (int code = 0; code < 3; ++code) {
        Rijndael cipher;
        ASSERT_EQ(cipher.Initialize(Rijndael::ecb, key.data(), code), 0);
        std::vector<uint8_t> plain(16);
        cipher.DecryptBlock(FromHex(encrypted[code]).data(), plain.data());
        EXPECT_EQ(plain, FromHex("00112233445566778899AABBCCDDEEFF"));
    }
}

// Encrypted with openssl enc -aes-256-cbc and an initialisation vector of zeros.
TEST(Rijndael, DecryptsChainedBlocks) {
    const auto encrypted = FromHex(
        "10a4b407a19af76800ac514c4f658f069f46d86c1d69b3b42d1e3015aea79ee03e868c42d246222d7fa56adc5f"
        "b14c10");
    Rijndael cipher;
    cipher.Initialize(Rijndael::cbc, FromHex(longKey).data(), 2);
    std::string plain(48, '.');
    auto* output = reinterpret_cast<uint8_t*>(plain.data());
    // Lengths are in bits. 300 holds two whole blocks of 128, so 256 is returned and the last 16
    // characters keep their dots.
    EXPECT_EQ(cipher.BlockDecrypt(encrypted.data(), 300, output), 256);
    EXPECT_EQ(plain, "The lamp in the third row is not................");
    // Starts again at the first block and must give the same beginning, so no chaining value may
    // carry over from the call before.
    EXPECT_EQ(cipher.BlockDecrypt(encrypted.data(), 384, output), 384);
    EXPECT_EQ(plain, "The lamp in the third row is not lit, sir, said ");
    // 100 bits do not fill a block, so nothing is decrypted.
    EXPECT_EQ(cipher.BlockDecrypt(encrypted.data(), 100, output), 0);
    EXPECT_EQ(cipher.BlockDecrypt(nullptr, 128, output), 0);
}

TEST(Rijndael, IsNotReadyAfterABadSetUp) {
    const auto key = FromHex(longKey);
    Rijndael cipher;
    uint8_t output[16];
    for (const auto& [mode, bytes, code, result] :
         {std::tuple(0, key.data(), 3, -3),
          {0, key.data(), -1, -3},
          {2, key.data(), 0, -1},
          {0, static_cast<const uint8_t*>(nullptr), 0, -4}}) {
        // A good set-up comes first each time, so that the -5 below proves that the failed one
        // took the readiness away again.
        EXPECT_EQ(cipher.Initialize(0, key.data(), 0), 0);
        EXPECT_EQ(cipher.Initialize(mode, bytes, code), result);
        EXPECT_EQ(cipher.BlockDecrypt(key.data(), 128, output), -5);
    }
}

}  // namespace
}  // namespace Core::Cryptography
