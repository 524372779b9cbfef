/*
 * Puts the separator before each field but the first of a row, for which rowHasField remembers
 * whether the row has begun.
 */
#include "Interoperability/CSV/CSVWriter.h"

namespace Interoperability::CSV {

void CSVWriter::WriteField(Core::Types::String text) {
    if (rowHasField)
        WriteUInt8(separator);
    rowHasField = true;
    // The 0 ends the list, since find_first_of takes a null-terminated string here.
    const char32_t special[] = {char32_t(separator), U'"', U'\r', U'\n', 0};
    if (text.View().find_first_of(special) == std::u32string_view::npos) {
        WriteUtf8Text(text);
        return;
    }
    text.Replace(U"\"", U"\"\"");
    WriteUInt8('"');
    WriteUtf8Text(text);
    WriteUInt8('"');
}

void CSVWriter::EndRow() {
    Write("\r\n", 2);
    rowHasField = false;
}

}  // namespace Interoperability::CSV
