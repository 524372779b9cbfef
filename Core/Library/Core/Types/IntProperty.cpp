#include "Core/Types/IntProperty.h"

#include <algorithm>

#include "Core/Preferences.h"
#include "Core/Types/StringFormatter.h"

namespace Core::Types {

void IntProperty::SetValue(int32_t newValue, bool silent) {
    value = minimum == maximum ? newValue : std::clamp(newValue, minimum, maximum);
    TellHandlers(silent);
}

String IntProperty::GetText() const {
    return String::FormatWithInt(U"{0}", value).ToString();
}

bool IntProperty::LoadFrom(const Preferences& preferences, const String& key) {
    int32_t stored;
    if (!preferences.GetBinaryInto(key, &stored, sizeof stored))
        return false;
    SetValue(stored, true);
    return true;
}

bool IntProperty::SaveTo(Preferences& preferences, const String& key) const {
    return preferences.SetBinary(key, &value, sizeof value);
}

}  // namespace Core::Types
