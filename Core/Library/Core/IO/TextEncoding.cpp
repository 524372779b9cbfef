#include "Core/IO/TextEncoding.h"

#include <cstring>
#include <string>

namespace Core::IO {

using Types::String;

namespace {

template <typename Unit>
const uint8_t* Find(TextEnd kind, const uint8_t* from, const uint8_t* to) {
    for (; to - from >= static_cast<ptrdiff_t>(sizeof(Unit)); from += sizeof(Unit)) {
        Unit unit;
        std::memcpy(&unit, from, sizeof unit);
        if (unit > '\r')
            continue;
        if (unit == 0 ? kind != TextEnd::Line
                      : kind != TextEnd::Zero && (unit == '\n' || unit == '\r'))
            break;
    }
    return from;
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
    std::u16string units(length / sizeof(char16_t), 0);
    std::memcpy(units.data(), bytes, units.size() * sizeof(char16_t));
    const auto count = static_cast<int64_t>(units.size());
    return encoding == TextEncoding::Utf16 ? String::FromUtf16(units.data(), count)
                                           : String::FromUcs2(units.data(), count);
}

const uint8_t* FindTextEnd(TextEncoding encoding, TextEnd kind, const uint8_t* from,
                           const uint8_t* to) {
    return GetUnitSize(encoding) == 1 ? Find<uint8_t>(kind, from, to)
                                      : Find<uint16_t>(kind, from, to);
}

}  // namespace Core::IO
