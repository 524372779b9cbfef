#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>

#include "Core/FontList.h"
#include "Core/FreeTypeFace.h"
#include "UI/Support/Primitives/ShapedTexts.h"

namespace UI::Support {

// Draws the glyphs of one face at one size. Main thread only, as the faces are.
class GlyphRenderer {
public:
    // The fonts for characters that the face lacks. Called only when one is met, or a text that
    // must be shaped.
    using Fallback = std::function<Core::Types::Ref<Core::FontList>()>;

    // The coverage is in every byte of a pixel. Valid until the next glyph is drawn.
    struct Bitmap : Core::FreeTypeFace::GlyphPlacement {
        const uint32_t* pixels;
        uint32_t stride;  // in pixels
    };

    // For lines of this height in pixels, from the ascender to the descender.
    static GlyphRenderer ForLineHeight(const Core::Types::Ref<Core::FreeTypeFace>& face,
                                       int32_t lineHeight, Fallback fallback);
    // With an em of this many pixels, in the design for this size in points.
    static GlyphRenderer ForEmSize(const Core::Types::Ref<Core::FreeTypeFace>& face, int32_t emSize,
                                   float opticalSize);

    // None when it cannot be drawn. The phase moves it to the right by 1/64 pixels.
    std::optional<Bitmap> RasteriseGlyphIndex(uint32_t glyph, int32_t phase);
    std::optional<Bitmap> RasteriseCharacter(char32_t character);
    std::optional<Bitmap> RasteriseShapedGlyph(const Core::FontListItem& font, uint32_t glyph);

    // For texts in the face, or in the fallback where they have characters that the face lacks.
    std::unique_ptr<ShapedTexts> CreateShapedTexts() const;

    int32_t GetMaxGlyphHeight() const { return maxGlyphHeight; }  // taller ones are cut
    int32_t GetLineHeight() const { return lineHeight; }
    int32_t GetBaseline() const { return baseline; }  // from the top of the line

private:
    GlyphRenderer() = default;
    std::optional<Bitmap> Rasterise(Core::FreeTypeFace& from, uint32_t glyph, int32_t phase,
                                    float scale = 1);

    Core::Types::Ref<Core::FreeTypeFace> face;
    Fallback fallback;
    int32_t emSize = 0, lineHeight = 0, baseline = 0, maxGlyphHeight = 0;
    float opticalSize = 0;
    Core::Types::Ref<Core::Imaging::Image> image;
};

}  // namespace UI::Support
