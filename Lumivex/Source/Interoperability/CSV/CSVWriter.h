#pragma once

#include "Core/IO/FileStreamWriter.h"
#include "Core/Types/String.h"

namespace Interoperability::CSV {

// Writes a table in UTF-8, quoted as RFC 4180 has it.
class CSVWriter : public Core::IO::FileStreamWriter {
public:
    CSVWriter(Core::IO::File& file, char separator)
        : FileStreamWriter(file), separator(separator) {}

    void WriteField(Core::Types::String text);
    void EndRow();

private:
    const char separator;
    bool rowHasField = false;
};

}  // namespace Interoperability::CSV
