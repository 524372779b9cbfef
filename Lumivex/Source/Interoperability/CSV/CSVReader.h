#pragma once

#include <vector>

#include "Core/Types/String.h"

namespace Core::IO {
class TextFileReader;
}

namespace Interoperability::CSV {

// Reads a table whose first row tells whether tabs, commas or semicolons separate the fields.
// Fields are trimmed. One in double quotes may hold separators, line breaks and doubled quotes.
class CSVReader {
public:
    using Line = std::vector<Core::Types::String>;

    // False when the text, or any line of it, is in no encoding that can be read.
    bool Read(Core::IO::TextFileReader& reader);

    Line Headers;
    std::vector<Line> Lines;  // without the empty ones
};

}  // namespace Interoperability::CSV
