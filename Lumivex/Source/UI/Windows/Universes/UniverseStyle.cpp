/*
 * Formats numbers and levels, and paints boxes and texts for the displays of a universe. Common
 * texts are made once and then reused, as levels are formatted at each drawing. A Painter works on
 * the caller's draw state, so the colour it sets last remains there.
 */
#include "UI/Windows/Universes/UniverseStyle.h"

#include <vector>

#include "Core/Types/StringFormatter.h"
#include "UI/Support/Primitives/PrimitiveFont.h"
#include "UI/Support/Widgets/GxUiSpace.h"

namespace UI::Windows::UniverseStyle {

using Core::Types::Color;
using Core::Types::String;
using Support::Rect;
using Support::TextAlignment;
using BlendMode = Support::PrimitiveBuffer::BlendMode;

namespace {

// Includes `last`: 100 gives 101 texts, and each number is the index of its text.
std::vector<String> FormatAll(const String& format, uint32_t last) {
    std::vector<String> texts;
    for (uint32_t number = 0; number <= last; ++number)
        texts.push_back(String::FormatWithUnsigned(format, number).ToString());
    return texts;
}

}  // namespace

// Numbers up to 512 come from the table, higher ones are formatted at each call.
String FormatNumber(uint32_t number) {
    static const std::vector<String> texts = FormatAll(U"{0}", 512);
    return number < texts.size() ? texts[number]
                                 : String::FormatWithUnsigned(U"{0}", number).ToString();
}

String FormatLevel(uint32_t level, uint32_t maximum, bool inDmx) {
    static const std::vector<String> percentages = FormatAll(U"{0} %", 100);
    // Adding half the maximum rounds to the nearest percent: 128 of 255 gives (12800 + 127) / 255
    // = 50. The level must not exceed the maximum, or the index would pass the end of the table,
    // and the maximum must not be 0.
    return inDmx ? FormatNumber(level) : percentages[(100 * level + maximum / 2) / maximum];
}

Painter::Painter(const Support::GxUiSpace& space, const Support::GxUiDrawContext& context,
                 Support::PrimitiveBuffer::DrawState& state)
    : context(context),
      state(state),
      textHeight(space.ToPixels(fontSize)),
      textScale(float(textHeight) / context.font.GetLineHeight()) {}

void Painter::Fill(const Rect& area, uint32_t color) {
    state.color = Color::FromArgb(color);
    state.blendMode = state.color.alpha < 255 ? BlendMode::Alpha : BlendMode::Opaque;
    context.buffer.AddRectangle(state, area.Left, area.Top, area.GetWidth(), area.GetHeight());
    // Blending is set back, so a translucent box does not affect what is drawn next with this
    // state.
    state.blendMode = BlendMode::Opaque;
}

void Painter::DrawText(const String& text, const Rect& area, TextAlignment alignment) {
    // Centres the line vertically: a text 12 high in an area of 20 starts 4 below its top.
    const auto top = float(area.Top + (area.GetHeight() - textHeight) / 2);
    // An area narrower than nothing, as a small window can give, counts as width 0.
    const auto width = float(std::max(area.GetWidth(), 0));
    state.color = Color::FromArgb(textColor);
    Support::PrimitiveBuffer& buffer = context.buffer;
    Support::PrimitiveFont& font = context.font;
    if (alignment == TextAlignment::Left)
        font.DrawText(buffer, state, text, {float(area.Left), top}, textScale, width);
    else if (alignment == TextAlignment::Right)
        font.DrawTextRightAligned(buffer, state, text, {float(area.Right), top}, textScale, width);
    else
        font.DrawTextCentred(buffer, state, text, {area.Left + width / 2, top}, textScale, width);
}

float Painter::MeasureText(const String& text) const {
    return context.font.MeasureText(text, textScale);
}

}  // namespace UI::Windows::UniverseStyle
