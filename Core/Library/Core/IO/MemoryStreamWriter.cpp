/*
 * Appends to whichever of the two targets the constructor set. A failed append sets the flag,
 * after which position stands still and every Write returns false.
 */
#include "Core/IO/MemoryStreamWriter.h"

#include <new>

#include "Core/IO/Buffer.h"

namespace Core::IO {

bool MemoryStreamWriter::Write(const void* data, uint32_t length) {
    if (bytes) {
        try {
            bytes->AppendRange(static_cast<const uint8_t*>(data), length);
        } catch (const std::bad_alloc&) {
            failed = true;
        }
    } else if (!(data ? buffer->Append(data, length) : buffer->Reserve(length))) {
        failed = true;
    }
    if (!failed)
        position += length;
    return !failed;
}

}  // namespace Core::IO
