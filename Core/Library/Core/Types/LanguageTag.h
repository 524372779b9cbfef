#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "Core/Types/String.h"

namespace Core::Types {

// A language tag such as "zh-Hant-TW" and its subtags, in lower case and empty where missing.
struct LanguageTag {
    String text;
    std::string language;
    std::array<std::string, 3> extendedLanguages;
    std::string script;
    std::string region;
    std::array<std::string, 3> variants;

    // Reads the subtags from the text, up to the first that does not fit. A subtag of four letters
    // at the start is a language or, for "Latn" and its like, a script.
    void Parse(bool allowFourLetterLanguage);
    // 0 when the tags conflict, else more for each subtag that they share.
    uint32_t Match(const LanguageTag& other) const;

    bool operator==(const LanguageTag&) const = default;
};

}  // namespace Core::Types
