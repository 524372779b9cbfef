#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Core/Types/String.h"
#include "UI/Support/Primitives/GlyphRenderer.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

namespace UI::Support {

// Draws text into a PrimitiveBuffer, a rectangle for each glyph. Glyphs are rasterised once, side
// by side into strips, and scaled when they are drawn; the font must outlive the frames that use
// it.
//
//   position +--------------+   x runs to the right and y downwards;
//            |  Stage Left  |   a line is GetLineHeight() * scale high
//            +--------------+
//
// Widths are in the units of the position. Most texts are a glyph for each character; those that
// need it are shaped. Main thread only.
class PrimitiveFont {
public:
    using DrawState = PrimitiveBuffer::DrawState;
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;

    static constexpr float anyWidth = -1;

    explicit PrimitiveFont(GlyphRenderer renderer) : renderer(std::move(renderer)) {}

    // Letters, digits and punctuation, so that their strip goes to the device once.
    void PreloadCharacters();
    int32_t GetLineHeight() const { return renderer.GetLineHeight(); }

    // A text ends before the first character, as it is read, that would pass the greatest width.
    float MeasureText(const String& text, float scale, float maxWidth = anyWidth);
    // These give the width that was drawn, without blanks at the end.
    float DrawText(PrimitiveBuffer& buffer, const DrawState& state, const String& text,
                   Vector2f position, float scale, float maxWidth = anyWidth);
    // Upside down it is turned about the middle of its line.
    float DrawTextCentred(PrimitiveBuffer& buffer, const DrawState& state, const String& text,
                          Vector2f position, float scale, float maxWidth = anyWidth,
                          bool upsideDown = false);
    float DrawTextRightAligned(PrimitiveBuffer& buffer, const DrawState& state, const String& text,
                               Vector2f position, float scale, float maxWidth = anyWidth);
    // A text that is cut ends in "..", at the left where it runs from right to left.
    float DrawTextElided(PrimitiveBuffer& buffer, const DrawState& state, const String& text,
                         Vector2f position, float scale, float maxWidth);

    // One glyph of shaped text. The origin lies on the baseline; the pen is 1/64 units right of it.
    void DrawGlyph(PrimitiveBuffer& buffer, const DrawState& state, uint32_t glyphIndex,
                   int32_t penX, Vector2f origin, float scale);

private:
    static constexpr int32_t stripWidth = 8192;
    // Clear columns on both sides of a character. Shown small, its ink spreads into them.
    static constexpr int32_t characterMargin = 16;
    static constexpr int32_t glyphGap = 4;

    struct Glyph {
        const Core::Imaging::Image* strip = nullptr;  // null for one without ink
        PrimitiveBuffer::Rectangle source;            // in the strip
        int32_t left = 0, top = 0;  // from the pen, for characters at the top of the line
        int32_t advance = 0;
    };
    // A text as it is drawn.
    struct Line {
        std::vector<PrimitiveBuffer::ImagePart> glyphs;
        float width = 0;     // in the units of the position, as that below
        float inkWidth = 0;  // without blanks at the end
    };

    const Glyph* FindOrLoadCharacter(char32_t character);  // null when it cannot be drawn
    const Glyph& FindOrLoadGlyph(uint32_t glyphIndex, int32_t phase);
    const Glyph& FindOrLoadShapedGlyph(const Core::FontListItem& font, uint32_t glyphIndex);

    // Null for a text that needs no shaping. Valid until the next call.
    const ShapedTexts::Text* FindOrShape(std::u32string_view text);
    // As much of the text as fits. Valid until the next call.
    const Line& LayOut(std::u32string_view text, float scale, float maxWidth);
    static float DrawLine(PrimitiveBuffer& buffer, const DrawState& state, const Line& line,
                          Vector2f position, float scale);
    // Gives the glyph room of this size in a strip, and copies the bitmap to a place in that room.
    void Store(Glyph& glyph, int32_t width, int32_t height, const GlyphRenderer::Bitmap& bitmap,
               int32_t x, int32_t y);
    static DrawState GetTextState(const DrawState& state, Vector2f position, float scale);
    static PrimitiveBuffer::ImagePart Place(const Glyph& glyph, int32_t x, int32_t y = 0);

    GlyphRenderer renderer;
    std::vector<Core::Types::Ref<Core::Imaging::Image>> strips;
    int32_t usedColumns = 0;  // of the last strip
    Line line;                // kept for its memory
    std::unordered_map<char32_t, Glyph> characters;
    std::unordered_map<uint64_t, Glyph> glyphs;  // by phase and index
    std::unique_ptr<ShapedTexts> shapedTexts;    // made when one is first drawn
    std::map<std::pair<const Core::FontListItem*, uint32_t>, Glyph> shapedGlyphs;
};

}  // namespace UI::Support
