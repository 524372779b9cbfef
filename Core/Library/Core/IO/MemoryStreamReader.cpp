/*
 * Serves reads straight from the caller's block. All of it is at hand from the start, so the base
 * class handles whatever fits and the virtual reads see only the rest. Text is found and decoded
 * in place, without a buffer in between.
 */
#include "Core/IO/MemoryStreamReader.h"

#include <algorithm>

namespace Core::IO {

using Types::String;

MemoryStreamReader::MemoryStreamReader(const void* data, uint32_t size)
    : data(static_cast<const uint8_t*>(data)), size(size) {
    next = this->data;
    end = next + size;
    endPosition = size;
}

uint32_t MemoryStreamReader::ReadExactly(void* target, uint32_t length) {
    // Read also comes here for a length of 0, which is no failure.
    if (length == 0)
        return 0;
    if (target)
        std::memset(target, 0, length);
    Fail();
    return 0;
}

uint32_t MemoryStreamReader::ReadAvailable(void* target, uint32_t length) {
    const uint32_t count = std::min(length, GetRemaining());
    return count > 0 ? Read(target, count) : 0;
}

void MemoryStreamReader::Seek(int32_t offset, bool absolute) {
    const int64_t target = absolute ? offset : int64_t{GetPosition()} + offset;
    if (target < 0 || target > size) {
        Fail();
        return;
    }
    next = data + target;
    // After a failure end stays at next, so a seek moves the position but brings no bytes back.
    end = failed ? next : data + size;
    endPosition = end - data;
}

const uint8_t* MemoryStreamReader::ReadInPlace(uint32_t length) {
    const uint8_t* start = next;
    return Read(nullptr, length) == length && !failed ? start : nullptr;
}

String MemoryStreamReader::ReadText(TextEncoding encoding) {
    const uint32_t unitSize = GetUnitSize(encoding);
    const uint8_t* stop = FindTextEnd(encoding, TextEnd::Zero, next, end);
    // The search also stops where less than one unit is left, which means that the zero is
    // missing.
    if (end - stop < unitSize) {
        Fail();
        return {};
    }
    const String text = DecodeText(encoding, next, stop - next);
    next = stop + unitSize;
    return text;
}

String MemoryStreamReader::ReadLine(TextEncoding encoding) {
    const uint32_t unitSize = GetUnitSize(encoding);
    if (end - next < unitSize)
        return {};
    const uint8_t* stop = FindTextEnd(encoding, TextEnd::Line, next, end);
    const String line = DecodeText(encoding, next, stop - next);
    next = end - stop < unitSize ? end : stop;
    // Starts at 0 because a one-byte encoding fills only the low byte.
    uint16_t unit = 0;
    // Consumes LF, CR or CR LF. After a lone CR the extra unit is given back, so "a\rb" leaves b
    // to be read next.
    if (ReadSome(&unit, unitSize) == unitSize && unit == '\r' &&
        ReadSome(&unit, unitSize) == unitSize && unit != '\n')
        next -= unitSize;
    return line;
}

}  // namespace Core::IO
