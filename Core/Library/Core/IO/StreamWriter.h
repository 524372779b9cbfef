#pragma once

#include <cstdint>

#include "Core/Destructable.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"

namespace Core::Types::Composite {
struct Vector3f;
}

namespace Core::IO {

// Writing interface. A failure sets a flag that stays set; whoever wrote calls Finish and then asks
// HasFailed. The destructor never flushes.
class StreamWriter : public Destructable {
public:
    virtual uint32_t GetPosition() const = 0;  // bytes accepted, modulo 2^32
    virtual bool HasFailed() const = 0;
    virtual bool Write(const void* data, uint32_t length) = 0;
    virtual void Flush() = 0;  // hands on what is buffered
    virtual void Finish() { Flush(); }

    void WriteUInt8(uint8_t value) { Write(&value, sizeof value); }
    void WriteUInt16(uint16_t value) { Write(&value, sizeof value); }  // little-endian, as all
    void WriteUInt32(uint32_t value) { Write(&value, sizeof value); }
    void WriteString(const Types::String& value);
    void WriteUuid(const Types::Uuid& value);
    void WriteVector3(const Types::Composite::Vector3f& value);
    void WriteUcs1Text(const Types::String& value);  // with its terminating zero
    void WriteUtf8Text(const Types::String& value);  // without
};

}  // namespace Core::IO
