/*
 * Draws and measures single lines of text from glyph pictures kept in strips. LayOut finds each
 * glyph in a cache, or has the renderer rasterise it and Store copy it into a strip, and places it
 * in unscaled pixels; DrawLine then hands the parts to the buffer with the scale in the model
 * matrix. Text that needs shaping takes its own branch through ShapedTexts. LayOut returns the one
 * shared line, so its result must be used before the next text is measured or drawn.
 */
#include "UI/Support/Primitives/PrimitiveFont.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {

using Core::Imaging::Image;

namespace {

bool Fits(int32_t width, float scale, float maxWidth) {
    return maxWidth == PrimitiveFont::anyWidth || width * scale <= maxWidth;
}

constexpr float shapedUnit = 1.0f / ShapedTexts::unitsPerPixel;

// Rounds only where a glyph is placed. The pen itself stays in shaped units, so errors do not add
// up along the line.
int32_t ToPixels(int32_t shapedUnits) {
    return int32_t(std::lround(shapedUnits * shapedUnit));
}

struct Beginning {
    uint32_t length;  // in characters
    int32_t width;
};

// As much of a text as fits.
Beginning Cut(const ShapedTexts::Text& text, float scale, float maxWidth) {
    Beginning result{};
    for (const int32_t advance : text.advances) {
        // Stops at the first character that does not fit, even if a later one is narrower.
        if (!Fits(result.width + advance, scale * shapedUnit, maxWidth))
            break;
        result.width += advance;
        ++result.length;
    }
    return result;
}

}  // namespace

// Rasterises common characters ahead of use; the rest follow when a text first needs them.
void PrimitiveFont::PreloadCharacters() {
    for (const auto [first, last] :
         {std::array{U'a', U'z'}, {U'A', U'Z'}, {U'0', U'9'}, {U' ', U'/'}, {U':', U'@'}}) {
        for (char32_t character = first; character <= last; ++character)
            FindOrLoadCharacter(character);
    }
}

// Includes spaces at the end, whereas the drawing methods return the width without them.
float PrimitiveFont::MeasureText(const String& text, float scale, float maxWidth) {
    return LayOut(text.View(), scale, maxWidth).width;
}

float PrimitiveFont::DrawText(PrimitiveBuffer& buffer, const DrawState& state, const String& text,
                              Vector2f position, float scale, float maxWidth) {
    return DrawLine(buffer, state, LayOut(text.View(), scale, maxWidth), position, scale);
}

float PrimitiveFont::DrawTextCentred(PrimitiveBuffer& buffer, const DrawState& state,
                                     const String& text, Vector2f position, float scale,
                                     float maxWidth, bool upsideDown) {
    const Line& line = LayOut(text.View(), scale, maxWidth);
    if (!upsideDown)
        return DrawLine(buffer, state, line, {position.x - line.width / 2, position.y}, scale);
    DrawState turned = state;
    // Half a turn that keeps the text in the same rows: at y = 100 with a line height of 20, the
    // top of the letters goes to 120 and their foot to 100.
    turned.modelMatrix.PreMultiply({{{-1, 0, 0, 0},
                                     {0, -1, 0, 0},
                                     {0, 0, 1, 0},
                                     {position.x, position.y + GetLineHeight() * scale, 0, 1}}});
    return DrawLine(buffer, turned, line, {-line.width / 2, 0}, scale);
}

float PrimitiveFont::DrawTextRightAligned(PrimitiveBuffer& buffer, const DrawState& state,
                                          const String& text, Vector2f position, float scale,
                                          float maxWidth) {
    const Line& line = LayOut(text.View(), scale, maxWidth);
    return DrawLine(buffer, state, line, {position.x - line.width, position.y}, scale);
}

float PrimitiveFont::DrawTextElided(PrimitiveBuffer& buffer, const DrawState& state,
                                    const String& text, Vector2f position, float scale,
                                    float maxWidth) {
    if (maxWidth == anyWidth || MeasureText(text, scale) < maxWidth)
        return DrawText(buffer, state, text, position, scale);
    const String dots = U"..";
    // Both widths are numbers of their own, as each further call overwrites the shared line. A
    // limit of 100 with dots of 8 leaves 92 for the text. Below the width of the dots nothing is
    // left for it, but the dots are still drawn.
    const float dotsWidth = MeasureText(dots, scale), room = std::max(maxWidth - dotsWidth, 0.0f);
    // The end of a right-to-left text is on its left, so the dots go there, before the text.
    if (const ShapedTexts::Text* shaped = FindOrShape(text.View());
        shaped && shaped->isRightToLeft) {
        DrawText(buffer, state, dots, position, scale);
        position.x += dotsWidth;
        return dotsWidth + DrawText(buffer, state, text, position, scale, room);
    }
    const float width = DrawText(buffer, state, text, position, scale, room);
    // The width returned leaves out spaces at the end, so the dots follow the last visible letter
    // directly.
    return width + DrawText(buffer, state, dots, {position.x + width, position.y}, scale);
}

