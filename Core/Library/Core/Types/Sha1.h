#pragma once

#include <array>
#include <cstdint>

namespace Core::Types {

// The SHA-1 hash, for identifiers made from names. It no longer protects anything.
class Sha1 {
public:
    using Digest = std::array<uint8_t, 20>;

    void Add(uint8_t byte);
    Digest Finish();  // once

private:
    void AddBlock();

    std::array<uint32_t, 5> state{0x67452301, 0xEFCDAB89, 0x98BADCFE, 0x10325476, 0xC3D2E1F0};
    std::array<uint8_t, 64> block;
    uint64_t length = 0;  // in bytes
};

}  // namespace Core::Types
