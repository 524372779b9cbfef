#pragma once

#include <cstdint>
#include <cstring>
#include <type_traits>

#include "Core/Destructable.h"
#include "Core/IO/TextEncoding.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::IO {

class Buffer;

// Reading interface of files, memory and the streams layered on them. Nothing throws: a read that
// cannot be served sets the failed flag, which stays set, and gives zeros or null.
//
//   read already | at hand | still in the source (none when reading from memory)
//                ^next     ^end = endPosition
//
// Small reads come out of what is at hand without a virtual call.
class StreamReader : public Destructable {
public:
    static constexpr uint32_t unknown = 0xFFFFFFFF;

    // Bytes consumed, modulo 2^32.
    uint32_t GetPosition() const { return static_cast<uint32_t>(endPosition - (end - next)); }
    // `unknown` when the source cannot tell, or for more. 0 always means the end of the data.
    virtual uint32_t GetRemaining() = 0;
    virtual bool HasFailed() const { return failed; }
    // From the start of the data, or from here. A place outside of the data fails the reader.
    virtual void Seek(int32_t offset, bool absolute) = 0;

    // Exactly `length` bytes, or the failed flag is set and the rest of `data` is zero. Null data
    // skips the bytes.
    uint32_t Read(void* data, uint32_t length) {
        return TakeAtHand(data, length) ? length : ReadExactly(data, length);
    }
    // Up to `length` bytes, fewer only at the end of the data; never sets the flag by itself.
    uint32_t ReadSome(void* data, uint32_t length) {
        return TakeAtHand(data, length) ? length : ReadAvailable(data, length);
    }
    // Appends exactly `length` bytes. Memory grows with the bytes that arrive, so the length may
    // come from the stream itself.
    bool ReadInto(Buffer& target, uint32_t length);

    // A number as it is stored, little-endian. Faster than Read, since the value need not lie in
    // memory.
    template <typename T>
    T ReadValue() {
        static_assert(std::is_arithmetic_v<T>);
        T value;
        return TakeAtHand(&value, sizeof value) ? value : ReadValueExactly<T>();
    }
    uint8_t ReadUInt8() { return ReadValue<uint8_t>(); }
    uint16_t ReadUInt16() { return ReadValue<uint16_t>(); }
    uint32_t ReadUInt32() { return ReadValue<uint32_t>(); }
    Types::Uuid ReadUuid();  // nil once the reader has failed

    Types::String ReadString();  // u32 n, then n - 1 bytes of UTF-8; 0 is null

    virtual Types::String ReadText(TextEncoding encoding) = 0;  // up to a zero
    virtual Types::String ReadLine(TextEncoding encoding) = 0;  // up to LF, CR or CR LF
    Types::String ReadUcs1Text() { return ReadText(TextEncoding::Ucs1); }
    Types::String ReadUcs1Line() { return ReadLine(TextEncoding::Ucs1); }
    Types::String ReadUcs2Text() { return ReadText(TextEncoding::Ucs2); }
    Types::String ReadUcs2Line() { return ReadLine(TextEncoding::Ucs2); }
    Types::String ReadUtf8Text() { return ReadText(TextEncoding::Utf8); }
    Types::String ReadUtf8Line() { return ReadLine(TextEncoding::Utf8); }
    Types::String ReadUtf16Line() { return ReadLine(TextEncoding::Utf16); }

protected:
    // Read and ReadSome when not enough is at hand.
    virtual uint32_t ReadExactly(void* data, uint32_t length) = 0;
    virtual uint32_t ReadAvailable(void* data, uint32_t length) = 0;

    void Fail() {
        failed = true;
        endPosition -= end - next;  // nothing is at hand any more
        end = next;
    }

    const uint8_t* next = nullptr;
    const uint8_t* end = nullptr;
    uint64_t endPosition = 0;
    bool failed = false;

private:
    bool TakeAtHand(void* data, uint32_t length) {
        // As numbers, since an address far beyond the end is no valid pointer.
        if (length == 0 ||
            reinterpret_cast<uintptr_t>(next) + length > reinterpret_cast<uintptr_t>(end))
            return false;
        if (data)
            std::memcpy(data, next, length);
        next += length;
        return true;
    }
    template <typename T>
    [[gnu::noinline]] T ReadValueExactly() {
        T value = 0;
        ReadExactly(&value, sizeof value);
        return value;
    }
};

}  // namespace Core::IO
