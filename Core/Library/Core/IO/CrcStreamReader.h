#pragma once

#include "Core/IO/Buffer.h"
#include "Core/IO/BufferedStreamReader.h"

namespace Core::IO {

// Reads what a CrcStreamWriter wrote. Only bytes of blocks whose checksum is right are handed out.
// At the first bad block the reader stops, has failed and says why. A source that ends too early
// ends the data without a message; the layer above misses the rest.
class CrcStreamReader : public BufferedStreamReader {
public:
    explicit CrcStreamReader(StreamReader& source);

    bool HasFailed() const override { return failed || !message.IsNull(); }
    // Null while all is well. Read it when no other thread uses the reader any more.
    const Types::String& GetMessage() const { return message; }

protected:
    uint32_t GetSourceRemaining() override;
    uint32_t ReadFromSource(void* data, uint32_t length) override;

private:
    bool ReadBlock();

    StreamReader& source;
    uint32_t nextLength;  // 0 after the last block
    Buffer block;
    uint32_t blockIndex = 0;
    Types::String message;
};

}  // namespace Core::IO
