/*
 * Shapes one line of text once and then draws it from the stored glyph runs. SetText picks the
 * fonts and fills the runs; measuring, caret, selection and drawing all walk them with a pen that
 * counts subpixels and is turned into pixels only at the end, so that rounding does not add up.
 * Changes of size, factor or weight therefore show only after another SetText.
 */
#include "UI/Support/Widgets/TextLayout.h"

#include <algorithm>

#include "Core/FreeTypeFace.h"
#include "UI/Gx/Resources/RenderResources.h"
#include "UI/Support/Primitives/PrimitiveFont.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Support {

using Core::Shaper;
using Core::Types::String;

namespace {

float GetAscentShare(const Core::FontListItem* latin) {
    // An ascender of 900 and a descender of -300 give 0.75. Without a face, or with a height of
    // zero, two thirds stand in.
    const auto metrics = latin ? latin->Face->GetMetrics() : Core::FreeTypeFace::Metrics();
    const int32_t height = metrics.ascender - metrics.descender;
    return height > 0 ? float(metrics.ascender) / height : 2.0f / 3;
}

}  // namespace

void TextLayout::SetText(const String& text) {
    // Emptied before `fonts` is replaced, since the runs point into the old list. After an early
    // return the text has no width and draws nothing.
    runs.SetCount(0);
    dots.SetCount(0);
    const auto& getFonts = space.resources.getInterfaceFonts;
    if (text.IsEmpty() || !getFonts || !(fonts = getFonts(bold)))
        return;
    // Taken from the face for a Latin A whatever the text is, so that the baseline does not jump
    // with its script.
    ascentShare = GetAscentShare(fonts->FindFace("Latn", space.language, U'A'));
    Shape(text, runs);
}

void TextLayout::Shape(const String& text, GlyphRuns& shaped) const {
    space.shaper.Shape({text, uint32_t(size * subpixelFactor), uint32_t(size), float(size),
                        &space.language, fonts},
                       shaped);
}

int32_t TextLayout::ToPixels(int32_t subpixels) const {
    // Division alone rounds towards zero. With a factor of 4, -1 becomes -4 / 4 = -1, and 5
    // becomes 1.
    return (subpixels - (subpixels < 0 ? subpixelFactor - 1 : 0)) / subpixelFactor;
}

int32_t TextLayout::GetWidth(const GlyphRuns& shaped) const {
    int32_t advance = 0;
    for (const Shaper::GlyphRun& run : shaped) {
        for (const Shaper::Glyph& glyph : run.glyphs)
            advance += glyph.xAdvance;
    }
    // Rounds up: an advance of 9 at a factor of 4 takes 3 pixels.
    return std::max(ToPixels(advance + subpixelFactor - 1), 0);
}

Shaper::CaretPosition TextLayout::GetCaretPosition(uint32_t character) const {
    Shaper::CaretPosition position = Shaper::GetCaretPosition(runs, character);
    for (std::optional<int32_t>* x : {&position.leftToRight, &position.rightToLeft}) {
        if (*x)
            *x = ToPixels(**x);
    }
    return position;
}

void TextLayout::Draw(PrimitiveBuffer& buffer, const DrawState& state, const Rect& rect,
                      int32_t offset) const {
    DrawRuns(runs, buffer, state, rect, offset);
}

void TextLayout::DrawRuns(const GlyphRuns& shaped, PrimitiveBuffer& buffer, const DrawState& state,
                          const Rect& rect, int32_t offset) const {
    // With a size of 12, a share of 0.75 and a height of 20 this is 9 + 4 + 0.75, cut to 13 below
    // the top.
    const int32_t baseline =
        rect.Top + int32_t(size * ascentShare + (rect.GetHeight() - size) * 0.5f + 0.75f);
    int32_t pen = 0;
    for (const Shaper::GlyphRun& run : shaped) {
        PrimitiveFont* font =
            space.resources.GetFreeTypeFont(run.item->Face, run.pixelSize, run.pointSize);
        for (const Shaper::Glyph& glyph : run.glyphs) {
            const int32_t place = pen + glyph.xOffset;
            pen += glyph.xAdvance;
            // `end` is the last pixel the advance touches, hence pen - 1. The pen has moved on
            // already, so a glyph that is left out still keeps its room.
            const int32_t start = offset + ToPixels(place), end = offset + ToPixels(pen - 1);
            if (!font || start < 0 || end >= rect.GetWidth())
                continue;
            // The rest within the pixel, in 64ths: at a factor of 4, place 5 gives 16 and place -1
            // gives 48, never less than 0.
            const int32_t phase = (place - ToPixels(place) * subpixelFactor) * 64 / subpixelFactor;
            font->DrawGlyph(
                buffer, state, glyph.index, phase,
                {float(rect.Left + start), float(baseline - glyph.yOffset / subpixelFactor)}, 1);
        }
    }
}

void TextLayout::DrawElided(PrimitiveBuffer& buffer, const DrawState& state, const Rect& rect) {
    Rect room = rect;
    if (GetWidth() > std::max(rect.GetWidth(), 0)) {
        if (dots.IsEmpty())
            Shape(U"..", dots);
        const int32_t width = GetWidth(dots);
        // The dots stand at the right edge and the text loses their width: of 50 pixels, dots of 6
        // leave 44.
        DrawRuns(dots, buffer, state, rect, std::max(rect.GetWidth() - width, 0));
        room.Right -= width;
    }
    Draw(buffer, state, room, 0);
}

void TextLayout::DrawCaret(PrimitiveBuffer& buffer, const DrawState& state, const Rect& rect,
                           int32_t offset, int32_t x) const {
    if (offset + x >= 0 && offset + x < rect.GetWidth())
        buffer.AddRectangle(state, rect.Left + offset + x, GetTop(rect), space.ToPixels(1), size);
}

void TextLayout::DrawSelection(PrimitiveBuffer& buffer, const DrawState& state, const Rect& rect,
                               int32_t offset, int32_t start, int32_t length) const {
    // A start of 5 with a length of -2 selects characters 3 and 4.
    const int32_t first = std::min(start, start + length), end = std::max(start, start + length);
    int32_t pen = 0;
    for (const Shaper::GlyphRun& run : runs) {
        for (const Shaper::Glyph& glyph : run.glyphs) {
            const int32_t left = std::max(offset + ToPixels(pen), 0);
            pen += glyph.xAdvance;
            const int32_t right =
                std::min(offset + ToPixels(pen + subpixelFactor - 2), rect.GetWidth() - 1);
            // Tested glyph by glyph, because in text of mixed direction the selected characters
            // need not lie side by side. Glyphs outside the rectangle end up with left > right.
            if (int32_t(glyph.cluster) >= first && int32_t(glyph.cluster) < end && left <= right)
                buffer.AddRectangle(state, rect.Left + left, GetTop(rect), right - left + 1, size);
        }
    }
}

}  // namespace UI::Support
