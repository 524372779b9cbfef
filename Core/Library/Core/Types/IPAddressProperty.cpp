#include "Core/Types/IPAddressProperty.h"

#include "Core/Preferences.h"
#include "Core/Types/IPv4Address.h"

namespace Core::Types {

bool IPAddressProperty::SetText(const String& text) {
    if (!ParseIPv4Address(text, value))
        return false;
    TellHandlers();
    return true;
}

String IPAddressProperty::GetText() const {
    return FormatIPv4Address(value);
}

bool IPAddressProperty::LoadFrom(const Preferences& preferences, const String& key) {
    return preferences.GetBinaryInto(key, &value, sizeof value);
}

bool IPAddressProperty::SaveTo(Preferences& preferences, const String& key) const {
    return preferences.SetBinary(key, &value, sizeof value);
}

}  // namespace Core::Types
