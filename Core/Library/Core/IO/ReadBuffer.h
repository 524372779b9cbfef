#pragma once

#include <algorithm>
#include <cstdint>
#include <new>
#include <type_traits>

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamingContext.h"
#include "Core/Types/Collections/ValBuffer.h"

namespace Core::IO {

// Reads an array that is stored as u32 number of bytes, then the elements. Memory grows with the
// bytes that arrive. The buffer is empty and the result false when the reader or the context has
// failed, also when bytes are left over that make no whole element.
template <typename T>
bool ReadBuffer(StreamingContext& context, StreamReader& reader,
                Types::Collections::ValBuffer<T>& target) {
    static_assert(std::is_trivially_copyable_v<T>);
    target.SetCount(0);
    const uint32_t size = reader.ReadUInt32();
    if (context.HasFailed() || reader.HasFailed())
        return false;
    if (size % sizeof(T) != 0) {
        context.SetError();
        return false;
    }
    const uint32_t total = size / sizeof(T);
    constexpr uint32_t piece = std::max<uint32_t>((1 << 20) / sizeof(T), 1);
    constexpr uint32_t maxSize = 0x7FFFFFFF;
    try {
        if (size > maxSize)
            throw std::bad_alloc();
        for (uint32_t count = 0; count < total;) {
            const uint32_t added = std::min(piece, total - count);
            if (target.GetCapacity() < count + added)
                target.Reserve(std::min(total, std::max(count + added, 2 * count)));
            target.SetCount(count + added);
            const auto length = static_cast<uint32_t>(added * sizeof(T));
            if (reader.Read(target.GetData() + count, length) != length) {
                target.SetCount(0);
                return false;
            }
            count += added;
        }
    } catch (const std::bad_alloc&) {
        target.SetCount(0);
        context.SetError(U"ValBuffer memory allocation.");
        return false;
    }
    return true;
}

}  // namespace Core::IO
