#include "Core/IO/CrcStreamReader.h"

#include <zlib.h>

#include <algorithm>

#include "Core/Types/StringFormatter.h"

namespace Core::IO {

CrcStreamReader::CrcStreamReader(StreamReader& source)
    : BufferedStreamReader(8 * 1024), source(source), nextLength(source.ReadUInt32()) {}

uint32_t CrcStreamReader::GetSourceRemaining() {
    return nextLength != 0 ? unknown : block.length - blockIndex;
}

uint32_t CrcStreamReader::ReadFromSource(void* data, uint32_t length) {
    uint32_t sum = 0;
    while (sum < length && (blockIndex < block.length || ReadBlock())) {
        const uint32_t count = std::min(length - sum, block.length - blockIndex);
        std::memcpy(static_cast<uint8_t*>(data) + sum, block.data + blockIndex, count);
        blockIndex += count;
        sum += count;
    }
    return sum;
}

bool CrcStreamReader::ReadBlock() {
    constexpr uint32_t maxLength = 0x3FFFFFFF;
    const uint32_t length = std::exchange(nextLength, 0);
    blockIndex = block.length = 0;
    if (length == 0)
        return false;
    if (length > maxLength) {
        message =
            Types::String::FormatWithUnsigned(U"Unsupported block size ({0})", length).ToString();
        return false;
    }
    uint32_t stored;
    if (!source.ReadInto(block, length) || source.Read(&stored, sizeof stored) != sizeof stored) {
        block.length = 0;
        return false;
    }
    const auto computed = static_cast<uint32_t>(adler32(1, block.data, length));
    if (computed != stored) {
        message = Types::String::FormatWithUnsigned(U"CRC mismatch ({0} vs {1} near {2})", computed)
                      .AppendUnsigned(stored)
                      .AppendUnsigned(GetPosition())
                      .ToString();
        block.length = 0;
        return false;
    }
    nextLength = source.ReadUInt32();
    return true;
}

}  // namespace Core::IO
