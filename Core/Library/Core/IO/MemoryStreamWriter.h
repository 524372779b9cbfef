#pragma once

#include "Core/IO/StreamWriter.h"
#include "Core/Types/Collections/ValBuffer.h"

namespace Core::IO {

class Buffer;

// Appends to a block of memory that belongs to the caller.
class MemoryStreamWriter : public StreamWriter {
public:
    explicit MemoryStreamWriter(Buffer& target) : buffer(&target) {}
    explicit MemoryStreamWriter(Types::Collections::ValBuffer<uint8_t>& target) : bytes(&target) {}

    uint32_t GetPosition() const override { return position; }
    bool HasFailed() const override { return failed; }
    // Null data only reserves room in a Buffer.
    bool Write(const void* data, uint32_t length) override;
    void Flush() override {}

private:
    Buffer* buffer = nullptr;
    Types::Collections::ValBuffer<uint8_t>* bytes = nullptr;
    uint32_t position = 0;
    bool failed = false;
};

}  // namespace Core::IO
