/*
 * Keeps a text as a property that can be compared, edited in place and stored in preferences.
 * Edits go through SetValue and so reach the handlers, whereas LoadFrom hands the value to the
 * preferences directly and tells nobody.
 */
#include "Core/Types/StringProperty.h"

#include "Core/Preferences.h"

namespace Core::Types {

void StringProperty::SetValue(String newValue, bool silent) {
    // Stored first, so that handlers that read the property see the new text.
    value = std::move(newValue);
    TellHandlers(silent);
}

int StringProperty::Compare(const Property& other) const {
    // The cast is unchecked: other must be a StringProperty.
    return value.Compare(static_cast<const StringProperty&>(other).value);
}

bool StringProperty::BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) {
    // The callback holds this, so the property must outlive the edit.
    return host.EditText(*this, cell,
                         {.text = value, .commit = [this](const String& text) { SetValue(text); }});
}

bool StringProperty::LoadFrom(const Preferences& preferences, const String& key) {
    return preferences.GetString(key, value);
}

bool StringProperty::SaveTo(Preferences& preferences, const String& key) const {
    return preferences.SetString(key, value);
}

}  // namespace Core::Types
