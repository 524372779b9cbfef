#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Core/Shaper.h"

namespace UI::Support {

// Texts whose letters join, change places, run from right to left or have accents of their own, as
// the shaper sets them for a font. What has been shaped is kept, since labels are drawn in every
// frame. Main thread only, as the fonts are.
class ShapedTexts {
public:
    static constexpr int32_t unitsPerPixel = 64;  // of all distances

    struct Glyph {
        const Core::FontListItem* font;
        uint32_t index;      // in that font
        uint32_t character;  // the first that it belongs to
        int32_t x, y;        // from the pen, upwards
        int32_t advance;
    };
    struct Text {
        std::vector<Glyph> glyphs;      // from left to right
        std::vector<int32_t> advances;  // of each character; 0 for one that is part of another
        bool isRightToLeft = false;     // as a whole: it goes on at its left end
    };

    ShapedTexts(Core::Types::Ref<Core::FontList> fonts, int32_t emSize, float opticalSize);

    // False for all that may as well be drawn a glyph for each character.
    static bool NeedsShaping(std::u32string_view text);
    const Text& Get(std::u32string_view text);  // valid until the next call

private:
    struct Hash : std::hash<std::u32string_view> {
        using is_transparent = void;
    };
    Text Shape(std::u32string_view text);

    const Core::Types::Ref<Core::FontList> fonts;
    const int32_t emSize;
    const float opticalSize;
    const Core::Types::LanguageTag language;
    Core::Shaper shaper;
    std::unordered_map<std::u32string, Text, Hash, std::equal_to<>> texts;
};

}  // namespace UI::Support
