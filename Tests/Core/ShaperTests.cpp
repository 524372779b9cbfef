/*
 * Checks how text becomes runs of glyphs, where the caret stands in them, and where characters
 * end. The shaping tests use installed Noto fonts and compare each run with the output of
 * hb-shape, so both sides need the same fonts, size, language and surrounding text. The caret
 * tests need no font, because they build runs with round widths by hand. The boundary test walks
 * through the Unicode test data in both directions. All positions count whole code points from the
 * start of the text.
 */
#include "Core/Shaper.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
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

// Holds the font library and a list of fonts for one test. The library has to be there before the
// first face is made.
class ShaperTests : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(FreeTypeFace::InitializeLibrary());
        english.Parse(true);
        // The faces are called by the paths of their files.
        std::vector<std::u32string> links;
        for (const std::u32string name :
             {U"truetype/noto/NotoSans-Regular.ttf", U"truetype/noto/NotoSansArabic-Regular.ttf",
              U"truetype/noto/NotoSansHebrew-Regular.ttf",
              U"truetype/noto/NotoSansThai-Regular.ttf",
              U"truetype/noto/NotoSansDevanagari-Regular.ttf",
              U"truetype/noto/NotoSansArmenian-Regular.ttf",
              U"truetype/noto/NotoSansSymbols2-Regular.ttf",
              U"opentype/noto/NotoSansCJK-Regular.ttc"}) {
            const std::u32string path = U"/usr/share/fonts/" + name;
            // A link is a file and a name, with a comma between them. With the path in both
            // places, SourceName can be passed to hb-shape as it is.
            links.push_back(path + U',' + path);
        }
        fonts = FontList::CreateFromLinks(links, false);
        ASSERT_TRUE(fonts);
    }
    void TearDown() override {
        // The faces belong to the library, so the list lets go of them before the library is
        // released.
        fonts = nullptr;
        FreeTypeFace::ReleaseLibrary();
    }

    Shaper::GlyphRuns Shape(const String& text) {
        Shaper::GlyphRuns runs;
        // The size of 1000 matches the --font-size=1000 given to hb-shape, so advances and offsets
        // come out in the same units.
        Shaper().Shape({text, 1000, 0, 0, &english, fonts}, runs);
        return runs;
    }

    LanguageTag english{U"en"};
    Ref<FontList> fonts;
};

// Gives a list such as "41,301," for hb-shape, and an empty one for an empty text.
std::string ListCharacters(std::u32string_view text) {
    std::ostringstream list;
    for (const char32_t character : text)
        list << std::hex << uint32_t(character) << ',';
    return list.str();
}

// The glyphs of a run as hb-shape writes them: [index=cluster@offset+advance|...]
std::string Describe(const Shaper::GlyphRun& run) {
    std::string text;
    for (const Shaper::Glyph& glyph : run.glyphs) {
        text += text.empty() ? '[' : '|';
        // The tool counts clusters from the first character that it shows, but a run counts from
        // the start of the text. In a run that starts at 4, cluster 5 is written as 1.
        text += std::to_string(glyph.index) + '=' + std::to_string(glyph.cluster - run.start);
        // The offset is left out when both parts are zero, as the tool does, or equal glyphs would
        // compare as different.
        if (glyph.xOffset || glyph.yOffset)
            text += '@' + std::to_string(glyph.xOffset) + ',' + std::to_string(glyph.yOffset);
        text += '+' + std::to_string(glyph.xAdvance);
    }
    return text + "]\n";
}

