/*
 * Checks how a face is opened, named, measured, drawn, styled and matched to languages, mostly
 * with the small font Boxes.ttf from the resources. The fixture starts the resources and the
 * library and opens the font anew for each test, so sizes, axes and languages set in one do not
 * reach the next. Damaged input is made in memory: cut fonts, metadata with an open quote and a
 * table with false sizes. Where styles change, FreeType and HarfBuzz are asked for the same width,
 * since a face serves both.
 */
#include "Core/FreeTypeFace.h"

#include <gmock/gmock.h>
#include <hb.h>

#include <string>

#include "Core/IO/MemoryStreamReader.h"
#include "Core/Resource.h"
#include "Support/PrintString.h"

namespace Core {
namespace {

using Imaging::Image;
using testing::ElementsAre;
using Types::LanguageTag;
using Types::Ref;
using Types::String;

Ref<FreeTypeFace> Open(const std::string& bytes) {
    // The blob copies the bytes, so the face does not depend on the string. The reference held
    // here is dropped below, and the face has to hold its own.
    hb_blob_t* blob = hb_blob_create(bytes.data(), unsigned(bytes.size()), HB_MEMORY_MODE_DUPLICATE,
                                     nullptr, nullptr);
    Ref<FreeTypeFace> face = FreeTypeFace::CreateFromBlob(blob, U"Test");
    hb_blob_destroy(blob);
    return face;
}

LanguageTag ParseTag(const String& text) {
    LanguageTag tag{text};
    tag.Parse(true);
    return tag;
}

class FreeTypeFaceTests : public testing::Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(Resource::Initialize() && FreeTypeFace::InitializeLibrary());
        boxes = FreeTypeFace::CreateFromResource(U"Fonts/Boxes.ttf");
        ASSERT_TRUE(boxes);
    }
    ~FreeTypeFaceTests() override {
        // Members are destroyed only after this body, so the face is dropped by hand while its
        // library still exists. The rest goes in the reverse order of SetUp.
        boxes = nullptr;
        FreeTypeFace::ReleaseLibrary();
        Resource::Release();
    }

    Ref<FreeTypeFace> boxes;
};

