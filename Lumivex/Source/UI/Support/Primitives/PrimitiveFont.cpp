#include "UI/Support/Primitives/PrimitiveFont.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {

using Core::Imaging::Image;
using Core::Types::Composite::Matrix4f;

namespace {

bool Fits(int32_t width, float scale, float maxWidth) {
    return maxWidth == PrimitiveFont::anyWidth || width * scale <= maxWidth;
}

constexpr float shapedUnit = 1.0f / ShapedTexts::unitsPerPixel;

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
        if (!Fits(result.width + advance, scale * shapedUnit, maxWidth))
            break;
        result.width += advance;
        ++result.length;
    }
    return result;
}

}  // namespace

void PrimitiveFont::PreloadCharacters() {
    for (const auto [first, last] :
         {std::array{U'a', U'z'}, {U'A', U'Z'}, {U'0', U'9'}, {U' ', U'/'}, {U':', U'@'}}) {
        for (char32_t character = first; character <= last; ++character)
            FindOrLoadCharacter(character);
    }
}

float PrimitiveFont::MeasureText(const String& text, float scale, float maxWidth) {
    if (const ShapedTexts::Text* shaped = FindOrShape(text))
        return Cut(*shaped, scale, maxWidth).width * scale * shapedUnit;
    int32_t width = 0;
    for (const char32_t character : text.View()) {
        const Glyph* glyph = FindOrLoadCharacter(character);
        if (!glyph)
            continue;
        if (!Fits(width + glyph->advance, scale, maxWidth))
            break;
        width += glyph->advance;
    }
    return width * scale;
}

float PrimitiveFont::DrawText(PrimitiveBuffer& buffer, const DrawState& state, const String& text,
                              Vector2f position, float scale, float maxWidth) {
    DrawState textState = GetTextState(state, position, scale);
    if (const ShapedTexts::Text* shaped = FindOrShape(text))
        return DrawShapedText(buffer, textState, text, *shaped, scale, maxWidth);
    int32_t pen = 0, width = 0;
    for (const char32_t character : text.View()) {
        const Glyph* glyph = FindOrLoadCharacter(character);
        if (!glyph)
            continue;
        if (!Fits(pen + glyph->advance, scale, maxWidth))
            break;
        AddGlyph(buffer, textState, *glyph, pen);
        pen += glyph->advance;
        if (character != U' ')
            width = pen;
    }
    return width * scale;
}

float PrimitiveFont::DrawShapedText(PrimitiveBuffer& buffer, const DrawState& textState,
                                    const String& text, const ShapedTexts::Text& shaped,
                                    float scale, float maxWidth) {
    const uint32_t length = Cut(shaped, scale, maxWidth).length;
    DrawState state = textState;
    int32_t pen = 0, width = 0;
    for (const ShapedTexts::Glyph& glyph : shaped.glyphs) {
        if (glyph.character >= length)
            continue;
        AddGlyph(buffer, state, FindOrLoadShapedGlyph(*glyph.font, glyph.index),
                 ToPixels(pen + glyph.x), -ToPixels(glyph.y));
        pen += glyph.advance;
        if (text[glyph.character] != U' ')
            width = pen;
    }
    return width * scale * shapedUnit;
}

float PrimitiveFont::DrawTextCentred(PrimitiveBuffer& buffer, const DrawState& state,
                                     const String& text, Vector2f position, float scale,
                                     float maxWidth, bool upsideDown) {
    Matrix4f place = Matrix4f::FromTranslation({position.x, position.y});
    if (upsideDown) {
        place.m[0][0] = place.m[1][1] = -1;
        place.m[3][1] += GetLineHeight() * scale;
    }
    DrawState placed = state;
    placed.modelMatrix.PreMultiply(place);
    return DrawText(buffer, placed, text, {-MeasureText(text, scale, maxWidth) / 2, 0}, scale,
                    maxWidth);
}

float PrimitiveFont::DrawTextRightAligned(PrimitiveBuffer& buffer, const DrawState& state,
                                          const String& text, Vector2f position, float scale,
                                          float maxWidth) {
    position.x -= MeasureText(text, scale, maxWidth);
    return DrawText(buffer, state, text, position, scale, maxWidth);
}

