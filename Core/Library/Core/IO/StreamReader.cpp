/*
 * Reads byte blocks, uuids and strings on top of the virtual reads. ReadString decodes in place
 * when all bytes are at hand and otherwise collects them through ReadInto, which takes memory
 * piece by piece if the source cannot tell its length.
 */
#include "Core/IO/StreamReader.h"

#include <algorithm>
#include <bit>

#include "Core/IO/Buffer.h"

namespace Core::IO {

static_assert(std::endian::native == std::endian::little, "numbers are read as they are stored");

bool StreamReader::ReadInto(Buffer& target, uint32_t length) {
    const uint32_t remaining = GetRemaining();
    if (length > remaining || length >= unknown - target.length) {
        Fail();
        return false;
    }
    // A source that knows its length vouches for all of it.
    const uint32_t piece = remaining == unknown ? 1 << 20 : length;
    while (length > 0) {
        const uint32_t wanted = std::min(length, piece);
        if (!target.Reserve(wanted)) {
            Fail();
            return false;
        }
        if (Read(target.data + target.length, wanted) != wanted)
            return false;
        // Raised only once a piece has arrived, so after a failure the target keeps the whole
        // pieces before it.
        target.length += wanted;
        length -= wanted;
    }
    return !failed;
}

Types::Uuid StreamReader::ReadUuid() {
    Types::Uuid value;
    // After a short read the value may be partly filled, so a fresh one is returned.
    return Read(value.bytes.data(), sizeof value.bytes) == sizeof value.bytes ? value
                                                                              : Types::Uuid();
}

Types::String StreamReader::ReadString() {
    const uint32_t size = ReadUInt32();
    if (failed || size == 0)
        return {};
    // The size counts a zero that is not stored: "abc" is 4, followed by three bytes.
    if (size == 1)
        return U"";
    const uint32_t length = size - 1;
    if (length > 0x7FFFFFFF) {
        Fail();
        return {};
    }
    if (length <= static_cast<size_t>(end - next)) {
        next += length;
        return DecodeText(TextEncoding::Utf8, next - length, length);
    }
    Buffer text;
    if (!ReadInto(text, length))
        return {};
    return DecodeText(TextEncoding::Utf8, text.data, length);
}

}  // namespace Core::IO
