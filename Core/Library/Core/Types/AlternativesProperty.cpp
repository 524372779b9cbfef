#include "Core/Types/AlternativesProperty.h"

#include <algorithm>

#include "Core/Preferences.h"

namespace Core::Types {

const AlternativesProperty::Alternative* AlternativesProperty::Find(int32_t wanted) const {
    const auto found = std::ranges::find(Alternatives, wanted, &Alternative::Value);
    return found == Alternatives.end() ? nullptr : &*found;
}

void AlternativesProperty::SetValue(int32_t newValue, bool silent) {
    if (!Find(newValue))
        return;
    value = newValue;
    TellHandlers(silent);
}

String AlternativesProperty::GetText() const {
    const Alternative* alternative = Find(value);
    return alternative ? alternative->Text : String();
}

bool AlternativesProperty::LoadFrom(const Preferences& preferences, const String& key) {
    int32_t stored;
    if (!preferences.GetBinaryInto(key, &stored, sizeof stored))
        return false;
    SetValue(stored, true);
    return true;
}

bool AlternativesProperty::SaveTo(Preferences& preferences, const String& key) const {
    return preferences.SetBinary(key, &value, sizeof value);
}

}  // namespace Core::Types
