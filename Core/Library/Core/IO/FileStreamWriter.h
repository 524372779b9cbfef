#pragma once

#include "Core/IO/BufferedStreamWriter.h"

namespace Core::IO {

class File;

// Writes a file, which opens with the first bytes that reach it and stays open. Whoever owns the
// file finishes the writer and then closes the file: only what Close says counts.
class FileStreamWriter : public BufferedStreamWriter {
public:
    explicit FileStreamWriter(File& file) : file(file) {}

protected:
    bool WriteToSink(const void* data, uint32_t length) override;

private:
    File& file;
};

}  // namespace Core::IO
