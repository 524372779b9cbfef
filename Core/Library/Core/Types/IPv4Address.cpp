/*
 * Converts addresses between a number in host order and dotted text. Parsing takes one field per
 * round, shifts it into the result and hands that over only when exactly four fields were read.
 */
#include "Core/Types/IPv4Address.h"

#include <algorithm>

#include "Core/Types/StringFormatter.h"

namespace Core::Types {

String FormatIPv4Address(uint32_t address) {
    return String::FormatWithUnsigned(U"{0}.{1}.{2}.{3}", address >> 24)
        .AppendUnsigned(address >> 16 & 0xFF)
        .AppendUnsigned(address >> 8 & 0xFF)
        .AppendUnsigned(address & 0xFF)
        .ToString();
}

bool ParseIPv4Address(const String& text, uint32_t& address) {
    std::u32string_view rest = text.View();
    uint32_t result = 0;
    int fields = 0;
    while (true) {
        // Dots too many are forgiven, and so is what follows the digits of a field.
        rest.remove_prefix(std::min(rest.find_first_not_of(U'.'), rest.size()));
        // Tested after the dots are dropped, so the last dot of "1.2.3.4." starts no fifth field.
        if (rest.empty())
            break;
        // Without another dot, find gives npos and the field is all that is left.
        const std::u32string_view field = rest.substr(0, rest.find(U'.'));
        rest.remove_prefix(field.size());
        const size_t start = std::min(field.find_first_not_of(U" \t"), field.size());
        // "12ab" reads as 12, while "ab" has no digits, leaves start equal to end and is refused.
        const size_t end = std::min(field.find_first_not_of(U"0123456789", start), field.size());
        uint32_t value = 0;
        // Stops as soon as the value passes 255, so a long row of digits cannot overflow: 999999
        // ends at 999.
        for (size_t i = start; i < end && value < 256; ++i)
            value = value * 10 + (field[i] - U'0');
        if (start == end || value > 255 || ++fields > 4)
            return false;
        result = result << 8 | value;
    }
    if (fields != 4)
        return false;
    address = result;
    return true;
}

}  // namespace Core::Types
