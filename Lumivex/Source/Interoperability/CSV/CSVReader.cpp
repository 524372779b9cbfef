/*
 * Turns text into a header line and lines of fields. Read first joins all lines, because a quoted
 * field may run over several of them, and then TakeLine and TakeField consume the text from the
 * front through one shrinking view.
 */
#include "Interoperability/CSV/CSVReader.h"

#include <algorithm>
#include <string>
#include <string_view>

#include "Core/IO/TextFileReader.h"

namespace Interoperability::CSV {

using Core::Types::String;

namespace {

// A separator must outnumber both others, else tabs are assumed: two commas and two semicolons
// give a tab.
char32_t ChooseSeparator(std::u32string_view headers) {
    const auto tabs = std::ranges::count(headers, U'\t');
    const auto commas = std::ranges::count(headers, U',');
    const auto semicolons = std::ranges::count(headers, U';');
    if (semicolons > std::max(tabs, commas))
        return U';';
    return commas > std::max(tabs, semicolons) ? U',' : U'\t';
}

String Trim(std::u32string_view text) {
    constexpr std::u32string_view blanks = U"\t\n\r ";
    const size_t first = text.find_first_not_of(blanks);
    if (first == text.npos)
        return U"";
    return String::FromUtf32(text.substr(first, text.find_last_not_of(blanks) + 1 - first));
}

bool Skip(std::u32string_view& text, char32_t character) {
    if (!text.starts_with(character))
        return false;
    text.remove_prefix(1);
    return true;
}

String TakeField(std::u32string_view& text, char32_t separator) {
    std::u32string field;
    for (bool isQuoted = Skip(text, U'"'); !text.empty();) {
        if (!isQuoted && (text[0] == separator || text[0] == U'\n'))
            break;
        // Of two quotes in a row the first is skipped here and the second added below, so "a
        // ""b""" becomes a "b". A single quote ends the quoting, and what follows up to the
        // separator still belongs to the field.
        if (isQuoted && Skip(text, U'"') && !text.starts_with(U'"')) {
            isQuoted = false;
            continue;
        }
        field += text[0];
        text.remove_prefix(1);
    }
    return Trim(field);
}

CSVReader::Line TakeLine(std::u32string_view& text, char32_t separator) {
    CSVReader::Line line;
    // Each separator promises another field, even an empty one: "a," gives two.
    do
        line.push_back(TakeField(text, separator));
    while (Skip(text, separator));
    Skip(text, U'\n');
    return line;
}

}  // namespace

bool CSVReader::Read(Core::IO::TextFileReader& reader) {
    reader.DetectEncoding();
    if (reader.GetEncoding() == Core::IO::TextEncoding::Unsupported)
        return false;
    std::u32string text;
    while (reader.GetRemaining() > 0) {
        const String line = reader.ReadLine(reader.GetEncoding());
        if (line.IsNull())
            return false;
        // The last line gets its break too.
        text.append(line.View()).push_back(U'\n');
    }

    std::u32string_view rest = text;
    const char32_t separator = ChooseSeparator(rest.substr(0, rest.find(U'\n')));
    Headers = TakeLine(rest, separator);
    while (!rest.empty()) {
        if (!Skip(rest, U'\n'))
            Lines.push_back(TakeLine(rest, separator));
    }
    return true;
}

}  // namespace Interoperability::CSV