TEST_F(ShaperTests, GivesTheGlyphsOfHarfBuzzsOwnTool) {
    for (const String& text : {
             String(U"Affinity AVATAR e\u0301 10\u00B0"),
             String(U"السَّلامُ عليكم ١٢"),
             String(U"שָׁלוֹם עולם"),
             String(U"ที่นี่น้ำ"),
             String(U"क्षत्रिय हिन्दी क्\u200Dष"),
             String(U"Բարեւ աշխարհ"),
             String(U"漢字 かな 한국어"),
             String(U"Cue 12 (שלום, مرحبا 34) हिन्दी ★ 漢字 end"),
         }) {
        uint32_t length = 0;
        for (const Shaper::GlyphRun& run : Shape(text)) {
            length += run.length;
            // The text on both sides is passed as context, since the form of a letter, as in
            // Arabic, can depend on neighbours outside the run.
            const std::u32string_view before = text.View().substr(0, run.start),
                                      shown = text.View().substr(run.start, run.length),
                                      after = text.View().substr(run.start + run.length);
            std::ostringstream command;
            command << "hb-shape --no-glyph-names --font-size=1000 --language=en --direction="
                    << (run.rightToLeft ? "rtl " : "ltr ")
                    << run.item->Face->SourceName.ToUtf8().get()
                    << " --unicodes-before=" << ListCharacters(before)
                    << " --unicodes=" << ListCharacters(shown)
                    << " --unicodes-after=" << ListCharacters(after);
            EXPECT_EQ(Describe(run), GetOutput(command.str())) << testing::PrintToString(text);
        }
        // The comparison above sees the runs that exist. The sum also catches characters that
        // ended up in no run.
        EXPECT_EQ(length, text.GetLength());
    }
}

TEST_F(ShaperTests, ShowsRunsFromLeftToRight) {
    // Runs are expected in the order in which they are seen, so a text from right to left lists
    // its last characters first, as "5+2<" before "0+2<". Digits, blanks and punctuation do not
    // split a run that can hold them. A star without a glyph in the font gets a run of its own,
    // with its variation selector, and an accent stays in the run of its base letter.
    const struct {
        String text;
        const char* runs;  // first character and length, "<" when from right to left
    } cases[] = {
        {U"", ""},
        {U"   ", "0+3"},
        {U"\u03B1\u03B2 12, \u03B3\u03B4!", "0+10"},
        {U"abc \u05D0\u05D1", "0+4 4+2<"},
        {U"ab\u2605cd", "0+2 2+1 3+2"},
        {U"\u05D0\u05D1\u2605\u05D2 \u0645\u0646", "5+2< 3+2< 2+1< 0+2<"},
        {U"\u0915\u094D\u200D\u0937 \u2605\uFE0E!", "0+5 5+2 7+1"},  // with joiner and selector
        {U"a\uFF21\u0301b", "0+1 1+2 3+1"},  // an accent that both fonts have
        {U"\u0E01\U0010FFFD\u0E02", "0+3"},  // what no font has stays with the rest
    };
    for (const auto& c : cases) {
        std::string found;
        for (const Shaper::GlyphRun& run : Shape(c.text))
            found += (found.empty() ? "" : " ") + std::to_string(run.start) + '+' +
                     std::to_string(run.length) + (run.rightToLeft ? "<" : "");
        EXPECT_EQ(found, c.runs) << testing::PrintToString(c.text);
    }
}

TEST_F(ShaperTests, DrawsFacesAtTheirOwnScale) {
    const std::u32string path = U"/usr/share/fonts/truetype/noto/NotoSansThai-Regular.ttf";
    // The last two numbers scale the face by 3/2. The size 1000 becomes 1500, as hb-shape is told
    // below, 13 pixels become 19.5 and are rounded to 20, and 9 points become 13.5, which is kept.
    fonts = FontList::CreateFromLinks({{path + U",Thai,3,2"}}, false);
    Shaper::GlyphRuns runs;
    Shaper().Shape({U"\u0E01", 1000, 13, 9, &english, fonts}, runs);
    ASSERT_EQ(runs.GetCount(), 1u);
    EXPECT_EQ(runs[0].pixelSize, 20);
    EXPECT_EQ(runs[0].pointSize, 13.5f);
    EXPECT_EQ(Describe(runs[0]),
              GetOutput("hb-shape --no-glyph-names --font-size=1500 "
                        "/usr/share/fonts/truetype/noto/NotoSansThai-Regular.ttf ก"));
}

