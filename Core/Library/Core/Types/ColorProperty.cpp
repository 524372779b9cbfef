#include "Core/Types/ColorProperty.h"

#include "Core/Preferences.h"

namespace Core::Types {

bool ColorProperty::LoadFrom(const Preferences& preferences, const String& key) {
    uint8_t bytes[4];
    if (!preferences.GetBinaryInto(key, bytes, sizeof bytes))
        return false;
    value = uint32_t(bytes[3]) << 24 | bytes[0] << 16 | bytes[1] << 8 | bytes[2];
    return true;
}

bool ColorProperty::SaveTo(Preferences& preferences, const String& key) const {
    const uint8_t bytes[] = {uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value),
                             uint8_t(value >> 24)};
    return preferences.SetBinary(key, bytes, sizeof bytes);
}

}  // namespace Core::Types
