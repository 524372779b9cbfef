#pragma once

#include <memory>

#include "Core/IO/StreamWriter.h"

namespace Core::IO {

// Cuts what is written into blocks with a checksum each:
//
//   u32 length, never 0 | the bytes | u32 Adler-32 of the bytes | next block ... | u32 0
//
// Finish writes the end marker; it leaves flushing and finishing the target to the target's owner.
class CrcStreamWriter : public StreamWriter {
public:
    explicit CrcStreamWriter(StreamWriter& target) : target(target) {}

    uint32_t GetPosition() const override { return position; }
    bool HasFailed() const override { return target.HasFailed(); }
    bool Write(const void* data, uint32_t length) override;
    void Flush() override;  // ends the block
    void Finish() override;

private:
    static constexpr uint32_t blockSize = 16 * 1024;

    void WriteBlock(const uint8_t* bytes, uint32_t length);

    StreamWriter& target;
    std::unique_ptr<uint8_t[]> block = std::make_unique_for_overwrite<uint8_t[]>(blockSize);
    uint32_t fill = 0;
    uint32_t position = 0;
};

}  // namespace Core::IO
