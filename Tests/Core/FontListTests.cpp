/*
 * Checks which face a font list picks for a script, a language and perhaps a character. The lists
 * are made from links to font files, from faces added by hand and from the fonts of the system, so
 * the files in the folder below and the fc-list command must be present. The lists are local to
 * the tests and thus gone before TearDown releases the library.
 */
#include "Core/FontList.h"

#include <gtest/gtest.h>

#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "Support/GetOutput.h"
#include "Support/PrintString.h"

namespace Core {
namespace {

using Types::LanguageTag;
using Types::Ref;
using Types::String;

const std::u32string folder = U"/usr/share/fonts/truetype/noto/";

class FontListTests : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(FreeTypeFace::InitializeLibrary());
        english.Parse(true);
    }
    void TearDown() override { FreeTypeFace::ReleaseLibrary(); }

    LanguageTag english{U"en"};
};

TEST_F(FontListTests, TakesEachFileAndEachNameOnce) {
    // A link is a file, a name and optionally two numbers whose quotient is the scale. The second
    // has no name and does not use up its file, so the third is taken with 128 / 96. The fourth
    // repeats a name and the fifth a file. The last has a bad number and gets scale 1.
    const std::vector<std::u32string> links = {
        folder + U"NotoSans-Regular.ttf,Latin",
        folder + U"NotoSansThai-Regular.ttf",
        folder + U"NotoSansThai-Regular.ttf,Thai,128,96",
        folder + U"NotoSansHebrew-Regular.ttf,Thai",
        folder + U"NotoSansThai-Regular.ttf,Thai too",
        folder + U"NotoSansMissing.ttf,Missing",
        folder + U"NotoSansArmenian-Regular.ttf,Armenian,128,x",
    };
    const Ref<FontList> list = FontList::CreateFromLinks(links, false);
    ASSERT_TRUE(list);
    const FontListItem* thai = list->FindFace("Thai", english);
    const FontListItem* armenian = list->FindFace("Armn", english);
    ASSERT_TRUE(thai && armenian);
    EXPECT_EQ(thai->Face->SourceName, U"Thai");
    EXPECT_EQ(thai->Scale, 128 / 96.f);
    EXPECT_EQ(armenian->Scale, 1);
    EXPECT_FALSE(list->FindFace("Hebr", english));

    EXPECT_FALSE(FontList::CreateFromLinks({{folder + U"NotoSansMissing.ttf,Missing"}}, false));
}

TEST_F(FontListTests, FallsBackToAnyFaceWithTheCharacterAndThenToTheFirst) {
    const auto open = [](const std::u32string& name) {
        return FontList::CreateFromLinks({{folder + name + U"-Regular.ttf," + name}}, false);
    };
    const Ref<FontList> thai = open(U"NotoSansThai"), armenian = open(U"NotoSansArmenian");
    const Ref<FontList> list = new FontList(armenian);
    // The last resort is the first face added to the list itself. The Armenian one belongs to the
    // list it was built upon, so there is none yet.
    EXPECT_FALSE(list->FindFace("Thai", english, U'\u0E01'));
    list->AddFace(thai->FindFace("Thai", english)->Face, 1);
    // The opened list dies with this statement, so the face must be kept alive by the one it is
    // added to.
    list->AddFace(open(U"NotoSans")->FindFace("Latn", english)->Face, 1);

    const auto find = [&](std::string_view script, char32_t character) {
        return list->FindFace(script, english, character)->Face->SourceName;
    };
    EXPECT_EQ(find("Latn", U' '), U"NotoSans");
    EXPECT_EQ(find("Hani", U' '), U"NotoSansThai");  // nobody's script: the first with a blank
    EXPECT_EQ(find("Hani", U'\u00C4'), U"NotoSans");
    EXPECT_EQ(find("Latn", U'\u0531'), U"NotoSansArmenian");
    EXPECT_EQ(find("Hani", U'\u4E00'), U"NotoSansThai");
}

TEST_F(FontListTests, ShowsEveryCharacterThatTheSystemHasAFontFor) {
    const std::string command = "fc-list --format '%{charset} ' :index=0:outline=true:fontformat=";
    std::istringstream ranges(GetOutput(command + "TrueType") + GetOutput(command + "CFF"));
    std::set<char32_t> characters;
    for (std::string range; ranges >> range;) {
        const size_t dash = range.find('-');
        const unsigned long first = std::stoul(range, nullptr, 16);
        // A range such as "20-7e" gives 0x20 to 0x7E, and "a0" alone is both first and last.
        const unsigned long last =
            dash == range.npos ? first : std::stoul(range.substr(dash + 1), nullptr, 16);
        for (unsigned long character = first; character <= last; ++character)
            characters.insert(char32_t(character));
    }
    // Without fc-list or fonts the loops below would pass without checking anything.
    ASSERT_GT(characters.size(), 10'000u);
    for (const bool bold : {false, true}) {
        const Ref<FontList> list = FontList::CreateSystemFontList(bold);
        ASSERT_TRUE(list);
        for (const char32_t character : characters)
            EXPECT_TRUE(list->FindFace("Latn", english, character)->Covers(character))
                << std::hex << uint32_t(character);
    }
}

}  // namespace
}  // namespace Core
