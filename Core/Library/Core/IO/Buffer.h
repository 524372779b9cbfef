#pragma once

#include <cstdint>

namespace Core::IO {

// A growable block of bytes. Writers append at `length` after they have reserved room.
class Buffer {
public:
    Buffer() = default;
    Buffer(const Buffer&) = delete;
    Buffer& operator=(const Buffer&) = delete;
    ~Buffer();

    // Makes room for that many more bytes, at least doubling the block. False when there is not
    // enough memory; the content stays. To pass 4 GiB is a fault of the caller.
    bool Reserve(uint32_t dataSize);
    bool Append(const void* bytes, uint32_t count);
    void RemoveFront(uint32_t count);  // moves the rest

    uint8_t* data = nullptr;
    uint32_t capacity = 0;
    uint32_t length = 0;
};

}  // namespace Core::IO
