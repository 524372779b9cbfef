#pragma once

#include <cstdint>

#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/String.h"

namespace Core {

// Named settings. Getters are false, and leave what they were given as it was, when there is no
// such value or it does not fit; setters are false when it could not be stored. Main thread only.
class Preferences : public ReferenceCounted {
public:
    using Bytes = Types::Collections::ValBuffer<uint8_t>;
    enum class Kind : uint8_t { Text, Raw };

    virtual bool GetBinary(const Types::String& name, Bytes& data) const = 0;
    bool GetBinaryInto(const Types::String& name, void* data, uint32_t size) const;  // exactly
    bool GetBool(const Types::String& name, bool& value) const;
    bool GetString(const Types::String& name, Types::String& value) const;
    bool HasValue(const Types::String& name) const;

    bool SetBinary(const Types::String& name, const void* data, uint32_t size);
    bool SetBool(const Types::String& name, bool value);
    virtual bool SetString(const Types::String& name, const Types::String& text);  // null removes

    virtual bool Remove(const Types::String& name) = 0;  // false when there was none

protected:
    virtual bool Store(const Types::String& name, Kind kind, const void* data, uint32_t size) = 0;
};

}  // namespace Core
