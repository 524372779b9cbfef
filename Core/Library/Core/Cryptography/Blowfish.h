#pragma once

#include <cstdint>
#include <memory>

#include "Core/Destructable.h"

namespace Core::Cryptography {

// Schneier's Blowfish, for data that consoles and laser systems send. Never changes once made.
class Blowfish : public Destructable {
public:
    // Null for an empty key.
    static std::unique_ptr<Blowfish> Create(const uint8_t* key, int32_t keyLength);

    // One block of 64 bits as its two halves. In which byte order they are read is up to the peer.
    void Encrypt(uint32_t& left, uint32_t& right) const;
    void Decrypt(uint32_t& left, uint32_t& right) const;

private:
    Blowfish() = default;
    uint32_t Mix(uint32_t half) const;

    uint32_t p[18];
    uint32_t s[4][256];
};

}  // namespace Core::Cryptography
