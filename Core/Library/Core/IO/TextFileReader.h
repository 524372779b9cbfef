#pragma once

#include "Core/IO/FileStreamReader.h"

namespace Core::IO {

// Reads a text file of unknown encoding line by line:
//
//   reader.DetectEncoding();
//   while (reader.GetRemaining() > 0) {
//       const String line = reader.ReadLine(reader.GetEncoding());
//       if (line.IsNull())
//           return false;  // it is no text of that encoding, and more lines may follow
//       ...
//   }
//
// Files of one to three bytes have no lines.
class TextFileReader : public FileStreamReader {
public:
    using FileStreamReader::FileStreamReader;

    // Goes by the byte-order mark, which is then skipped, or by whether all of the file is UTF-8.
    void DetectEncoding();
    // Unsupported for the mark of an encoding that is not read. There is nothing to read then.
    TextEncoding GetEncoding() const { return encoding; }

private:
    bool IsUtf8();

    bool detected = false;
    TextEncoding encoding = TextEncoding::Unsupported;
};

}  // namespace Core::IO
