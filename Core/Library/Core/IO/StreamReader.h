#pragma once

#include <cstdint>

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::IO {

// Reading interface of files, memory and the streams layered on them. Nothing throws: a read that
// cannot be served sets the failed flag, which stays set, and gives zeros or null.
class StreamReader : public Destructable {
public:
    static constexpr uint32_t unknown = 0xFFFFFFFF;

    virtual uint32_t GetPosition() const = 0;  // bytes consumed
    virtual uint32_t GetRemaining() = 0;       // `unknown` when the source cannot tell, or for more
    virtual bool HasFailed() const = 0;
    virtual void Seek(int32_t offset, bool absolute) = 0;

    virtual Types::String ReadString() = 0;    // u32 n, then n - 1 bytes of UTF-8; 0 is null
    virtual Types::String ReadUcs1Text() = 0;  // up to a zero
    virtual Types::String ReadUcs1Line() = 0;  // up to LF, CR or CR LF
    virtual Types::String ReadUcs2Text() = 0;
    virtual Types::String ReadUcs2Line() = 0;
    virtual Types::String ReadUtf8Text() = 0;
    virtual Types::String ReadUtf8Line() = 0;
    virtual Types::String ReadUtf16Line() = 0;

    // Exactly `length` bytes, or the failed flag is set and the rest of `data` is zero. Null data
    // skips the bytes.
    virtual uint32_t Read(void* data, uint32_t length) = 0;
    // Up to `length` bytes, fewer only at the end of the data; never sets the flag by itself.
    virtual uint32_t ReadSome(void* data, uint32_t length) = 0;

    uint8_t ReadUInt8();
    uint16_t ReadUInt16();  // little-endian, as all integers on streams
    uint32_t ReadUInt32();
    Types::Uuid ReadUuid();
};

}  // namespace Core::IO
