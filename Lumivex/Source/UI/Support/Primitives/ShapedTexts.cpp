#include "UI/Support/Primitives/ShapedTexts.h"

#include <algorithm>

#include "Core/Types/Locale.h"

namespace UI::Support {

using Core::Shaper;
using Core::Types::Ref;
using Core::Types::String;

ShapedTexts::ShapedTexts(Ref<Core::FontList> fonts, int32_t emSize, float opticalSize)
    : fonts(std::move(fonts)),
      emSize(emSize),
      opticalSize(opticalSize),
      language(Core::Types::Locale::GetLanguage()) {}

bool ShapedTexts::NeedsShaping(std::u32string_view text) {
    constexpr char32_t firstMark = 0x300, firstGreek = 0x370, firstHebrew = 0x590;
    // Nearly all texts end here, and all are asked about in every frame.
    char32_t bits = 0;
    for (const char32_t character : text)
        bits |= character;
    if (bits < firstMark)
        return false;
    // Among the others are Greek, Cyrillic, accented Latin, punctuation, arrows and symbols.
    return std::ranges::any_of(text, [](char32_t character) {
        return (character >= firstMark && character < firstGreek) ||
               (character >= firstHebrew && (character < 0x1E00 || character >= 0x2C00));
    });
}

const ShapedTexts::Text& ShapedTexts::Get(std::u32string_view text) {
    constexpr size_t mostTexts = 10'000;
    if (const auto known = texts.find(text); known != texts.end())
        return known->second;
    if (texts.size() == mostTexts)
        texts.clear();
    return texts.emplace(text, Shape(text)).first->second;
}

ShapedTexts::Text ShapedTexts::Shape(std::u32string_view text) {
    Shaper::GlyphRuns runs;
    shaper.Shape({String::FromUtf32(text), uint32_t(emSize * unitsPerPixel), uint32_t(emSize),
                  opticalSize, &language, fonts},
                 runs);
    Text shaped{.advances = std::vector<int32_t>(text.size())};
    for (const Shaper::GlyphRun& run : runs) {
        for (const Shaper::Glyph& glyph : run.glyphs) {
            shaped.glyphs.push_back({run.item, glyph.index, glyph.cluster, glyph.xOffset,
                                     glyph.yOffset, glyph.xAdvance});
            shaped.advances[glyph.cluster] += glyph.xAdvance;
        }
    }
    // Then its first run is the last from the left.
    if (!runs.IsEmpty() && runs.Last().start == 0)
        shaped.isRightToLeft = runs.GetCount() > 1 || runs.Last().rightToLeft;
    return shaped;
}

}  // namespace UI::Support
