#include "Core/IO/BufferedStreamReader.h"

#include <algorithm>

#include "Core/IO/Buffer.h"

namespace Core::IO {

using Types::String;

bool BufferedStreamReader::Refill() {
    const uint32_t kept = static_cast<uint32_t>(end - next);
    if (kept > 0)
        std::memmove(buffer.get(), next, kept);
    next = buffer.get();
    end = next + kept;
    const uint32_t count = failed ? 0 : ReadFromSource(buffer.get() + kept, capacity - kept);
    end += count;
    endPosition += count;
    return count > 0;
}

void BufferedStreamReader::DropBuffered(uint64_t newPosition) {
    next = end = buffer.get();
    endPosition = newPosition;
}

uint32_t BufferedStreamReader::GetRemaining() {
    if (failed)
        return 0;
    // Only a source that was asked for more knows whether there is any.
    if (next == end && GetSourceRemaining() == unknown)
        Refill();
    const uint64_t remaining = uint64_t{GetSourceRemaining()} + (end - next);
    return static_cast<uint32_t>(std::min<uint64_t>(remaining, unknown));
}

uint32_t BufferedStreamReader::ReadAvailable(void* data, uint32_t length) {
    auto* out = static_cast<uint8_t*>(data);
    uint32_t done = 0;
    while (done < length) {
        const uint32_t wanted = length - done;
        if (const auto count = static_cast<uint32_t>(std::min<size_t>(wanted, end - next))) {
            if (out)
                std::memcpy(out + done, next, count);
            next += count;
            done += count;
        } else if (out && wanted >= capacity) {
            const uint32_t direct = failed ? 0 : ReadFromSource(out + done, wanted);
            endPosition += direct;
            return done + direct;
        } else if (!Refill()) {
            break;
        }
    }
    return done;
}

uint32_t BufferedStreamReader::ReadExactly(void* data, uint32_t length) {
    const uint32_t count = ReadAvailable(data, length);
    if (count < length) {
        if (data)
            std::memset(static_cast<uint8_t*>(data) + count, 0, length - count);
        Fail();
    }
    return count;
}

void BufferedStreamReader::Seek(int32_t offset, bool absolute) {
    const int64_t distance =
        absolute ? offset - static_cast<int64_t>(endPosition - (end - next)) : int64_t{offset};
    if (distance < 0 || distance > GetRemaining())
        Fail();
    else
        Read(nullptr, static_cast<uint32_t>(distance));
}

bool BufferedStreamReader::Peek(void* data, uint32_t length) {
    while (end - next < length) {
        if (length > capacity || !Refill()) {
            Fail();
            return false;
        }
    }
    std::memcpy(data, next, length);
    return !failed;
}

// --- Text

int BufferedStreamReader::TakeText(TextEncoding encoding, TextEnd kind, String& text) {
    const uint32_t unitSize = GetUnitSize(encoding);
    constexpr uint32_t maxLength = 0x7FFFFFFF;
    Buffer earlier;  // what the buffer held before it was filled again
    const uint8_t* stop;
    while (end - (stop = FindTextEnd(encoding, kind, next, end)) < unitSize) {
        if (earlier.length > maxLength ||
            !earlier.Append(next, static_cast<uint32_t>(stop - next))) {
            Fail();
            return -1;
        }
        next = stop;
        if (!Refill()) {
            next = end;  // half a unit at the most
            text = DecodeText(encoding, earlier.data, earlier.length);
            return -1;
        }
    }
    const auto length = static_cast<uint32_t>(stop - next);
    if (earlier.length == 0) {
        text = DecodeText(encoding, next, length);
    } else if (earlier.Append(next, length)) {
        text = DecodeText(encoding, earlier.data, earlier.length);
    } else {
        Fail();
        return -1;
    }
    next = stop;
    uint16_t unit = 0;
    Read(&unit, unitSize);
    return unit;
}

String BufferedStreamReader::ReadText(TextEncoding encoding) {
    String text;
    if (TakeText(encoding, TextEnd::Zero, text) == 0)
        return text;
    if (encoding == TextEncoding::Ucs2)
        Fail();
    return {};
}

String BufferedStreamReader::ReadLine(TextEncoding encoding) {
    const uint32_t unitSize = GetUnitSize(encoding);
    const uint32_t start = GetPosition();
    String line;
    const int unit = TakeText(encoding, TextEnd::ZeroOrLine, line);
    if (GetPosition() - start < unitSize) {
        Fail();
        return {};
    }
    uint16_t following = 0;
    if (unit == '\r' && Peek(&following, unitSize) && following == '\n')
        Read(nullptr, unitSize);
    return line;
}

}  // namespace Core::IO