TEST_F(FreeTypeFaceTests, OpensWholeScalableFontsOnly) {
    const Resource::Entry& entry = *Resource::Find("Fonts/Boxes.ttf");
    const std::string whole(reinterpret_cast<const char*>(entry.data), entry.size);
    EXPECT_TRUE(Open(whole));
    // Covers every length from nothing to one byte short of the whole.
    for (size_t size = 0; size < whole.size(); ++size)
        EXPECT_FALSE(Open(whole.substr(0, size))) << size;
    // This is a complete bitmap font in a format that FreeType can read, so it is refused for not
    // being scalable and not for being broken.
    EXPECT_FALSE(Open(R"(STARTFONT 2.1
FONT Bitmap
SIZE 1 75 75
FONTBOUNDINGBOX 8 1 0 0
CHARS 1
STARTCHAR A
ENCODING 65
SWIDTH 500 0
DWIDTH 8 0
BBX 8 1 0 0
BITMAP
FF
ENDCHAR
ENDFONT
)"));
    EXPECT_FALSE(FreeTypeFace::CreateFromResource(U"Fonts/Missing.ttf"));
}

TEST_F(FreeTypeFaceTests, PrefersEnglishNames) {
    EXPECT_EQ(boxes->GetSfntName(1), U"Macintosh");  // Microsoft's is in Japanese
    // The last character lies beyond U+FFFF and takes a surrogate pair in UTF-16, which has to be
    // joined.
    EXPECT_EQ(boxes->GetSfntName(2), U"Microsoft \U0001F600");
    // Without an English name another language will do; without any name the result is null.
    EXPECT_EQ(boxes->GetSfntName(3), U"試験");
    EXPECT_TRUE(boxes->GetSfntName(4).IsNull());
}

TEST_F(FreeTypeFaceTests, DrawsGlyphsInPixels) {
    const FreeTypeFace::Metrics metrics = boxes->GetMetrics();
    EXPECT_EQ(metrics.unitsPerEm, 1000);
    EXPECT_EQ(metrics.ascender, 800);
    EXPECT_EQ(metrics.descender, -200);
    EXPECT_EQ(metrics.left, 100);
    EXPECT_EQ(metrics.right, 500);

    // At 10 pixels the letter is a box of 4 by 7, one pixel right of the pen.
    boxes->SetPixelSize(10);
    // One pixel is 1000 / 10 = 100 units. The edges at 100 and 500 thus become 1 and 5, which
    // makes 4 columns.
    const uint32_t letter = boxes->GetGlyphIndex(U'A');
    Ref<Image> image;
    auto placement = boxes->RenderGlyph(letter, 0, image);
    ASSERT_TRUE(placement);
    EXPECT_EQ(placement->width, 4u);
    EXPECT_EQ(placement->height, 7u);
    EXPECT_EQ(placement->left, 1);
    EXPECT_EQ(placement->top, 7);
    EXPECT_EQ(placement->advance, 6);
    EXPECT_THAT(std::vector(image->GetBgraPixels(), image->GetBgraPixels() + 28),
                testing::Each(0xFFFFFFFF));

    // Half a pixel further it needs one more column.
    const Ref<Image> first = image;
    // Shifts count in 64ths of a pixel, so 32 is a half. The outer columns are then half covered,
    // which shows as 0x80 in all four channels.
    placement = boxes->RenderGlyph(letter, 32, image);
    ASSERT_TRUE(placement);
    // Four columns cannot hold five, so a new image takes the place of the old one. The reference
    // in first keeps the old one alive, so its address cannot be used again.
    EXPECT_NE(image, first);
    EXPECT_THAT(std::vector(image->GetBgraPixels(), image->GetBgraPixels() + 5),
                ElementsAre(0x80808080, 0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF, 0x80808080));

    // The next one without a shift fits into the image, and the blank needs no pixels at all.
    const Ref<Image> second = image;
    const uint32_t revision = image->revision;
    EXPECT_EQ(boxes->RenderGlyph(letter, 0, image)->width, 4u);
    EXPECT_EQ(image, second);
    // The image is the same object as before, so only its revision tells that the pixels have
    // changed.
    EXPECT_GT(image->revision, revision);
    Ref<Image> none;
    placement = boxes->RenderGlyph(boxes->GetGlyphIndex(U' '), 0, none);
    ASSERT_TRUE(placement);
    EXPECT_EQ(placement->width, 0u);
    EXPECT_EQ(placement->advance, 3);
    EXPECT_FALSE(boxes->RenderGlyph(999, 0, image));
}

TEST_F(FreeTypeFaceTests, TakesOnStylesAndOpticalSizes) {
    const auto getWeight = [&](const String& style) {
        // The first axis is the weight and the second, used further down, the optical size.
        return boxes->GetNamedInstanceAxes(style)[0].value;
    };
    EXPECT_EQ(getWeight(U"bold"), 700);  // not the condensed one
    EXPECT_EQ(getWeight(U"condensed"), 650);
    // A style that the font does not have yields the default weight.
    EXPECT_EQ(getWeight(U"Black"), 400);

    // Both libraries must follow. The letter's width tells the style.
    const auto expectWidth = [&](int32_t units) {
        // With 1000 units per em this makes a pixel of each unit, so the advance can be compared
        // with font units directly. HarfBuzz gets the same scale below.
        boxes->SetPixelSize(1000);
        Ref<Image> image;
        EXPECT_EQ(boxes->RenderGlyph(boxes->GetGlyphIndex(U'A'), 0, image)->advance, units);
        hb_font_t* font = boxes->GetHarfBuzzFont();
        hb_font_set_scale(font, 1000, 1000);
        EXPECT_EQ(hb_font_get_glyph_h_advance(font, boxes->GetGlyphIndex(U'A')), units);
    };
    expectWidth(600);
    auto axes = boxes->GetAxes();
    axes[0].value = 900;
    boxes->SetAxes(axes);
    expectWidth(800);
    boxes->SetOpticalSize(100);
    // The axis ends at 72, so 100 is clamped, and HarfBuzz must be told the clamped size.
    EXPECT_EQ(boxes->GetAxes()[1].value, 72);
    EXPECT_EQ(hb_font_get_ptem(boxes->GetHarfBuzzFont()), 72);
    expectWidth(700);
}

TEST_F(FreeTypeFaceTests, KnowsItsLanguages) {
    // The quoted word after the # is a comment, and the last value lacks its closing quote. That
    // is why Arab scores 0 below.
    const std::string metadata =
        "name: \"Boxes\"\nlanguages: \"und_Zsye\"  # \"Emoji\"\nlanguages: \"Latn\"\n"
        "languages: \"zh_Hant_HK\"\nlanguages: \"ar_Arab\n";
    IO::MemoryStreamReader reader(metadata.data(), uint32_t(metadata.size()));
    boxes->ReadLanguageMetadata(reader);
    // Armn, Cyrl and Geor do not occur in the metadata, so the face knows them without it. A
    // script in lower case counts too, and a wanted tag that names its script scores one more: 103
    // instead of 102.
    const struct {
        const char* script;
        String wanted;
        uint32_t score;
    } cases[] = {
        {"Armn", U"hy", 102}, {"armn", U"hy-Armn", 103}, {"Hant", U"zh-TW", 102},
        {"Cyrl", U"ru", 52},  {"Geor", U"en", 51},       {"Zsye", U"und", 102},
        {"Zyyy", U"hy", 102}, {"Latn", U"en", 0},        {"Arab", U"ar", 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(boxes->GetLanguageScore(c.script, ParseTag(c.wanted)), c.score) << c.script;
    // Latn scored 0 above. Now the characters of the font speak for it, while Thai stays at 0.
    boxes->DetectScripts();
    for (const char* script : {"Latn", "Grek", "Zyyy"})
        EXPECT_GT(boxes->GetLanguageScore(script, ParseTag(U"en")), 100u) << script;
    EXPECT_EQ(boxes->GetLanguageScore("Thai", ParseTag(U"en")), 0u);
}

TEST_F(FreeTypeFaceTests, ReadsTheLanguagesOfDamagedTables) {
    // Numbers in font tables have their high byte first.
    const auto makeNumber = [](uint32_t value) {
        return std::string{char(value >> 24), char(value >> 16), char(value >> 8), char(value)};
    };
    const auto countLanguages = [&](uint32_t version, uint32_t mapCount, uint32_t offset,
                                    uint32_t length) {
        // Four numbers and one entry of 12 bytes make 16 + 12 = 28, where the text of 6 bytes
        // begins.
        std::string table = makeNumber(version) + makeNumber(0) + makeNumber(0);
        table += makeNumber(mapCount) + "dlng" + makeNumber(offset) + makeNumber(length) + "de, fr";
        std::vector<LanguageTag> design, supported;
        FreeTypeFace::ParseMetaTable(
            std::span(reinterpret_cast<const uint8_t*>(table.data()), table.size()), design,
            supported);
        return design.size();
    };
    EXPECT_EQ(countLanguages(1, 1, 28, 6), 2u);
    // The count promises far more entries than there are bytes; the one that is there still
    // counts.
    EXPECT_EQ(countLanguages(1, 0xFFFFFFFF, 28, 6), 2u);
    EXPECT_EQ(countLanguages(2, 1, 28, 6), 0u);
    // 28 + 7 is one byte past the end of the table, which has 34.
    EXPECT_EQ(countLanguages(1, 1, 28, 7), 0u);
    EXPECT_EQ(countLanguages(1, 1, 29, 0xFFFFFFFE), 0u);  // their sum is 27 in 32 bits
}

}  // namespace
}  // namespace Core
