/*
 * Turns flags, texts and raw bytes into stored values and back, on top of two functions of the
 * derived class: GetBinary reads and Store writes. The getters work on a local copy of the bytes
 * and touch the caller's variable as their last step.
 */
#include "Core/Preferences.h"

#include <cstring>

namespace Core {

using Types::String;

bool Preferences::GetBinaryInto(const String& name, void* data, uint32_t size) const {
    Bytes bytes;
    if (!GetBinary(name, bytes) || bytes.GetCount() != size)
        return false;
    std::memcpy(data, bytes.GetData(), size);
    return true;
}

// The first byte decides, however the value was stored: no bytes read as false, and the text "0"
// as true, since its byte is 0x30.
bool Preferences::GetBool(const String& name, bool& value) const {
    Bytes bytes;
    if (!GetBinary(name, bytes))
        return false;
    value = !bytes.IsEmpty() && bytes[0] != 0;
    return true;
}

bool Preferences::GetString(const String& name, String& value) const {
    Bytes bytes;
    if (!GetBinary(name, bytes))
        return false;
    String text = bytes.IsEmpty() ? String(U"")
                                  : String::FromUtf8(reinterpret_cast<const char*>(bytes.GetData()),
                                                     bytes.GetCount());
    if (text.IsNull())
        return false;
    value = std::move(text);
    return true;
}

bool Preferences::HasValue(const String& name) const {
    Bytes bytes;
    return GetBinary(name, bytes);
}

bool Preferences::SetBinary(const String& name, const void* data, uint32_t size) {
    return Store(name, Kind::Raw, data, size);
}

bool Preferences::SetBool(const String& name, bool value) {
    const uint8_t byte = value;
    return Store(name, Kind::Raw, &byte, 1);
}

bool Preferences::SetString(const String& name, const String& text) {
    if (text.IsNull())
        return Remove(name);
    // The size counts the closing zero, which is not stored: "Hall" gives 5 and is kept as 4
    // bytes.
    uint32_t sizeWithZero;
    const auto bytes = text.ToUtf8(&sizeWithZero);
    return Store(name, Kind::Text, bytes.get(), sizeWithZero - 1);
}

}  // namespace Core
