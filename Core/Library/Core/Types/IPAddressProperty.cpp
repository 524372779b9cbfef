/*
 * Shows a 32-bit address as dotted text and takes it back from such text. The editor checks and
 * commits with the same parser, so a text that passes the check is also one that SetText stores.
 */
#include "Core/Types/IPAddressProperty.h"

#include "Core/Types/IPv4Address.h"

namespace Core::Types {

bool IPAddressProperty::SetText(const String& text) {
    // The parser writes to the value only when it succeeds, so a bad text changes nothing and no
    // handler hears of it.
    if (!ParseIPv4Address(text, value))
        return false;
    TellHandlers();
    return true;
}

String IPAddressProperty::GetText() const {
    return FormatIPv4Address(value);
}

int IPAddressProperty::Compare(const Property& other) const {
    const uint32_t theirs = static_cast<const IPAddressProperty&>(other).value;
    return value < theirs ? -1 : value > theirs;
}

bool IPAddressProperty::BeginEdit(InlineEditingHost& host, const Windows::Rect& cell) {
    return host.EditText(*this, cell,
                         {.text = GetText(),
                          .commit = [this](const String& text) { SetText(text); },
                          .allowedCharacters = U"0123456789.",
                          .isValid =
                              [](const String& text) {
                                  // Takes the result of the check, so that the property keeps its
                                  // value while the user types.
                                  uint32_t address;
                                  return ParseIPv4Address(text, address);
                              }});
}

}  // namespace Core::Types
