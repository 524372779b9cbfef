#include "Core/IO/BufferedStreamWriter.h"

#include <algorithm>
#include <cstring>

namespace Core::IO {

bool BufferedStreamWriter::Write(const void* data, uint32_t length) {
    auto* bytes = static_cast<const uint8_t*>(data);
    while (length > 0 && !failed) {
        uint32_t count = length;
        if (fill == 0 && length >= capacity) {
            failed = !WriteToSink(bytes, length);
            if (failed)
                return false;
        } else {
            count = std::min(length, capacity - fill);
            std::memcpy(buffer.get() + fill, bytes, count);
            fill += count;
        }
        position += count;
        bytes += count;
        length -= count;
        if (fill == capacity)
            Flush();
    }
    return !failed;
}

void BufferedStreamWriter::Flush() {
    if (failed || fill == 0)
        return;
    failed = !WriteToSink(buffer.get(), fill);
    fill = 0;
}

}  // namespace Core::IO