// The pen counts 1/64 pixels after scaling. The model matrix will scale again, hence the division.
// The glyph sits on the baseline at the origin, not below the top of a line as in DrawLine.
void PrimitiveFont::DrawGlyph(PrimitiveBuffer& buffer, const DrawState& state, uint32_t glyphIndex,
                              int32_t penX, Vector2f origin, float scale) {
    const float unscaled = penX / scale;
    // A scale of zero gives infinity or no number at all, which the negated test catches too;
    // neither could be converted to an integer.
    if (!(std::abs(unscaled) < 1e9f))
        return;
    const auto pen = int32_t(unscaled);
    // The low six bits are the phase and the rest whole pixels: 200 at scale 2 becomes 100, which
    // is pixel 1 and phase 36. This holds left of the origin as well: -10 is pixel -1 and phase
    // 54.
    buffer.AddImages(GetTextState(state, origin, scale),
                     std::array{Place(FindOrLoadGlyph(glyphIndex, pen & 63), pen >> 6)});
}

const PrimitiveFont::Line& PrimitiveFont::LayOut(std::u32string_view text, float scale,
                                                 float maxWidth) {
    line.glyphs.clear();
    int32_t pen = 0, end = 0;
    if (const ShapedTexts::Text* shaped = FindOrShape(text)) {
        const Beginning shown = Cut(*shaped, scale, maxWidth);
        for (const ShapedTexts::Glyph& glyph : shaped->glyphs) {
            // Glyphs need not come in the order of their characters, so each is checked by itself
            // instead of ending the loop.
            if (glyph.character >= shown.length)
                continue;
            // Shaped heights grow upwards, rows of pixels downwards.
            line.glyphs.push_back(Place(FindOrLoadShapedGlyph(*glyph.font, glyph.index),
                                        ToPixels(pen + glyph.x), -ToPixels(glyph.y)));
            pen += glyph.advance;
            if (text[glyph.character] != U' ')
                end = pen;
        }
        line.width = shown.width * scale * shapedUnit;
        line.inkWidth = end * scale * shapedUnit;
        return line;
    }
    for (const char32_t character : text) {
        const Glyph* glyph = FindOrLoadCharacter(character);
        // A character that cannot be drawn takes no room.
        if (!glyph)
            continue;
        if (!Fits(pen + glyph->advance, scale, maxWidth))
            break;
        line.glyphs.emplace_back() = Place(*glyph, pen);  // push_back would copy it
        pen += glyph->advance;
        // Remembers where the last visible character ends: "ab " with advances of 8 has a width of
        // 24 and an ink width of 16.
        if (character != U' ')
            end = pen;
    }
    line.width = pen * scale;
    line.inkWidth = end * scale;
    return line;
}

float PrimitiveFont::DrawLine(PrimitiveBuffer& buffer, const DrawState& state, const Line& line,
                              Vector2f position, float scale) {
    buffer.AddImages(GetTextState(state, position, scale), line.glyphs);
    return line.inkWidth;
}

// Failures are not kept, so such a character is tried again whenever it is met.
const PrimitiveFont::Glyph* PrimitiveFont::FindOrLoadCharacter(char32_t character) {
    if (const auto found = characters.find(character); found != characters.end())
        return &found->second;
    const auto bitmap = renderer.RasteriseCharacter(character);
    if (!bitmap)
        return nullptr;
    // Capitals with two accents reach out of their line.
    const int32_t top = renderer.GetBaseline() - bitmap->top;
    // With the baseline at 16 and a bitmap reaching 18 above it, top is -2. The cell then begins 2
    // rows and a margin above the line, and the bitmap lies one margin below the cell's top.
    const int32_t above = top < 0 ? characterMargin - top : 0;
    Glyph& glyph = characters[character];
    // The cell starts a margin to the left of the bitmap, so the offset makes up for it.
    glyph = {.left = bitmap->left - characterMargin, .top = -above, .advance = bitmap->advance};
    Store(glyph, int32_t(bitmap->width) + 2 * characterMargin, GetLineHeight() + above, *bitmap,
          characterMargin, top + above);
    return &glyph;
}

