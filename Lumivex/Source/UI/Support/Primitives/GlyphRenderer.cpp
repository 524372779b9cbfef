/*
 * Turns glyph indices or characters into coverage bitmaps, at a size fixed by one of the two
 * factories. The public rasterising methods choose a face and a glyph and end in Rasterise, which
 * draws into one image that is used again for each glyph. A caller therefore has to copy the
 * pixels before it asks for the next one.
 */
#include "UI/Support/Primitives/GlyphRenderer.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {

using Core::FreeTypeFace;
using Core::Types::Ref;

namespace {

constexpr int32_t maxSize = 4096;
constexpr float textOpticalSize = 12;  // points: drawn large, these fonts are shown small

// Rounds to the nearest integer. The product is formed in double, so it cannot overflow, and a
// denominator of zero or less counts as 1.
int32_t Scale(int32_t value, int32_t numerator, int32_t denominator) {
    return int32_t(std::lround(double(value) * numerator / std::max(denominator, 1)));
}

}  // namespace

GlyphRenderer GlyphRenderer::ForLineHeight(const Ref<FreeTypeFace>& face, int32_t lineHeight,
                                           Fallback fallback) {
    const FreeTypeFace::Metrics metrics = face->GetMetrics();
    // The descender is negative below the baseline, so subtracting it adds: 900 and -300 give 1200
    // units.
    const int32_t unitsPerLine = metrics.ascender - metrics.descender;
    GlyphRenderer renderer;
    renderer.face = face;
    renderer.fallback = std::move(fallback);
    renderer.lineHeight = std::clamp(lineHeight, 1, maxSize);
    // With 1000 units to the em and those 1200 to a line, 24 pixels of line height give an em of
    // 20 and a baseline at 18.
    renderer.emSize = std::max(Scale(metrics.unitsPerEm, renderer.lineHeight, unitsPerLine), 1);
    renderer.baseline = Scale(metrics.ascender, renderer.lineHeight, unitsPerLine);
    renderer.maxGlyphHeight = 2 * renderer.lineHeight;
    renderer.opticalSize = textOpticalSize;
    return renderer;
}

GlyphRenderer GlyphRenderer::ForEmSize(const Ref<FreeTypeFace>& face, int32_t emSize,
                                       float opticalSize) {
    const FreeTypeFace::Metrics metrics = face->GetMetrics();
    GlyphRenderer renderer;
    renderer.face = face;
    renderer.emSize = std::clamp(emSize, 1, maxSize);
    renderer.lineHeight =
        std::clamp(Scale(metrics.ascender - metrics.descender, renderer.emSize, metrics.unitsPerEm),
                   1, 2 * renderer.emSize);
    renderer.baseline = Scale(metrics.ascender, renderer.emSize, metrics.unitsPerEm);
    renderer.maxGlyphHeight = 2 * renderer.emSize;
    renderer.opticalSize = opticalSize;
    return renderer;
}

std::optional<GlyphRenderer::Bitmap> GlyphRenderer::RasteriseGlyphIndex(uint32_t glyph,
                                                                        int32_t phase) {
    return Rasterise(*face, glyph, phase);
}

std::optional<GlyphRenderer::Bitmap> GlyphRenderer::RasteriseCharacter(char32_t character) {
    const uint32_t glyph = face->GetGlyphIndex(character);
    // Glyph 0 stands for a character that the face lacks; only then is the fallback asked.
    if (const Ref<Core::FontList> others = !glyph && fallback ? fallback() : nullptr) {
        const Core::FontListItem* item = others->FindFace("Zyyy", {}, character);
        // The font found may still lack the character. Then the face's own glyph 0 is drawn.
        if (item && item->Covers(character))
            return Rasterise(*item->Face, item->Face->GetGlyphIndex(character), 0);
    }
    return Rasterise(*face, glyph, 0);
}

// The index counts within the font that the shaper chose, which need not be this renderer's face.
std::optional<GlyphRenderer::Bitmap> GlyphRenderer::RasteriseShapedGlyph(
    const Core::FontListItem& font, uint32_t glyph) {
    return Rasterise(*font.Face, glyph, 0, font.Scale);
}

std::unique_ptr<ShapedTexts> GlyphRenderer::CreateShapedTexts() const {
    const Ref<Core::FontList> fonts = new Core::FontList(fallback ? fallback() : nullptr);
    if (face->DesignLanguages.empty())
        face->DetectScripts();
    fonts->AddFace(face, 1);
    return std::make_unique<ShapedTexts>(fonts, emSize, opticalSize);
}

std::optional<GlyphRenderer::Bitmap> GlyphRenderer::Rasterise(FreeTypeFace& from, uint32_t glyph,
                                                              int32_t phase, float scale) {
    // The shaper and other fonts share the face.
    from.SetPixelSize(uint32_t(emSize * scale + 0.5f));
    // Set anew for each glyph, like the pixel size, because another user may have changed them.
    from.SetOpticalSize(opticalSize * scale);
    const auto placement = from.RenderGlyph(glyph, phase, image);
    if (!placement)
        return {};
    return Bitmap{*placement, image->GetBgraPixels(), image->width};
}

}  // namespace UI::Support
