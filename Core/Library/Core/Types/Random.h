#pragma once

#include <cstdint>

namespace Core::Types {

// The WELL512a generator of Panneton, L'Ecuyer and Matsumoto. Effects seed it with constants of
// their own, so that they look the same on every run.
class Random {
public:
    explicit Random(uint32_t seed) { Seed(seed); }

    void Seed(uint32_t seed) {
        state[0] = seed;
        for (uint32_t k = 1; k < 16; ++k)
            state[k] = 1812433253 * (state[k - 1] ^ (state[k - 1] >> 30)) + k;
        index = 0;
    }
    uint32_t Next() {
        uint32_t a = state[index];
        uint32_t c = state[(index + 13) & 15];
        const uint32_t b = a ^ c ^ (a << 16) ^ (c << 15);
        c = state[(index + 9) & 15];
        c ^= c >> 11;
        a = state[index] = b ^ c;
        const uint32_t d = a ^ ((a << 5) & 0xDA442D24);
        index = (index + 15) & 15;
        a = state[index];
        return state[index] = a ^ b ^ d ^ (a << 2) ^ (b << 18) ^ (c << 28);
    }

private:
    uint32_t state[16];
    uint32_t index;
};

}  // namespace Core::Types