float PrimitiveFont::DrawTextElided(PrimitiveBuffer& buffer, const DrawState& state,
                                    const String& text, Vector2f position, float scale,
                                    float maxWidth) {
    if (maxWidth == anyWidth || MeasureText(text, scale) < maxWidth)
        return DrawText(buffer, state, text, position, scale);
    const String dots = U"..";
    const float dotsWidth = MeasureText(dots, scale), room = std::max(maxWidth - dotsWidth, 0.0f);
    if (const ShapedTexts::Text* shaped = FindOrShape(text); shaped && shaped->isRightToLeft) {
        DrawText(buffer, state, dots, position, scale);
        position.x += dotsWidth;
        return dotsWidth + DrawText(buffer, state, text, position, scale, room);
    }
    const float width = DrawText(buffer, state, text, position, scale, room);
    return width + DrawText(buffer, state, dots, {position.x + width, position.y}, scale);
}

void PrimitiveFont::DrawGlyph(PrimitiveBuffer& buffer, const DrawState& state, uint32_t glyphIndex,
                              int32_t penX, Vector2f origin, float scale) {
    const float unscaled = penX / scale;
    if (!(std::abs(unscaled) < 1e9f))
        return;
    const auto pen = int32_t(unscaled);
    DrawState textState = GetTextState(state, origin, scale);
    AddGlyph(buffer, textState, FindOrLoadGlyph(glyphIndex, pen & 63), pen >> 6);
}

const PrimitiveFont::Glyph* PrimitiveFont::FindOrLoadCharacter(char32_t character) {
    if (const auto found = characters.find(character); found != characters.end())
        return &found->second;
    const auto bitmap = renderer.RasteriseCharacter(character);
    if (!bitmap)
        return nullptr;
    Glyph& glyph = characters[character];
    glyph = {.left = bitmap->left - characterMargin, .advance = bitmap->advance};
    Store(glyph, int32_t(bitmap->width) + 2 * characterMargin, GetLineHeight(), *bitmap,
          characterMargin, renderer.GetBaseline() - bitmap->top);
    return &glyph;
}

const PrimitiveFont::Glyph& PrimitiveFont::FindOrLoadGlyph(uint32_t glyphIndex, int32_t phase) {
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
    const auto [entry, isNew] = shapedGlyphs.try_emplace({&font, glyphIndex});
    Glyph& glyph = entry->second;
    if (const auto bitmap =
            isNew ? renderer.RasteriseShapedGlyph(font, glyphIndex) : std::nullopt) {
        glyph = {.left = bitmap->left - characterMargin,
                 .top = renderer.GetBaseline() - bitmap->top - characterMargin};
        Store(glyph, int32_t(bitmap->width) + 2 * characterMargin,
              int32_t(bitmap->height) + 2 * characterMargin, *bitmap, characterMargin,
              characterMargin);
    }
    return glyph;
}

const ShapedTexts::Text* PrimitiveFont::FindOrShape(const String& text) {
    const std::u32string_view characters = text.View();
    if (!ShapedTexts::NeedsShaping(characters))
        return nullptr;
    if (!shapedTexts)
        shapedTexts = renderer.CreateShapedTexts();
    return &shapedTexts->Get(characters);
}

void PrimitiveFont::Store(Glyph& glyph, int32_t width, int32_t height,
                          const GlyphRenderer::Bitmap& bitmap, int32_t x, int32_t y) {
    if (!bitmap.width || !bitmap.height || width > stripWidth)
        return;
    height = std::min(height, renderer.GetMaxGlyphHeight());
    if (strips.empty() || usedColumns + width > stripWidth ||
        uint32_t(height) > strips.back()->height) {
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
    const int32_t endRow = std::min(y + int32_t(bitmap.height), glyph.source.height);
    for (int32_t row = std::max(y, 0); row < endRow; ++row)
        std::copy_n(bitmap.pixels + size_t(row - y) * bitmap.stride, bitmap.width,
                    strip.GetBgraPixels() + size_t(row) * stripWidth + usedColumns + x);
    ++strip.revision;
    usedColumns += width + glyphGap;
}

PrimitiveFont::DrawState PrimitiveFont::GetTextState(const DrawState& state, Vector2f position,
                                                     float scale) {
    DrawState result = state;
    result.blendMode = PrimitiveBuffer::BlendMode::Alpha;
    result.textureColoring = TextureColoring::Mask;
    result.modelMatrix.PreMultiply(
        {{{scale, 0, 0, 0}, {0, scale, 0, 0}, {0, 0, 1, 0}, {position.x, position.y, 0, 1}}});
    return result;
}

void PrimitiveFont::AddGlyph(PrimitiveBuffer& buffer, DrawState& state, const Glyph& glyph,
                             int32_t pen, int32_t y) {
    state.texture = glyph.strip;
    buffer.AddImage(state,
                    {pen + glyph.left, y + glyph.top, glyph.source.width, glyph.source.height},
                    glyph.source);
}

}  // namespace UI::Support
