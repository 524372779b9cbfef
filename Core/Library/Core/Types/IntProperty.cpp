#include "Core/Types/IntProperty.h"

#include <algorithm>

#include "Core/Types/StringFormatter.h"

namespace Core::Types {

void IntProperty::SetValue(int32_t newValue, bool silent) {
    value = minimum == maximum ? newValue : std::clamp(newValue, minimum, maximum);
    TellHandlers(silent);
}

String IntProperty::GetText() const {
    return String::FormatWithInt(U"{0}", value).ToString();
}

int IntProperty::Compare(const Property& other) const {
    const int32_t theirs = static_cast<const IntProperty&>(other).value;
    return value < theirs ? -1 : value > theirs;
}

bool IntProperty::BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) {
    return host.EditText(*this, cell,
                         {.text = GetText(),
                          .commit = [this](const String& text) { SetValue(text.ToInteger()); },
                          .allowedCharacters = U"-0123456789",
                          // Without a digit there is no number, and the old one stays.
                          .isValid =
                              [](const String& text) {
                                  return text.View().find_first_of(U"0123456789") !=
                                         std::u32string_view::npos;
                              }});
}

}  // namespace Core::Types