// Glyphs that begin at these characters, each 10 wide for every character that it shows.
Shaper::GlyphRun MakeRun(bool rightToLeft, std::vector<uint32_t> starts, uint32_t end) {
    Shaper::GlyphRun run{starts[0], end - starts[0], rightToLeft, 0, 0, nullptr, {}};
    // The end serves as the start after the last glyph, so each width is a difference of
    // neighbours: starts 0 and 1 with end 4 give widths of 10 and 30.
    starts.push_back(end);
    for (size_t i = 0; i + 1 < starts.size(); ++i)
        run.glyphs.Append({0, starts[i], 0, 0, int32_t(starts[i + 1] - starts[i]) * 10});
    // Glyphs are stored from left to right as they are drawn, so a run from right to left holds
    // its last character first.
    if (rightToLeft)
        std::reverse(run.glyphs.begin(), run.glyphs.end());
    return run;
}

TEST(Caret, StandsWhereTheNextCharacterGoes) {
    Shaper::GlyphRuns runs;
    // Without runs there is nothing to measure, and the caret stands at 0 for whatever character
    // is asked.
    EXPECT_EQ(Shaper::GetCaretPosition(runs, 3).leftToRight, 0);
    runs.Append(MakeRun(false, {0, 1}, 4));    // a, then the ligature of three letters
    runs.Append(MakeRun(true, {4, 5, 7}, 8));  // the second is one of two
    constexpr int32_t none = -1;
    // The ligature is 30 wide for three characters, so the caret moves through it in steps of 10.
    // Character 4 has two places: the end of the first run at 40, and the right edge of the second
    // at 80. From there on the caret goes left, through the glyph of two characters at 70 and 60,
    // down to 40. Character 9 lies past the end and gets the place of the end.
    const struct {
        int32_t leftToRight, rightToLeft;
    } expected[] = {{0, none},  {10, none}, {20, none}, {30, none}, {40, 80},
                    {none, 70}, {none, 60}, {none, 50}, {none, 40}, {none, 40}};
    for (uint32_t character = 0; character < std::size(expected); ++character) {
        const Shaper::CaretPosition caret = Shaper::GetCaretPosition(runs, character);
        EXPECT_EQ(caret.leftToRight.value_or(none), expected[character].leftToRight) << character;
        EXPECT_EQ(caret.rightToLeft.value_or(none), expected[character].rightToLeft) << character;
    }
}

TEST(CharacterBoundaries, AreThoseOfUnicode) {
    std::ifstream file("/usr/share/unicode/auxiliary/GraphemeBreakTest.txt");
    Shaper::CharacterBoundaries boundaries(LanguageTag{U"en-US"});
    int count = 0;
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with('#'))
            continue;
        ++count;
        // Such as "÷ 0020 × 0308 ÷ 1F600 ÷  # ..." where × is no boundary.
        std::istringstream fields(line.substr(0, line.find('#')));
        std::u32string text;
        std::vector<uint32_t> expected;
        for (std::string field; fields >> field;) {
            // A boundary is the number of characters read so far. The line in the example above
            // gives 0, 2 and 3, with the start and the end included.
            if (field == "÷")
                expected.push_back(uint32_t(text.size()));
            else if (field != "×")
                text += char32_t(std::stoul(field, nullptr, 16));
        }
        boundaries.SetText(String::FromUtf32(text));
        // Steps until the position no longer changes, which is how both methods tell that there is
        // no further boundary. The start itself is part of the result.
        const auto walk = [&](uint32_t position, auto step) {
            std::vector<uint32_t> passed = {position};
            while ((boundaries.*step)(position) != position)
                passed.push_back(position = (boundaries.*step)(position));
            return passed;
        };
        const uint32_t end = uint32_t(text.size());
        EXPECT_EQ(walk(0, &Shaper::CharacterBoundaries::NextBoundary), expected) << line;
        std::reverse(expected.begin(), expected.end());
        EXPECT_EQ(walk(end, &Shaper::CharacterBoundaries::PreviousBoundary), expected) << line;
        // A position behind the end is given back unchanged, in both directions.
        EXPECT_EQ(boundaries.NextBoundary(end + 1), end + 1);
        EXPECT_EQ(boundaries.PreviousBoundary(end + 1), end + 1);
    }
    // A missing data file would run no cases at all, and this count is what makes the test fail
    // then.
    EXPECT_GT(count, 600);
}

}  // namespace
}  // namespace Core
