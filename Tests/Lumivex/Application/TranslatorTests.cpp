/*
 * Parses language files from memory and looks phrases up, first in a single Language, then through
 * a Translator that chooses between several. Translate is static and answers from the Translator
 * that exists at the moment, so the tests let one end before they make the next. The last test
 * takes the texts that the program carries as a resource.
 */
#include "Application/Settings/Translator.h"

#include <gtest/gtest.h>

#include <string>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Resource.h"
#include "Support/PrintString.h"
#include "Support/TemporaryFolder.h"

namespace Application {

using Core::Types::String;

namespace {

bool Parse(Translator::Language& language, const std::string& text) {
    Core::IO::MemoryStreamReader reader(text.data(), uint32_t(text.size()));
    return language.Parse(reader);
}

Translator::Language Make(const std::string& name, const std::string& isoCode,
                          const std::string& phrases) {
    Translator::Language language;
    EXPECT_TRUE(Parse(language, "Language " + name + "\nISO " + isoCode +
                                    "\nVersion 1\nWarnings 0\nAuthor A\n" + phrases));
    return language;
}

TEST(TranslatorTests, RefuseFilesWithoutTheirHeader) {
    Translator::Language language;
    // Order counts as well as presence: the last row has all its header lines, but the first two
    // are swapped.
    for (const char* text : {
             "",
             "Language English\nISO en\nVersion 1\nWarnings 0\n",
             "Language English\nISO en\nVersion 1\nWarnings 0\nAuthor\n",
             "ISO en\nLanguage English\nVersion 1\nWarnings 0\nAuthor A\n",
         })
        EXPECT_FALSE(Parse(language, text)) << text;
}

TEST(TranslatorTests, FindPhrasesBySectionAndKey) {
    // One space ends a key and the rest is text: "Braces" is followed by two spaces, so its text
    // starts with the second one. Further spaces before a key do not count.
    const Translator::Language language = Make("English", "en",
                                               R"(
Phrase Early Before any section

Section Common
	  Phrase   Braces  {0}  of {1}
  Phrase NoText
  Phrase Empty 
  Phrase Again first
  Phrase Again second
Unknown line
Section Other Window
  Phrase Close Close
Section Common
  Phrase Late Not searched)");
    // Of two phrases with one key the first counts, and of two sections with one name only the
    // first is searched. A section is named by the whole rest of its line, so "Other" does not
    // find "Other Window".
    const struct {
        String section, key, text;
    } cases[] = {
        {U"Common", U"Braces", U" {0}  of {1}"},
        {U"Common", U"NoText", nullptr},
        {U"Common", U"Empty", U""},
        {U"Common", U"Again", U"first"},
        {U"Common", U"Late", nullptr},
        {U"Common", U"Early", nullptr},
        {U"Other Window", U"Close", U"Close"},
        {U"Other", U"Close", nullptr},
    };
    for (const auto& [section, key, text] : cases)
        EXPECT_EQ(language.FindPhrase(section, key), text) << testing::PrintToString(key);
}

TEST(TranslatorTests, EnglishStepsInWhereTheLanguageOfTheUserHasNothing) {
    const auto makeBoth = [] {
        std::vector<Translator::Language> languages;
        languages.push_back(
            Make("English", "en", "Section Common\nPhrase Yes Yes\nPhrase No No\nPhrase OK OK\n"));
        // No has an empty text here, which counts as missing, so English answers with "No" even
        // when "de" is wanted.
        languages.push_back(Make("Deutsch", "de", "Section Common\nPhrase Yes Ja\nPhrase No \n"));
        return languages;
    };
    const struct {
        String wanted, yes, no;
    } cases[] = {{U"de", U"Ja", U"No"},
                 {U"en", U"Yes", U"No"},
                 {U"fr", U"Yes", U"No"},
                 {nullptr, U"Yes", U"No"}};
    for (const auto& [wanted, yes, no] : cases) {
        const Translator translator(makeBoth(), wanted);
        EXPECT_EQ(translator.GetLanguages()[0].Name, U"Deutsch");
        EXPECT_EQ(Translator::Translate(U"Common", U"Yes"), yes);
        EXPECT_EQ(Translator::Translate(U"Common", U"No"), no);
        EXPECT_EQ(Translator::Translate(U"Common", U"Missing"), nullptr);
    }
    // The last Translator ended with its pass of the loop, so nothing is left to answer.
    EXPECT_EQ(Translator::Translate(U"Common", U"Yes"), nullptr);
}

TEST(TranslatorTests, TheProgramCarriesItsTexts) {
    const TemporaryFolder home;
    setenv("XDG_DATA_HOME", home.path.c_str(), 1);
    EXPECT_FALSE(Core::Resource::Parse(nullptr, 0));
    // Without resources there are no texts, and Create must return null rather than an empty
    // Translator.
    EXPECT_EQ(Translator::Create(), nullptr);
    Core::Resource::Release();
    ASSERT_TRUE(Core::Resource::Initialize());
    {
        const auto translator = Translator::Create();
        ASSERT_TRUE(translator);
        EXPECT_EQ(Translator::Translate(U"Application", U"StartupErrorTitle"), U"Startup error");
    }
    Core::Resource::Release();
    unsetenv("XDG_DATA_HOME");
}

}  // namespace
}  // namespace Application
