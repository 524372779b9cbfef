#pragma once

#include "Core/IO/BufferedStreamReader.h"

namespace Core::IO {

class File;

// Reads a file from its start. The file opens with the first operation that needs it; one that
// cannot be opened is empty and fails the reader. It stays with its owner and outlives the reader.
class FileStreamReader : public BufferedStreamReader {
public:
    // With a small buffer the system calls cost more than all the rest.
    explicit FileStreamReader(File& file) : BufferedStreamReader(128 * 1024), file(file) {}

    bool HasFailed() const override { return sourceFailed || failed; }
    void Seek(int32_t offset, bool absolute) override;  // backwards too

protected:
    uint32_t GetSourceRemaining() override;
    uint32_t ReadFromSource(void* data, uint32_t length) override;

private:
    bool EnsureOpen();

    File& file;
    bool opened = false;
    bool sourceFailed = false;
    uint64_t fileSize = 0;
};

}  // namespace Core::IO
