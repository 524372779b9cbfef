/*
 * Splits a language tag into lower-case subtags and scores how well two tags agree. Parse takes
 * one subtag at a time and sorts it by length and characters, in a state that never goes back,
 * from the language to the variants. Match compares the resulting fields and not the text, so both
 * tags must be parsed first.
 */
#include "Core/Types/LanguageTag.h"

#include <algorithm>
#include <string_view>
#include <utility>

namespace Core::Types {
namespace {

bool IsDigit(char character) {
    return character >= '0' && character <= '9';
}
bool IsLetter(char character) {
    return character >= 'a' && character <= 'z';
}

// The letters, in lower case, and digits at the start of the text.
std::string TakeSubtag(std::u32string_view& text) {
    std::string subtag;
    // Checked before the cast to char, which would cut U+0161 down to 0x61, an "a".
    for (; !text.empty() && text.front() < 128; text.remove_prefix(1)) {
        char character = char(text.front());
        if (character >= 'A' && character <= 'Z')
            character += 'a' - 'A';
        if (!IsLetter(character) && !IsDigit(character))
            break;
        subtag += character;
    }
    return subtag;
}

// False when all slots are in use.
bool Store(std::array<std::string, 3>& slots, const std::string& subtag) {
    // An empty string marks a free slot, so the slots fill from the front.
    const auto slot = std::ranges::find(slots, std::string());
    if (slot == slots.end())
        return false;
    *slot = subtag;
    return true;
}

uint32_t CountShared(const std::array<std::string, 3>& a, const std::array<std::string, 3>& b) {
    return uint32_t(std::ranges::count_if(a, [&](const std::string& subtag) {
        // Empty slots do not count, or two tags without variants would seem to share three.
        return !subtag.empty() && std::ranges::find(b, subtag) != b.end();
    }));
}

}  // namespace

// Clears all fields but the text, so that parsing again leaves nothing of an earlier result. What
// was read before a subtag that does not fit is kept. In "zh-Hant-TW", "zh" is the language,
// "hant" falls through from ExtendedLanguage to Script, and "tw" is the region.
void LanguageTag::Parse(bool allowFourLetterLanguage) {
    *this = LanguageTag{std::move(text)};
    enum { Language, ExtendedLanguage, Script, Region, Variant } state = Language;
    std::u32string_view rest = text.View();
    for (;;) {
        const std::string subtag = TakeSubtag(rest);
        const size_t length = subtag.size();
        // Also true for an empty subtag, which the length tests below turn away, so "en--US" ends
        // after "en".
        const bool letters = std::ranges::all_of(subtag, IsLetter);
        // A subtag that does not fit the state may fit one of those that follow.
        switch (state) {
            case Language:
                // When a language of four letters is not allowed, "Latn-RS" falls through to
                // Script and leaves the language empty.
                if (length != 4 || allowFourLetterLanguage) {
                    if (length < 2 || length > 8 || !letters)
                        return;
                    language = subtag;
                    // Only a language of two or three letters can have extended ones after it.
                    state = length <= 3 ? ExtendedLanguage : Script;
                    break;
                }
                [[fallthrough]];
            case ExtendedLanguage:
                // The state stays, so up to three are taken. A fourth fits none of the later cases
                // either and ends the parsing.
                if (length == 3 && letters && Store(extendedLanguages, subtag))
                    break;
                [[fallthrough]];
            case Script:
                if (length == 4 && letters) {
                    script = subtag;
                    state = Region;
                    break;
                }
                [[fallthrough]];
            case Region:
                if ((length == 2 && letters) ||
                    (length == 3 && std::ranges::all_of(subtag, IsDigit))) {
                    region = subtag;
                    state = Variant;
                    break;
                }
                [[fallthrough]];
            case Variant:
                // A variant has five to eight characters, or four when the first is a digit, as in
                // "1996".
                if (length < 4 || length > 8 || (length == 4 && !IsDigit(subtag[0])))
                    return;
                // A fourth variant finds no slot and is dropped, but parsing goes on.
                Store(variants, subtag);
                // Needed when an earlier state fell through to here; otherwise a region could
                // still follow a variant.
                state = Variant;
                break;
        }
        // "en_US" reads like "en-US", and "de_DE.UTF-8" ends at the dot with its region read.
        if (rest.empty() || (rest.front() != U'-' && rest.front() != U'_'))
            return;
        rest.remove_prefix(1);
    }
}

uint32_t LanguageTag::Match(const LanguageTag& other) const {
    const bool bothLanguages = !language.empty() && !other.language.empty();
    const bool bothRegions = !region.empty() && !other.region.empty();
    // A language or region that only one side has is no conflict.
    if ((bothLanguages && language != other.language) || (bothRegions && region != other.region))
        return 0;
    // The 1 sets tags without conflict apart from 0, even when they share nothing. "zh-Hant-TW"
    // against "zh-TW" gives 1 + 1 + 1 = 3. Scripts that differ add nothing but do not conflict.
    return 1 + bothLanguages + bothRegions + (!script.empty() && script == other.script) +
           CountShared(extendedLanguages, other.extendedLanguages) +
           CountShared(variants, other.variants);
}

}  // namespace Core::Types
