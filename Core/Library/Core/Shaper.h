#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "Core/FontList.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/LanguageTag.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

struct UBreakIterator;
struct hb_buffer_t;
struct hb_language_impl_t;

namespace Core {

// Turns a line of text into glyphs, each where it belongs. Characters are counted in UTF-32
// throughout.
//
//   text         L i g h t   א ב ג         as it is stored
//   GlyphRun     [L i g h t  ] [ג ב א]     as it is shown: from left to right, one for each change
//                                          of direction, script or font
//
// Main thread only, as the fonts are.
class Shaper {
public:
    struct TextItem {
        Types::String text;
        uint32_t scaleSize;  // the text's size in the units that the glyphs' positions shall have
        uint32_t pixelSize;  // the same in pixels, for fonts that adapt to it
        float pointSize;     // and in points, for fonts with an optical size
        const Types::LanguageTag* wantedLanguage;  // without one there is no output
        Types::Ref<FontList> fontList;
    };

    struct Glyph {
        uint32_t index;    // in the font
        uint32_t cluster;  // the first character that it belongs to
        int32_t xOffset, yOffset, xAdvance;
    };
    struct GlyphRun {
        uint32_t start, length;  // in characters
        bool rightToLeft;
        int32_t pixelSize;  // these two are for this font, which may be drawn larger than others
        float pointSize;
        const FontListItem* item;  // belongs to the font list
        Types::Collections::ValBuffer<Glyph> glyphs;
    };
    using GlyphRuns = Types::Collections::ValBuffer<GlyphRun>;

    // Where the next character goes, depending on its direction: at the boundary of a left-to-right
    // and a right-to-left run that is two places.
    struct CaretPosition {
        std::optional<int32_t> leftToRight, rightToLeft;
    };

    class CharacterBoundaries;

    Shaper();
    Shaper(const Shaper&) = delete;
    Shaper& operator=(const Shaper&) = delete;
    ~Shaper();

    // Appends the runs of the text.
    void Shape(const TextItem& item, GlyphRuns& runs);

    // In front of a character, or behind the last one. Within a ligature it is a share of its
    // width.
    static CaretPosition GetCaretPosition(const GlyphRuns& runs, uint32_t character);

private:
    // What ICU works on, and the way back: for each unit, and the end, the index of its character.
    struct Utf16Text {
        void SetText(const Types::String& text);
        int32_t FindUnit(uint32_t character) const;  // the first one of the character

        Types::Collections::ValBuffer<char16_t> units;
        Types::Collections::ValBuffer<uint32_t> indexMap;
    };

    void ShapeRun(const TextItem& item, uint32_t start, uint32_t end, bool rightToLeft,
                  GlyphRuns& runs);
    void ShapePiece(const TextItem& item, uint32_t start, uint32_t end, bool rightToLeft,
                    std::string_view script, const FontListItem& font, GlyphRuns& runs);

    hb_buffer_t* buffer;
    const hb_language_impl_t* language = nullptr;
    Utf16Text text;
};

// Steps over what users take for one character: letters with their marks, emoji of several parts.
class Shaper::CharacterBoundaries {
public:
    explicit CharacterBoundaries(const Types::LanguageTag& language);
    CharacterBoundaries(const CharacterBoundaries&) = delete;
    CharacterBoundaries& operator=(const CharacterBoundaries&) = delete;
    ~CharacterBoundaries();

    void SetText(const Types::String& text);
    // The position itself when there is nothing beyond it.
    uint32_t NextBoundary(uint32_t position) const;
    uint32_t PreviousBoundary(uint32_t position) const;

private:
    Utf16Text text;
    UBreakIterator* iterator;
};

}  // namespace Core
