#include "Core/Types/StringProperty.h"

#include "Core/Preferences.h"

namespace Core::Types {

void StringProperty::SetValue(String newValue, bool silent) {
    value = std::move(newValue);
    TellHandlers(silent);
}

bool StringProperty::LoadFrom(const Preferences& preferences, const String& key) {
    return preferences.GetString(key, value);
}

bool StringProperty::SaveTo(Preferences& preferences, const String& key) const {
    return preferences.SetString(key, value);
}

}  // namespace Core::Types
