/*
 * Turns a widget's fills, images and text into primitives in a buffer. The painter keeps its own
 * copy of the draw state; what it draws takes that state's layer and then raises it by one, so
 * that call order is stacking order. Colours reach the buffer as given: a caller who wants the
 * widget's intensity passes them through Dim, except to FillOutlined, which does so itself.
 */
#include "UI/Support/Widgets/GxUiPainter.h"

#include <algorithm>

#include "UI/Support/Primitives/PrimitiveFont.h"

namespace UI::Support {

using Core::Types::String;

void GxUiPainter::SetIntensity(bool isEnabled, bool isActive) {
    if (!isEnabled)
        intensity = style.disabledIntensity;
    else
        intensity = isActive ? style.activeIntensity : style.normalIntensity;
}

GxUiPainter::Color GxUiPainter::Dim(Color color) const {
    const auto dim = [this](uint8_t value) {
        // Clamped before the cast, as an intensity above 1 can overshoot: 200 * 1.5 gives 300,
        // which becomes 255. The 0.5 rounds.
        return uint8_t(std::clamp(value * intensity, 0.0f, 255.0f) + 0.5f);
    };
    return {dim(color.red), dim(color.green), dim(color.blue), color.alpha};
}

void GxUiPainter::Fill(const Rect& rect, Color color, BlendMode blendMode) {
    if (rect.GetWidth() <= 0 || rect.GetHeight() <= 0)
        return;
    state.color = color;
    state.blendMode = blendMode;
    context.buffer.AddRectangle(state, rect.Left, rect.Top, rect.GetWidth(), rect.GetHeight());
    state.blendMode = BlendMode::Opaque;
    ++state.layer;
}

void GxUiPainter::FillOutlined(const Rect& rect, Color color) {
    Fill(rect, Dim(style.outlineColor));
    Fill(Inset(rect, GetLineWidth()), Dim(color));
}

void GxUiPainter::DrawImage(const Rect& rect, const Core::Imaging::Image& image, Color color,
                            BlendMode blendMode) {
    state.texture = &image;
    Fill(rect, color, blendMode);
    state.texture = nullptr;
}

void GxUiPainter::DrawText(const String& text, TextAlignment alignment, Color color, bool isBold) {
    if (text.IsEmpty())
        return;
    PrimitiveFont& font = isBold ? context.boldFont : context.font;
    const auto [width, height] = window.GetSize();
    const float scale = GetTextHeight() / font.GetLineHeight();
    // Cut to whole pixels: a height of 21 and a text of 16 give 5 / 2, so 2.
    const auto top = float(int32_t(height - GetTextHeight()) / 2);
    state.color = color;
    if (alignment == TextAlignment::Left)
        font.DrawTextElided(context.buffer, state, text, {0, top}, scale, width);
    else if (alignment == TextAlignment::Right)
        font.DrawTextRightAligned(context.buffer, state, text, {float(width), top}, scale);
    else
        font.DrawTextCentred(context.buffer, state, text, {width / 2.0f, top}, scale);
    ++state.layer;
}

Rect GxUiPainter::GetTextExtent(const String& text, TextAlignment alignment) const {
    const auto [room, height] = window.GetSize();
    const float scale = GetTextHeight() / context.font.GetLineHeight();
    // A long left-aligned text is elided at the window's width, so its extent ends there too.
    const int32_t width = std::min(int32_t(context.font.MeasureText(text, scale) + 0.5f), room);
    int32_t left = 0;
    // With 100 pixels of room and a text of 40, left is 60 for Right and 30 for centred.
    if (alignment != TextAlignment::Left)
        left = alignment == TextAlignment::Right ? room - width : (room - width) / 2;
    return MakeRect({left, 0}, {width, height});
}

}  // namespace UI::Support
