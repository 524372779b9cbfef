/*
 * Cuts a line into views of the caller's text, which must live as long as they are used; numbers
 * and strings are made from them on request.
 */
#include "Interoperability/WaveFront/Statement.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Interoperability::WaveFront {

void Statement::Parse(std::string_view line) {
    const size_t blank = line.find(' ');
    Keyword = blank == line.npos ? "" : line.substr(0, blank);
    Rest = blank == line.npos ? "" : line.substr(blank + 1);
    Split(false);
}

void Statement::Split(bool withQuotes) {
    Arguments.clear();
    for (size_t start = Rest.find_first_not_of(' '); start != Rest.npos;) {
        const bool isQuoted = withQuotes && Rest[start] == '"';
        start += isQuoted;
        // A quote that is not closed runs to the end. With quotes, "old oak" 2 gives two
        // arguments; without, it gives three.
        const size_t end = std::min(Rest.find(isQuoted ? '"' : ' ', start), Rest.size());
        Arguments.push_back(Rest.substr(start, end - start));
        start = Rest.find_first_not_of(' ', end + 1);
    }
}

float Statement::GetNumber(size_t argument) const {
    std::string_view text = Arguments[argument];
    // from_chars takes no leading plus sign, so "+1.5" would read as 0.
    text.remove_prefix(std::min(text.find_first_not_of("\t+"), text.size()));
    float number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return std::isfinite(number) ? number : 0;
}

Core::Types::String Statement::GetText(size_t argument) const {
    return Core::Types::String::FromUcs1(Arguments[argument].data(), Arguments[argument].size());
}

}  // namespace Interoperability::WaveFront
