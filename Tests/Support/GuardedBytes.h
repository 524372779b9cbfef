#pragma once

#include <sys/mman.h>
#include <unistd.h>

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>

// A copy of some bytes that ends where the memory ends: whoever reads on crashes, also a library
// that no sanitizer looks into.
class GuardedBytes {
public:
    GuardedBytes(const void* data, size_t size) {
        const size_t page = getpagesize();
        const size_t room = (size + page - 1) / page * page;
        mappedSize = room + page;
        mapped = static_cast<uint8_t*>(
            mmap(nullptr, mappedSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0));
        mprotect(mapped + room, page, PROT_NONE);
        bytes = {mapped + room - size, size};
        if (size > 0)
            std::memcpy(bytes.data(), data, size);
    }
    GuardedBytes(const GuardedBytes&) = delete;
    GuardedBytes& operator=(const GuardedBytes&) = delete;
    ~GuardedBytes() { munmap(mapped, mappedSize); }

    std::span<uint8_t> bytes;

private:
    uint8_t* mapped;
    size_t mappedSize;
};
