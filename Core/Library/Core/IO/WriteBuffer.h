#pragma once

#include <cstdint>
#include <type_traits>

#include "Core/IO/StreamWriter.h"
#include "Core/Types/Collections/ValBuffer.h"

namespace Core::IO {

// Writes an array as ReadBuffer reads it: u32 number of bytes, then the elements.
template <typename T>
void WriteBuffer(StreamWriter& writer, const Types::Collections::ValBuffer<T>& values) {
    static_assert(std::is_trivially_copyable_v<T>);
    const auto size = static_cast<uint32_t>(values.GetCount() * sizeof(T));
    writer.WriteUInt32(size);
    if (size > 0)
        writer.Write(values.GetData(), size);
}

}  // namespace Core::IO
