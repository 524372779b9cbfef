/*
 * Turns strings, uuids and vectors into bytes for the virtual Write. Its result is ignored here,
 * as a failure stays in the writer's flag.
 */
#include "Core/IO/StreamWriter.h"

#include <bit>
#include <cstring>

#include "Core/Types/Composite/Vector3f.h"

namespace Core::IO {

static_assert(std::endian::native == std::endian::little, "numbers are written as they are stored");

void StreamWriter::WriteString(const Types::String& value) {
    uint32_t sizeWithZero;
    const auto text = value.ToUtf8(&sizeWithZero);
    // The size includes a zero that is not written, as ReadString expects: "abc" gives 4 and three
    // bytes.
    WriteUInt32(sizeWithZero);
    if (sizeWithZero > 1)
        Write(text.get(), sizeWithZero - 1);
}

void StreamWriter::WriteUuid(const Types::Uuid& value) {
    Write(value.bytes.data(), sizeof value.bytes);
}

void StreamWriter::WriteVector3(const Types::Composite::Vector3f& value) {
    static_assert(sizeof value == 3 * sizeof(float));
    Write(&value, sizeof value);
}

void StreamWriter::WriteUcs1Text(const Types::String& value) {
    // Without a converted text nothing is written, not even the zero.
    if (const auto text = value.ToUcs1())
        Write(text.get(), static_cast<uint32_t>(std::strlen(text.get()) + 1));
}

void StreamWriter::WriteUtf8Text(const Types::String& value) {
    uint32_t sizeWithZero;
    if (const auto text = value.ToUtf8(&sizeWithZero))
        Write(text.get(), sizeWithZero - 1);
}

}  // namespace Core::IO
