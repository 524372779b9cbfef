#pragma once

#include "Core/IO/StreamReader.h"

namespace Core::IO {

// Reads a block of memory in place. The block belongs to the caller and outlives the reader.
class MemoryStreamReader : public StreamReader {
public:
    MemoryStreamReader(const void* data, uint32_t size);

    uint32_t GetRemaining() override { return static_cast<uint32_t>(end - next); }
    void Seek(int32_t offset, bool absolute) override;  // anywhere in the block and to its end
    // The address of the next bytes, which are then consumed; null when there are not as many.
    const uint8_t* ReadInPlace(uint32_t length);

    // Text must have its zero. A line may hold zeros; after the last one comes null, which is no
    // failure.
    Types::String ReadText(TextEncoding encoding) override;
    Types::String ReadLine(TextEncoding encoding) override;

protected:
    uint32_t ReadExactly(void* data, uint32_t length) override;
    uint32_t ReadAvailable(void* data, uint32_t length) override;

private:
    const uint8_t* data;
    uint32_t size;
};

}  // namespace Core::IO
