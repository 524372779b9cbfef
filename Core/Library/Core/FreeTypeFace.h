#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "Core/Imaging/Image.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/LanguageTag.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"

struct FT_FaceRec_;
struct hb_blob_t;
struct hb_face_t;
struct hb_font_t;

namespace Core {

namespace IO {
class StreamReader;
}

// A font, opened twice over the same bytes: FreeType draws its glyphs, HarfBuzz shapes text with
// it.
//
//   InitializeLibrary -> faces are made and released on any thread -> ReleaseLibrary
//
// Everything else belongs to one thread at a time: sizes and axis values are those that somebody
// set last, so whoever shapes or draws sets them first.
class FreeTypeFace : public ReferenceCounted {
public:
    struct VariationAxis {
        uint32_t tag;  // the four letters, such as "wght", the first in the highest byte
        float value, minimum, maximum;

        bool operator==(const VariationAxis&) const = default;
    };
    // In font units, of which unitsPerEm make up the font's size; upwards is positive.
    struct Metrics {
        int32_t unitsPerEm;
        int32_t ascender, descender;
        int32_t left, right;  // what the widest glyphs reach, from their origin
    };
    // In pixels. The bitmap's left and top edges lie at these distances right of and above the pen.
    struct GlyphPlacement {
        uint32_t width, height;
        int32_t left, top;
        int32_t advance;
    };

    static bool InitializeLibrary();
    static void ReleaseLibrary();

    // Null for anything but a whole scalable font. Of a collection it is the first face.
    static Types::Ref<FreeTypeFace> CreateFromResource(const Types::String& name);
    static Types::Ref<FreeTypeFace> CreateFromBlob(hb_blob_t* blob, const Types::String& name);
    ~FreeTypeFace() override;

    // The characters that the font has glyphs for, in ascending order.
    std::vector<char32_t> GetCharacters() const;
    uint32_t GetGlyphIndex(char32_t character) const;  // 0 is the glyph of missing characters
    Metrics GetMetrics() const;
    Types::String GetSfntName(uint16_t nameId) const;  // in English where there is a choice

    // Languages decide which font shows a text when several could. Each of these adds some: the
    // lines of a file beside a font, and the scripts of the characters.
    void ReadLanguageMetadata(IO::StreamReader& reader);
    void DetectScripts();
    // How well the font fits a script, given by its four letters, in a language: 0 when it does not
    // or when there is no preference.
    uint32_t GetLanguageScore(std::string_view script, const Types::LanguageTag& wanted) const;

    // The axes as they are, but with the values of the style called "Bold", "Regular" or the like.
    std::vector<VariationAxis> GetNamedInstanceAxes(const Types::String& style) const;
    const std::vector<VariationAxis>& GetAxes() const { return axes; }
    void SetAxes(const std::vector<VariationAxis>& changed);
    void SetOpticalSize(float points);  // as near as the font comes to it

    void SetPixelSize(uint32_t size);
    // Draws a glyph at the pixel size, moved to the right by 1/64 pixels, into the top left corner
    // of the image: all four bytes of a pixel hold its coverage. An image that is missing or too
    // small is replaced. Nothing when the glyph cannot be drawn.
    std::optional<GlyphPlacement> RenderGlyph(uint32_t glyph, int32_t shift,
                                              Types::Ref<Imaging::Image>& image);

    // For shaping. Lives as long as the face.
    hb_font_t* GetHarfBuzzFont() const { return hbFont; }

    // Reads the languages of a font's "meta" table.
    static void ParseMetaTable(std::span<const uint8_t> table,
                               std::vector<Types::LanguageTag>& designLanguages,
                               std::vector<Types::LanguageTag>& supportedLanguages);

    const Types::String SourceName;  // of the resource or the font
    std::vector<Types::LanguageTag> DesignLanguages, SupportedLanguages;

private:
    FreeTypeFace(hb_blob_t* blob, const Types::String& name);
    bool Open();
    void ApplyVariation();

    hb_blob_t* blob;
    hb_face_t* hbFace = nullptr;
    hb_font_t* hbFont = nullptr;
    FT_FaceRec_* face = nullptr;
    uint32_t pixelSize = 0;
    std::vector<VariationAxis> axes;
};

}  // namespace Core
