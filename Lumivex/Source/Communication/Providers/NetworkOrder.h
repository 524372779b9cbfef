#pragma once

#include <cstdint>

namespace Communication::Providers {

// Numbers as most protocols send them, with the highest byte first.
inline uint16_t ReadNetwork16(const uint8_t* data) {
    return static_cast<uint16_t>(data[0] << 8 | data[1]);
}
inline uint32_t ReadNetwork32(const uint8_t* data) {
    return uint32_t{ReadNetwork16(data)} << 16 | ReadNetwork16(data + 2);
}

}  // namespace Communication::Providers
