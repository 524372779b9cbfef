#pragma once

#include <memory>

#include "Core/IO/StreamReader.h"

namespace Core::IO {

// Puts a buffer in front of a source. Derived classes supply the two source operations.
class BufferedStreamReader : public StreamReader {
public:
    uint32_t GetRemaining() override;
    // Forwards by reading; backwards fails unless the derived class knows better.
    void Seek(int32_t offset, bool absolute) override;
    // Copies the next bytes without consuming them. Fails the reader when there are not as many,
    // and for more than the buffer holds.
    bool Peek(void* data, uint32_t length);

    // Text without its zero at the end of the data gives null. A line also ends at a zero, and at
    // the end of the data; after the last line the reader has failed.
    Types::String ReadText(TextEncoding encoding) override;
    Types::String ReadLine(TextEncoding encoding) override;

protected:
    explicit BufferedStreamReader(uint32_t capacity)
        : buffer(std::make_unique_for_overwrite<uint8_t[]>(capacity)), capacity(capacity) {
        next = end = buffer.get();
    }

    // Bytes that the source can still deliver, `unknown` when it cannot tell.
    virtual uint32_t GetSourceRemaining() = 0;
    // Delivers `length` bytes unless the data ends; 0 means its end or a failure.
    virtual uint32_t ReadFromSource(void* data, uint32_t length) = 0;

    uint32_t ReadExactly(void* data, uint32_t length) override;
    uint32_t ReadAvailable(void* data, uint32_t length) override;
    void DropBuffered(uint64_t newPosition);

private:
    // Moves what is at hand to the front of the buffer and reads more behind it; false at the end.
    bool Refill();
    // Reads a text and the unit that ends it, which is returned. -1 when the data ends first; the
    // text is then what was left.
    int TakeText(TextEncoding encoding, TextEnd kind, Types::String& text);

    std::unique_ptr<uint8_t[]> buffer;
    uint32_t capacity;
};

}  // namespace Core::IO
