#pragma once

#include <cstdint>

#include "Core/FontList.h"
#include "Core/Shaper.h"
#include "UI/Support/Widgets/GxUiTypes.h"

namespace UI::Support {

class GxUiSpace;

// One line of text as the shaper sets it, with ligatures, marks and both directions. It is shaped
// only by SetText, and drawn in the colour and the layer of the caller's state, centred in the
// height of a rectangle. `offset` moves it to the right, in pixels.
class TextLayout {
public:
    using DrawState = PrimitiveBuffer::DrawState;

    explicit TextLayout(GxUiSpace& space) : space(space) {}

    void SetText(const Core::Types::String& text);
    int32_t GetWidth() const { return GetWidth(runs); }
    Core::Shaper::CaretPosition GetCaretPosition(uint32_t character) const;  // in pixels

    // Glyphs that do not lie wholly inside are left out.
    void Draw(PrimitiveBuffer& buffer, const DrawState& state, const Rect& rect,
              int32_t offset) const;
    void DrawElided(PrimitiveBuffer& buffer, const DrawState& state,
                    const Rect& rect);  // with ".."
    void DrawCaret(PrimitiveBuffer& buffer, const DrawState& state, const Rect& rect,
                   int32_t offset, int32_t x) const;
    // A negative length means the characters before `start`.
    void DrawSelection(PrimitiveBuffer& buffer, const DrawState& state, const Rect& rect,
                       int32_t offset, int32_t start, int32_t length) const;

    // These count from the next SetText on.
    int32_t size = 12;           // of the em, in pixels
    int32_t subpixelFactor = 4;  // glyphs stand at that many places within a pixel
    bool bold = false;

private:
    using GlyphRuns = Core::Shaper::GlyphRuns;

    void Shape(const Core::Types::String& text, GlyphRuns& shaped) const;
    int32_t GetWidth(const GlyphRuns& shaped) const;
    int32_t ToPixels(int32_t subpixels) const;  // rounds down
    int32_t GetTop(const Rect& rect) const { return rect.Top + (rect.GetHeight() - size) / 2; }
    void DrawRuns(const GlyphRuns& shaped, PrimitiveBuffer& buffer, const DrawState& state,
                  const Rect& rect, int32_t offset) const;

    GxUiSpace& space;
    Core::Types::Ref<Core::FontList> fonts;  // the runs point into it
    float ascentShare = 0;                   // of the size, above the baseline
    GlyphRuns runs;
    GlyphRuns dots;  // shaped when they are first needed
};

}  // namespace UI::Support
