/*
 * Checks how a language tag is split into subtags and how well two tags match. A tag gets its text
 * first and its subtags when it is parsed; one helper does both steps, and another flattens the
 * subtags into a single string that a table row can state.
 */
#include "Core/Types/LanguageTag.h"

#include <gtest/gtest.h>

using namespace Core::Types;

namespace {

LanguageTag Parse(const String& text, bool allowFourLetterLanguage = true) {
    LanguageTag tag{text};
    tag.Parse(allowFourLetterLanguage);
    return tag;
}

// The subtags as "language+extended,script,region+variant".
std::string Subtags(const LanguageTag& tag) {
    std::string result = tag.language;
    for (const std::string& extended : tag.extendedLanguages)
        result += extended.empty() ? "" : "+" + extended;
    result += "," + tag.script + "," + tag.region;
    for (const std::string& variant : tag.variants)
        result += variant.empty() ? "" : "+" + variant;
    return result;
}

TEST(LanguageTag, ReadsSubtagsUpToTheFirstThatDoesNotFit) {
    // Reading stops at a subtag out of place: in sl-rozaj-IT the region follows a variant and is
    // left out, and in e1-GB not even the language is taken. A fourth variant is dropped as well.
    const struct {
        String text;
        const char* subtags;
    } cases[] = {{U"en-US", "en,,us"},
                 {U"en_us", "en,,us"},
                 {U"zh-Hant-TW", "zh,hant,tw"},
                 {U"zh-yue-HK", "zh+yue,,hk"},
                 {U"es-419", "es,,419"},
                 {U"de-DE-1996", "de,,de+1996"},
                 {U"sl-rozaj-biske-1994-abcde", "sl,,+rozaj+biske+1994"},
                 {U"sl-rozaj-IT", "sl,,+rozaj"},
                 {U"en-US-u-ca-gregory", "en,,us"},
                 {U"en-U\u00E9-GB", "en,,"},
                 {U"en GB", "en,,"},
                 {U"e1-GB", ",,"},
                 {U"x-private", ",,"},
                 {U"a", ",,"},
                 {nullptr, ",,"},
                 {U"Latn", "latn,,"}};
    for (const auto& [text, subtags] : cases)
        EXPECT_EQ(subtags, Subtags(Parse(text)));
    EXPECT_EQ(",latn,", Subtags(Parse(U"Latn", false)));
}

TEST(LanguageTag, MatchesGrowWithWhatIsShared) {
    // The scores equal one plus the number of shared subtags, whatever their order: zh and yue
    // give 3. A subtag that one side lacks does no harm, but differing languages or regions give
    // 0.
    const struct {
        String a, b;
        uint32_t score;
    } cases[] = {{U"en-US", U"en-GB", 0},       {U"en", U"en-GB", 2},
                 {U"en-US", U"en-US", 3},       {U"de", U"fr", 0},
                 {nullptr, U"fr", 1},           {U"zh-Hant", U"zh-Hant-TW", 3},
                 {U"zh-yue", U"zh-cmn-yue", 3}, {U"sl-rozaj-biske", U"sl-biske-rozaj", 4}};
    for (const auto& [a, b, score] : cases)
        EXPECT_EQ(score, Parse(a).Match(Parse(b)));
}

}  // namespace
