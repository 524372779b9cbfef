#include "Core/IO/Buffer.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "Core/Assert.h"

namespace Core::IO {

Buffer::~Buffer() {
    std::free(data);
}

bool Buffer::Reserve(uint32_t dataSize) {
    if (capacity - length >= dataSize)
        return true;
    uint32_t wanted = dataSize < 8 ? 8 : dataSize < 16 ? 16 : dataSize;
    if (data) {
        const uint32_t maxDataSize = 0xFFFFFFFF - length;
        CORE_ASSERT("Core/Library/Core/IO/Buffer", dataSize < maxDataSize);
        wanted = std::max(length + dataSize, capacity < 0x80000000 ? 2 * capacity : 0xFFFFFFFF);
    }
    void* block = std::realloc(data, wanted);
    if (!block)
        return false;
    data = static_cast<uint8_t*>(block);
    capacity = wanted;
    return true;
}

bool Buffer::Append(const void* bytes, uint32_t count) {
    if (!Reserve(count))
        return false;
    if (count > 0)
        std::memcpy(data + length, bytes, count);
    length += count;
    return true;
}

void Buffer::RemoveFront(uint32_t count) {
    CORE_ASSERT("Core/Library/Core/IO/Buffer", count <= length);
    length -= count;
    if (count > 0 && length > 0)
        std::memmove(data, data + count, length);
}

}  // namespace Core::IO
