/*
 * Collects arguments as slices of one UTF-32 text and puts them in place of the placeholders only
 * when the result is asked for. Adding an argument first records where its slice starts and then
 * appends its text; a slice ends where the next one begins. Measuring and writing share one walk
 * over the format, so both see the same pieces. The static helpers on String return the formatter
 * itself, so that callers can go on adding arguments.
 */
#include "Core/Types/StringFormatter.h"

#include <algorithm>
#include <charconv>
#include <cstdarg>
#include <cstring>
#include <iterator>

#include "Core/Assert.h"
#include "Platform/System/Numbers.h"

namespace Core::Types {

using Formatter = String::Formatter;

void Formatter::StartArgument() {
    // Runs before the argument's text is appended, because the present size becomes its start:
    // after "ab" and "c" the starts are 0 and 2.
    CORE_ASSERT("Core/Library/Core/Types/StringFormatter", count < starts.size());
    starts[count++] = static_cast<uint32_t>(arguments.size());
}

Formatter& Formatter::AddArgument(const String& argument) {
    StartArgument();
    arguments += argument.View();
    return *this;
}

Formatter& Formatter::AddAsciiArgument(const char* argument) {
    StartArgument();
    // Null still counts as an argument, an empty one, so that later ones keep their numbers.
    if (argument) {
        // Unsigned, because a signed char of 0xB0 would widen to 0xFFFFFFB0 instead of U+00B0.
        const auto* bytes = reinterpret_cast<const unsigned char*>(argument);
        arguments.append(bytes, bytes + std::strlen(argument));
    }
    return *this;
}

Formatter& Formatter::AddPrintfArgument(const char* printfFormat, ...) {
    char buffer[64];
    va_list values;
    va_start(values, printfFormat);
    const int length = Platform::System::FormatNumbers(buffer, sizeof buffer, printfFormat, values);
    va_end(values);
    return AddAsciiArgument(length < 0 ? nullptr : buffer);
}

Formatter& Formatter::AppendInt(int32_t value) {
    char digits[12]{};  // as many as -2147483648 has, and a terminating zero
    std::to_chars(digits, std::end(digits), value);
    return AddAsciiArgument(digits);
}

Formatter& Formatter::AppendUnsigned(uint32_t value, int width) {
    // The second width is the precision, which is what pads with zeros: 7 with width 3 gives
    // "007".
    return width == -1 ? AddPrintfArgument("%u", value)
                       : AddPrintfArgument("%*.*u", width, width, value);
}

template <typename Use>
void Formatter::ForEachPiece(Use use) const {
    const std::u32string_view source = format.View();
    size_t start = 0;
    for (size_t at = 0; (at = source.find(U'{', at)) != source.npos;) {
        // One digit between braces is needed, so "{12}" and "{x}" stay as plain text. The size
        // test comes first and keeps both look-aheads in range. Arguments are not searched, so
        // braces in them stay too.
        const bool placeholder = at + 2 < source.size() && source[at + 1] >= '0' &&
                                 source[at + 1] <= '9' && source[at + 2] == '}';
        if (!placeholder) {
            ++at;
            continue;
        }
        use(source.substr(start, at - start));
        // An argument that was never added leaves nothing in its place.
        if (const uint32_t i = source[at + 1] - '0'; i < count) {
            const size_t end = i + 1 < count ? starts[i + 1] : arguments.size();
            use(std::u32string_view(arguments).substr(starts[i], end - starts[i]));
        }
        start = at += 3;
    }
    use(source.substr(start));
}

size_t Formatter::GetLength() const {
    size_t length = 1;
    ForEachPiece([&](std::u32string_view piece) { length += piece.size(); });
    return length;
}

String Formatter::ToString() const {
    char32_t* out;
    // GetLength counts the terminating zero, which is taken off here. The second walk then fills
    // exactly what the first one measured.
    String result = Allocate(GetLength() - 1, out);
    ForEachPiece(
        [&](std::u32string_view piece) { out = std::copy(piece.begin(), piece.end(), out); });
    return result;
}

Formatter String::FormatWithString(const String& format, const String& argument) {
    Formatter formatter(format);
    formatter.AddArgument(argument);
    return formatter;
}

Formatter String::FormatWithInt(const String& format, int32_t argument) {
    Formatter formatter(format);
    formatter.AppendInt(argument);
    return formatter;
}

Formatter String::FormatWithUnsigned(const String& format, uint32_t argument, int width) {
    Formatter formatter(format);
    formatter.AppendUnsigned(argument, width);
    return formatter;
}

}  // namespace Core::Types
