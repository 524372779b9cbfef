/*
 * Keeps a whole number within its bounds and lets the user edit it as decimal text. The editor
 * asks IsWholeNumber only about the form of the text; the range is left to SetValue, which clamps
 * what is committed before it tells the handlers.
 */
#include "Core/Types/IntProperty.h"

#include <algorithm>

#include "Core/Types/StringFormatter.h"

namespace Core::Types {

namespace {

// Blanks around it come with many a text that is pasted.
bool IsWholeNumber(const String& text) {
    constexpr std::u32string_view blanks = U" \t\r\n";
    std::u32string_view number = text.View();
    // For a text of blanks alone, npos + 1 wraps to 0, which leaves nothing, and the last test
    // refuses it.
    number = number.substr(0, number.find_last_not_of(blanks) + 1);
    number.remove_prefix(std::min(number.find_first_not_of(blanks), number.size()));
    // Takes off one minus at most, so "-" and "--5" are both refused.
    if (number.starts_with(U'-'))
        number.remove_prefix(1);
    return !number.empty() && number.find_first_not_of(U"0123456789") == number.npos;
}

}  // namespace

void IntProperty::SetValue(int32_t newValue, bool silent) {
    // The minimum must not be above the maximum, or clamp is undefined.
    value = minimum == maximum ? newValue : std::clamp(newValue, minimum, maximum);
    TellHandlers(silent);
}

String IntProperty::GetText() const {
    return String::FormatWithInt(U"{0}", value).ToString();
}

int IntProperty::Compare(const Property& other) const {
    const int32_t theirs = static_cast<const IntProperty&>(other).value;
    // Compared, not subtracted, since the difference of two distant values can overflow an
    // int32_t.
    return value < theirs ? -1 : value > theirs;
}

bool IntProperty::BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) {
    return host.EditText(*this, cell,
                         {.text = GetText(),
                          .commit = [this](const String& text) { SetValue(text.ToInteger()); },
                          .allowedCharacters = U"-0123456789",
                          .isValid = IsWholeNumber});
}

}  // namespace Core::Types
