/*
 * Turns a text into positioned glyphs and finds caret places in the result. Shape cuts the text by
 * direction with ICU, ShapeRun cuts each part by script and then by font, and ShapePiece has
 * HarfBuzz shape what is left, adding one GlyphRun for each piece. The runs end up in the order in
 * which they stand on the line, from left to right, and the caret functions rely on that.
 * Positions in the text count whole characters; Utf16Text translates them for ICU, which counts
 * UTF-16 units. The buffer and the language are shared by all steps, so one Shaper does one text
 * at a time.
 */
#include "Core/Shaper.h"

#include <hb.h>
#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <string>

#include "Core/Assert.h"

namespace Core {

using Types::LanguageTag;
using Types::String;

namespace {

hb_language_t GetLanguage(const String& tag) {
    const std::u32string_view text = tag.View();
    if (text.empty())
        return HB_LANGUAGE_INVALID;
    // HarfBuzz keeps each language that it was ever asked for.
    if (text.size() >= 128 || std::ranges::any_of(text, [](char32_t c) { return c > 127; }))
        return hb_language_from_string("C", -1);
    return hb_language_from_string(std::string(text.begin(), text.end()).c_str(), -1);
}

// Digits, punctuation and marks take the script of the text around them.
bool DecidesScript(UScriptCode script) {
    // Common is 0, inherited is 1 and ICU's code for a failure is negative, so the comparison
    // rules out all three.
    return script > USCRIPT_INHERITED && script != USCRIPT_UNKNOWN;
}

bool IsSymbol(char32_t character) {
    return U_GET_GC_MASK(UChar32(character)) &
           (U_GC_SM_MASK | U_GC_SC_MASK | U_GC_SK_MASK | U_GC_SO_MASK);
}

bool IsMark(char32_t character) {
    return U_GET_GC_MASK(UChar32(character)) & U_GC_M_MASK;
}

// Joiners and variation selectors: they only change the letters beside them, so the font of these
// letters must get them, whether or not it has them itself.
bool IsInvisible(char32_t character) {
    return u_hasBinaryProperty(UChar32(character), UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

// For values from 0 up, since the cast cuts towards zero: 12.4 gives 12 and 12.5 gives 13.
int32_t Round(float value) {
    return int32_t(value + 0.5f);
}

// In front of the first character of a cluster, or behind the last one of the text.
Shaper::CaretPosition FindEdge(const Shaper::GlyphRuns& runs, uint32_t character) {
    // A character starts at its left side in a left-to-right run and at its right side in the
    // other kind. Where directions meet, both results are set: with glyphs 10 wide, two characters
    // from left to right and then two from right to left, the caret at 2 is at 20 for the first
    // direction and at 40 for the second.
    Shaper::CaretPosition result;
    int32_t x = 0;
    for (const Shaper::GlyphRun& run : runs) {
        const bool endsHere = run.start + run.length == character;
        if (run.rightToLeft) {
            // The text of such a run ends at its left side, which is x before any of its glyphs.
            if (endsHere)
                result.rightToLeft = x;
            for (const Shaper::Glyph& glyph : run.glyphs) {
                x += glyph.xAdvance;
                // No check for an earlier hit here: of several glyphs in a cluster the last one
                // has the right edge.
                if (glyph.cluster == character)
                    result.rightToLeft = x;
            }
        } else {
            for (const Shaper::Glyph& glyph : run.glyphs) {
                if (glyph.cluster == character && !result.leftToRight)
                    result.leftToRight = x;
                x += glyph.xAdvance;
            }
            if (endsHere && !result.leftToRight)
                result.leftToRight = x;
        }
    }
    return result;
}

}  // namespace

// Fills indexMap with the character index of each unit, and one more entry for the end. "a", a
// character above 0xFFFF and "b" give four units and the map 0, 1, 1, 2, 3.
void Shaper::Utf16Text::SetText(const String& text) {
    const std::u32string_view characters = text.View();
    units.SetCount(0);
    units.Reserve(uint32_t(characters.size()));
    indexMap.SetCount(0);
    indexMap.Reserve(uint32_t(characters.size()) + 1);
    uint32_t index = 0;
    for (char32_t character : characters) {
        // The replacement takes one unit for one character, so the indexes behind it stay right.
        if (character > 0x10FFFF || U_IS_SURROGATE(character))
            character = 0xFFFD;
        if (character > 0xFFFF) {
            units.Append(U16_LEAD(character));
            indexMap.Append(index);
            character = U16_TRAIL(character);
        }
        units.Append(char16_t(character));
        indexMap.Append(index++);
    }
    indexMap.Append(index);
}

int32_t Shaper::Utf16Text::FindUnit(uint32_t character) const {
    // The first of the two units of a pair. An index behind the end gives the size of the map, one
    // more than the number of units.
    return int32_t(std::ranges::lower_bound(indexMap, character) - indexMap.begin());
}

Shaper::Shaper() : buffer(hb_buffer_create()) {}

Shaper::~Shaper() {
    hb_buffer_destroy(buffer);
}

// Adds to the runs without clearing them. An empty text adds none.
void Shaper::Shape(const TextItem& item, GlyphRuns& runs) {
    if (!item.wantedLanguage)
        return;
    language = GetLanguage(item.wantedLanguage->text);
    // The first letters that run from right to left are those of Hebrew.
    const std::u32string_view characters = item.text.View();
    if (std::ranges::all_of(characters, [](char32_t c) { return c < 0x590; })) {
        ShapeRun(item, 0, uint32_t(characters.size()), false, runs);
        return;
    }
    text.SetText(item.text);
    const int32_t length = int32_t(text.units.GetCount());
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UBiDi, decltype(&ubidi_close)> bidi(ubidi_openSized(length, 0, &error),
                                                              ubidi_close);
    // The first letter with a direction sets that of the paragraph; without one it is left to
    // right. The units must stay unchanged while bidi is in use, as it refers to them.
    ubidi_setPara(bidi.get(), text.units.GetData(), length, UBIDI_DEFAULT_LTR, nullptr, &error);
    const int32_t runCount = ubidi_countRuns(bidi.get(), &error);
    // One check is enough, because ICU functions do nothing once the error code holds a failure.
    if (U_FAILURE(error))
        return;
    for (int32_t i = 0; i < runCount; ++i) {
        int32_t runStart, runLength;
        const UBiDiDirection direction = ubidi_getVisualRun(bidi.get(), i, &runStart, &runLength);
        ShapeRun(item, text.indexMap[runStart], text.indexMap[runStart + runLength],
                 direction == UBIDI_RTL, runs);
    }
}

void Shaper::ShapeRun(const TextItem& item, uint32_t start, uint32_t end, bool rightToLeft,
                      GlyphRuns& runs) {
    const char32_t* const characters = item.text.GetText();
    const LanguageTag& wanted = *item.wantedLanguage;
    FontList& fonts = *item.fontList;
    const uint32_t firstRun = runs.GetCount();
    while (start < end) {
        // The first character with a script of its own decides, and those without one join the
        // segment. "abc, где" is cut at 5, so the comma and the space go with the Latin letters.
        // In front of the first letter they take the script that follows.
        UScriptCode script = USCRIPT_COMMON;
        uint32_t segmentEnd = start;
        for (; segmentEnd < end; ++segmentEnd) {
            UErrorCode error = U_ZERO_ERROR;
            const UScriptCode own = uscript_getScript(UChar32(characters[segmentEnd]), &error);
            if (!DecidesScript(own))
                continue;
            if (script != USCRIPT_COMMON && script != own)
                break;
            script = own;
        }
        const std::string_view scriptName = uscript_getShortName(script);
        const FontListItem* font = fonts.FindFace(scriptName, wanted);
        // Second try, with a character that the font should have. If this gives none either, the
        // segment gets no run at all.
        if (!font)
            font = fonts.FindFace(scriptName, wanted, characters[start]);

        // What no font has stays with the text around it and shows as missing.
        const auto choose = [&](char32_t character) {
            if (font->Covers(character) || IsInvisible(character))
                return font;
            const FontListItem* const other =
                fonts.FindFace(IsSymbol(character) ? "Zsym" : scriptName, wanted, character);
            return other && other->Covers(character) ? other : font;
        };
        while (font && start < segmentEnd) {
            const FontListItem* const chosen = choose(characters[start]);
            // A piece in a substitute font ends as soon as the main font can take over again: if
            // that lacks only the middle one of three letters, three pieces result. A mark stays
            // with the substitute's letter even when the main font has it too.
            const auto belongs = [&](char32_t character) {
                if (chosen == font)
                    return choose(character) == font;
                // Only the font of a letter can put marks in their places.
                return (chosen->Covers(character) &&
                        (!font->Covers(character) || IsMark(character))) ||
                       IsInvisible(character);
            };
            // The first character is taken without asking, so each round moves on even when no
            // font has it.
            uint32_t pieceEnd = start + 1;
            while (pieceEnd < segmentEnd && belongs(characters[pieceEnd]))
                ++pieceEnd;
            ShapePiece(item, start, pieceEnd, rightToLeft, scriptName, *chosen, runs);
            start = pieceEnd;
        }
        start = segmentEnd;
    }
    // Pieces were added in reading order. Only those of this call are turned round; the glyphs
    // within a piece already come from HarfBuzz in the order of the line.
    if (rightToLeft)
        std::reverse(runs.begin() + firstRun, runs.end());
}

void Shaper::ShapePiece(const TextItem& item, uint32_t start, uint32_t end, bool rightToLeft,
                        std::string_view script, const FontListItem& font, GlyphRuns& runs) {
    // All of the text goes in, since letters may join across the ends of the piece.
    hb_buffer_clear_contents(buffer);
    // The clusters count from the start of the whole text and not of the piece, which is what lets
    // FindEdge compare them with run.start. The -1 means that the text ends with a zero.
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(item.text.GetText()), -1, start,
                        int(end - start));
    // Clearing the buffer also dropped these three, so they are set for every piece.
    hb_buffer_set_direction(buffer, rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, hb_script_from_string(script.data(), int(script.size())));
    hb_buffer_set_language(buffer, language);

    const int32_t pixelSize = Round(item.pixelSize * font.Scale);
    const float pointSize = item.pointSize * font.Scale;
    font.Face->SetOpticalSize(pointSize);
    hb_font_t* const hbFont = font.Face->GetHarfBuzzFont();
    const int32_t scale = Round(item.scaleSize * font.Scale);
    // The font object keeps its sizes, so they are set before each shaping. Offsets and advances
    // come out in units of this scale: at 1280, an advance of half an em is 640.
    hb_font_set_scale(hbFont, scale, scale);
    hb_font_set_ppem(hbFont, pixelSize, pixelSize);
    hb_shape(hbFont, buffer, nullptr, 0);

    unsigned int count;
    const hb_glyph_info_t* const infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* const positions = hb_buffer_get_glyph_positions(buffer, nullptr);
    // The run keeps a pointer to the font, so the font list's item must outlive the runs.
    GlyphRun& run = runs.Append({start, end - start, rightToLeft, pixelSize, pointSize, &font, {}});
    run.glyphs.Reserve(count);
    for (unsigned int i = 0; i < count; ++i)
        run.glyphs.Append({infos[i].codepoint, infos[i].cluster, positions[i].x_offset,
                           positions[i].y_offset, positions[i].x_advance});
}

Shaper::CaretPosition Shaper::GetCaretPosition(const GlyphRuns& runs, uint32_t character) {
    if (runs.IsEmpty())
        return {0, 0};
    uint32_t end = 0;
    for (const GlyphRun& run : runs)
        end = std::max(end, run.start + run.length);
    character = std::min(character, end);
    // Where the cluster around the character begins and ends.
    uint32_t low = character == end ? end : 0, high = end;
    for (const GlyphRun& run : runs)
        for (const Glyph& glyph : run.glyphs) {
            if (glyph.cluster <= character)
                low = std::max(low, glyph.cluster);
            if (glyph.cluster >= character)
                high = std::min(high, glyph.cluster);
        }
    CaretPosition result = FindEdge(runs, low);
    // Inside a cluster the caret is placed by its share of the characters. For a ligature of three
    // letters, 30 wide and starting at 0, the caret in front of the second letter is at 30 * 1 / 3
    // = 10.
    if (low < character && character < high) {
        const CaretPosition next = FindEdge(runs, high);
        const auto interpolate = [&](std::optional<int32_t>& from, std::optional<int32_t> to) {
            // The distance is negative from right to left. In 64 bits it stays so; multiplied in
            // 32 bits by the unsigned count it would wrap around.
            if (from && to)
                *from += int32_t(int64_t{*to - *from} * (character - low) / (high - low));
        };
        interpolate(result.leftToRight, next.leftToRight);
        interpolate(result.rightToLeft, next.rightToLeft);
    }
    return result;
}

Shaper::CharacterBoundaries::CharacterBoundaries(const LanguageTag& language) {
    UErrorCode error = U_ZERO_ERROR;
    iterator = ubrk_open(UBRK_CHARACTER, language.text.ToAscii().get(), nullptr, 0, &error);
    CORE_ASSERT("Core/Library/Core/Shaper", iterator);
    // Gives the map its end entry, so that both searches can be called before the first real text.
    SetText({});
}

Shaper::CharacterBoundaries::~CharacterBoundaries() {
    ubrk_close(iterator);
}

void Shaper::CharacterBoundaries::SetText(const String& newText) {
    UErrorCode error = U_ZERO_ERROR;
    text.SetText(newText);
    // ICU keeps a pointer to the units and makes no copy. They live in the member for that reason,
    // and a change to them needs this call again.
    ubrk_setText(iterator, text.units.GetData(), int32_t(text.units.GetCount()), &error);
}

// Steps over what the reader sees as one character: with "e", a combining accent and "x", both 0
// and 1 lead to 2. At the end or behind it the position comes back unchanged.
uint32_t Shaper::CharacterBoundaries::NextBoundary(uint32_t position) const {
    const int32_t boundary = ubrk_following(iterator, text.FindUnit(position));
    return boundary == UBRK_DONE ? position : text.indexMap[boundary];
}

uint32_t Shaper::CharacterBoundaries::PreviousBoundary(uint32_t position) const {
    // From behind the end ICU would answer with the last boundary, and the position would not come
    // back as it was.
    if (position > text.indexMap.Last())
        return position;
    const int32_t boundary = ubrk_preceding(iterator, text.FindUnit(position));
    return boundary == UBRK_DONE ? position : text.indexMap[boundary];
}

}  // namespace Core