const PrimitiveFont::Glyph& PrimitiveFont::FindOrLoadGlyph(uint32_t glyphIndex, int32_t phase) {
    // The phase fills the upper half of the key, so each of a glyph's phases has its own picture.
    // The entry is made before drawing: a glyph that fails stays empty, is not tried again, and is
    // skipped by AddImages.
    const auto [entry, isNew] = glyphs.try_emplace(uint64_t(phase) << 32 | glyphIndex);
    Glyph& glyph = entry->second;
    if (const auto bitmap =
            isNew ? renderer.RasteriseGlyphIndex(glyphIndex, phase) : std::nullopt) {
        glyph = {.left = bitmap->left, .top = -bitmap->top};
        Store(glyph, int32_t(bitmap->width), int32_t(bitmap->height), *bitmap, 0, 0);
    }
    return glyph;
}

// With a clear margin, as characters have it.
const PrimitiveFont::Glyph& PrimitiveFont::FindOrLoadShapedGlyph(const Core::FontListItem& font,
                                                                 uint32_t glyphIndex) {
    // The key holds the font's address, so a font must stay in place as long as its glyphs are
    // cached.
    const auto [entry, isNew] = shapedGlyphs.try_emplace({&font, glyphIndex});
    Glyph& glyph = entry->second;
    if (const auto bitmap =
            isNew ? renderer.RasteriseShapedGlyph(font, glyphIndex) : std::nullopt) {
        // Measured from the top of the line, as for characters, and not from the baseline.
        glyph = {.left = bitmap->left - characterMargin,
                 .top = renderer.GetBaseline() - bitmap->top - characterMargin};
        Store(glyph, int32_t(bitmap->width) + 2 * characterMargin,
              int32_t(bitmap->height) + 2 * characterMargin, *bitmap, characterMargin,
              characterMargin);
    }
    return glyph;
}

// Null means that the text can be laid out character by character. The shaper is created at the
// first text that needs it.
const ShapedTexts::Text* PrimitiveFont::FindOrShape(std::u32string_view text) {
    if (!ShapedTexts::NeedsShaping(text))
        return nullptr;
    if (!shapedTexts)
        shapedTexts = renderer.CreateShapedTexts();
    return &shapedTexts->Get(text);
}

// Copies a bitmap to column x and row y of a new cell in the last strip. The caller must make the
// cell wide enough for x and the bitmap, since only rows are clipped here.
void PrimitiveFont::Store(Glyph& glyph, int32_t width, int32_t height,
                          const GlyphRenderer::Bitmap& bitmap, int32_t x, int32_t y) {
    // A space has no pixels: it keeps its advance but gets no strip.
    if (!bitmap.width || !bitmap.height || width > stripWidth)
        return;
    height = std::min(height, renderer.GetMaxGlyphHeight());
    // Only the last strip is filled. A glyph taller than it opens a new one, even if columns are
    // free.
    if (strips.empty() || usedColumns + width > stripWidth ||
        uint32_t(height) > strips.back()->height) {
        // A tall strip holds every height that the limit above allows, and takes lower glyphs
        // afterwards.
        const bool isTall = height > GetLineHeight();
        auto strip = Image::Create(Core::Types::Uuid::CreateRandom(), stripWidth,
                                   isTall ? renderer.GetMaxGlyphHeight() : GetLineHeight(), true);
        if (!strip)
            return;
        strips.push_back(std::move(strip));
        usedColumns = 0;
    }
    Image& strip = *strips.back();
    glyph.strip = &strip;
    glyph.source = {usedColumns, 0, width, height};
    // A bitmap of 8 rows at y = 15 in a cell of 20 loses its last 3.
    const int32_t endRow = std::min(y + int32_t(bitmap.height), glyph.source.height);
    for (int32_t row = std::max(y, 0); row < endRow; ++row)
        std::copy_n(bitmap.pixels + size_t(row - y) * bitmap.stride, bitmap.width,
                    strip.GetBgraPixels() + size_t(row) * stripWidth + usedColumns + x);
    // The strip may have been drawn before with fewer glyphs; the revision marks that its pixels
    // have changed.
    ++strip.revision;
    usedColumns += width + glyphGap;
}

PrimitiveFont::DrawState PrimitiveFont::GetTextState(const DrawState& state, Vector2f position,
                                                     float scale) {
    DrawState result = state;
    result.blendMode = PrimitiveBuffer::BlendMode::Alpha;
    result.textureColoring = TextureColoring::Mask;
    // Applied before the state's own matrix, so position and scale are in the caller's
    // coordinates.
    result.modelMatrix.PreMultiply(
        {{{scale, 0, 0, 0}, {0, scale, 0, 0}, {0, 0, 1, 0}, {position.x, position.y, 0, 1}}});
    return result;
}

// Source and destination have the same size here; scaling is left to the model matrix.
PrimitiveBuffer::ImagePart PrimitiveFont::Place(const Glyph& glyph, int32_t x, int32_t y) {
    return {glyph.strip,
            {x + glyph.left, y + glyph.top, glyph.source.width, glyph.source.height},
            glyph.source};
}

}  // namespace UI::Support
