#pragma once

#include <cstddef>
#include <cstdint>

#include "Core/Types/String.h"

namespace Core::IO {

enum class TextEncoding : uint32_t {
    Unsupported,  // lines and texts are null
    Ucs1,         // each byte one character
    Utf8,
    Utf16,  // little-endian
    Ucs2,   // little-endian, each unit one character
};

constexpr uint32_t GetUnitSize(TextEncoding encoding) {
    return encoding >= TextEncoding::Utf16 ? 2 : 1;
}

// The bytes may lie at any address. Invalid text gives null, and so does an unsupported encoding.
Types::String DecodeText(TextEncoding encoding, const uint8_t* bytes, size_t length);

enum class TextEnd { Zero, Line, ZeroOrLine };

// The first unit that ends the text, or where the last whole unit stops when there is none. A line
// ends at LF or CR.
const uint8_t* FindTextEnd(TextEncoding encoding, TextEnd kind, const uint8_t* from,
                           const uint8_t* to);

}  // namespace Core::IO
