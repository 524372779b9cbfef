/*
 * Finds where a text or line ends in raw bytes, and decodes a given number of them. The two steps
 * are separate: DecodeText takes the length as the caller found it, for example with FindTextEnd.
 */
#include "Core/IO/TextEncoding.h"

#include <cstring>
#include <string>

namespace Core::IO {

using Types::String;

namespace {

template <typename Unit>
const uint8_t* Find(TextEnd kind, const uint8_t* from, const uint8_t* to) {
    // Steps by whole units, so a zero byte inside a two-byte character does not match. Without a
    // terminator the result is where less than one unit is left, possibly one byte before the end.
    for (; to - from >= static_cast<ptrdiff_t>(sizeof(Unit)); from += sizeof(Unit)) {
        Unit unit;
        std::memcpy(&unit, from, sizeof unit);
        // CR is the highest unit that can end anything, so one comparison passes over ordinary
        // characters.
        if (unit > '\r')
            continue;
        if (unit == 0 ? kind != TextEnd::Line
                      : kind != TextEnd::Zero && (unit == '\n' || unit == '\r'))
            break;
    }
    return from;
}

// A string ends at an unpaired surrogate, and would lose what stands behind it.
String DecodeUtf16(const std::u16string& units) {
    const String text = String::FromUtf16(units.data(), static_cast<int64_t>(units.size()));
    size_t decoded = 0;
    // Characters above 0xFFFF took two units. Stopping at a zero is fine, but for a, 0xD800, b
    // only one unit is decoded and the result is null.
    for (const char32_t character : text.View())
        decoded += character > 0xFFFF ? 2 : 1;
    return decoded == units.size() || units[decoded] == 0 ? text : String();
}

}  // namespace

String DecodeText(TextEncoding encoding, const uint8_t* bytes, size_t length) {
    if (encoding == TextEncoding::Unsupported)
        return {};
    if (length == 0)
        return U"";
    const auto* text = reinterpret_cast<const char*>(bytes);
    if (encoding == TextEncoding::Ucs1)
        return String::FromUcs1(text, static_cast<int64_t>(length));
    if (encoding == TextEncoding::Utf8)
        return String::FromUtf8(text, static_cast<int64_t>(length));
    // Copied because the bytes may be unaligned; an odd last byte is dropped, so 5 bytes give 2
    // units.
    std::u16string units(length / sizeof(char16_t), 0);
    std::memcpy(units.data(), bytes, units.size() * sizeof(char16_t));
    return encoding == TextEncoding::Utf16
               ? DecodeUtf16(units)
               : String::FromUcs2(units.data(), static_cast<int64_t>(units.size()));
}

const uint8_t* FindTextEnd(TextEncoding encoding, TextEnd kind, const uint8_t* from,
                           const uint8_t* to) {
    return GetUnitSize(encoding) == 1 ? Find<uint8_t>(kind, from, to)
                                      : Find<uint16_t>(kind, from, to);
}

}  // namespace Core::IO
