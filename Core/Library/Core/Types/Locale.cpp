/*
 * Turns the platform's user settings into strings, and the language among them into a parsed tag.
 * GetLanguage builds on GetInfo and puts in English before it parses, so a missing setting still
 * yields a usable tag.
 */
#include "Core/Types/Locale.h"

#include "Platform/System/Locale.h"

namespace Core::Types::Locale {

String GetInfo(Info info) {
    switch (info) {
        case Info::DecimalSeparator: {
            // Some languages have a sign of their own, which typed numbers are not read with.
            const std::string separator = Platform::System::GetDecimalSeparator();
            // A separator other than these two counts as no setting.
            return separator == "." ? String(U".") : separator == "," ? String(U",") : String();
        }
        case Info::MeasurementSystem:
            return Platform::System::UsesImperialUnits() ? String(U"1") : String(U"0");
        case Info::Language: {
            const std::string language = Platform::System::GetLanguage();
            return language.empty() ? String() : String::FromUtf8(language.c_str());
        }
    }
    return {};
}

LanguageTag GetLanguage() {
    LanguageTag tag{.text = GetInfo(Info::Language)};
    // Must come before Parse, which reads the subtags from this text.
    if (tag.text.IsEmpty())
        tag.text = U"en";
    // With false, four letters at the start are taken as a script and not as a language.
    tag.Parse(false);
    return tag;
}

}  // namespace Core::Types::Locale
