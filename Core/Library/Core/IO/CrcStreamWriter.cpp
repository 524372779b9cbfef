#include "Core/IO/CrcStreamWriter.h"

#include <zlib.h>

#include <algorithm>
#include <cstring>

namespace Core::IO {

bool CrcStreamWriter::Write(const void* data, uint32_t length) {
    auto* bytes = static_cast<const uint8_t*>(data);
    while (length > 0) {
        const uint32_t count = std::min(length, blockSize - fill);
        if (count == blockSize) {
            WriteBlock(bytes, count);
        } else {
            std::memcpy(block.get() + fill, bytes, count);
            fill += count;
            if (fill == blockSize)
                Flush();
        }
        position += count;
        bytes += count;
        length -= count;
    }
    return !HasFailed();
}

void CrcStreamWriter::Flush() {
    if (fill > 0)
        WriteBlock(block.get(), fill);
    fill = 0;
}

void CrcStreamWriter::Finish() {
    Flush();
    target.WriteUInt32(0);
}

void CrcStreamWriter::WriteBlock(const uint8_t* bytes, uint32_t length) {
    target.WriteUInt32(length);
    target.Write(bytes, length);
    target.WriteUInt32(static_cast<uint32_t>(adler32(1, bytes, length)));
}

}  // namespace Core::IO
