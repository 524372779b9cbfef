/*
 * Settles the encoding of a text file once, by its byte-order mark or else by its whole content,
 * and leaves the position where the text begins.
 */
#include "Core/IO/TextFileReader.h"

#include <bit>
#include <string_view>

namespace Core::IO {

void TextFileReader::DetectEncoding() {
    if (detected)
        return;
    detected = true;
    using namespace std::string_view_literals;
    // The sv suffix keeps the full length; without it the last mark would end at its first zero
    // and, being empty, match every file.
    struct {
        std::string_view mark;
        TextEncoding encoding;
    } constexpr marks[] = {
        {"\xEF\xBB\xBF"sv, TextEncoding::Utf8},
        {"\xFF\xFE"sv, TextEncoding::Utf16},
        {"\xFE\xFF"sv, TextEncoding::Unsupported},
        {"\0\0\xFE\xFF"sv, TextEncoding::Unsupported},
    };
    char start[4] = {};
    Peek(start, sizeof start);
    for (const auto& [mark, marked] : marks) {
        if (std::string_view(start, sizeof start).starts_with(mark)) {
            encoding = marked;
            Seek(static_cast<int32_t>(mark.size()), true);
            return;
        }
    }
    encoding = IsUtf8() ? TextEncoding::Utf8 : TextEncoding::Ucs1;
    Seek(0, true);
}

// Looks only at how lead and continuation bytes follow each other.
bool TextFileReader::IsUtf8() {
    uint8_t byte;
    while (ReadSome(&byte, 1) == 1) {
        // 0xE2 has three leading ones, so two bytes of the form 10xxxxxx must follow. A single one
        // is a continuation byte without a lead.
        const int ones = std::countl_one(byte);
        if (ones == 1)
            return false;
        for (int i = 1; i < ones && ones < 7; ++i)
            if (ReadSome(&byte, 1) == 0 || (byte & 0xC0) != 0x80)
                return false;
    }
    return true;
}

}  // namespace Core::IO
