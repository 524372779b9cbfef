#pragma once

#include "Core/Types/LanguageTag.h"
#include "Core/Types/String.h"

namespace Core::Types::Locale {

enum class Info {
    DecimalSeparator,   // "." or ","
    MeasurementSystem,  // "0" metric, "1" imperial
    Language,           // ISO 639, such as "de"
};

// Of the user's settings; null when they say nothing.
String GetInfo(Info info);

LanguageTag GetLanguage();  // English when they say nothing

}  // namespace Core::Types::Locale
