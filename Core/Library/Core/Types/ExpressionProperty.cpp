#include "Core/Types/ExpressionProperty.h"

#include <algorithm>
#include <cmath>

#include "Core/Preferences.h"

namespace Core::Types {

void ExpressionProperty::SetValue(float newValue, bool silent) {
    if (minimum != maximum)
        newValue = std::isnan(newValue) ? minimum : std::clamp(newValue, minimum, maximum);
    value = newValue;
    TellHandlers(silent);
}

String ExpressionProperty::GetText() const {
    return Units::Format(value, Kind);
}

bool ExpressionProperty::LoadFrom(const Preferences& preferences, const String& key) {
    float stored;
    if (!preferences.GetBinaryInto(key, &stored, sizeof stored))
        return false;
    SetValue(stored, true);
    return true;
}

bool ExpressionProperty::SaveTo(Preferences& preferences, const String& key) const {
    return preferences.SetBinary(key, &value, sizeof value);
}

}  // namespace Core::Types
