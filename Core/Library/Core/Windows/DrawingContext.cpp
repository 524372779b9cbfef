#include "Core/Windows/DrawingContext.h"

#include "Core/Windows/Window.h"

namespace Core::Windows {

DrawingContext::DrawingContext(uint32_t dpi, Style style, Native::Painter target)
    : Painter(target), Dpi(dpi), FontStyle(style) {
    Painter.font = Window::DpiFont::Get(dpi, style == Bold);
    Painter.textColour = Native::GetSystemColour(Native::SystemColour::ButtonText);
}

Size DrawingContext::MeasureText(const Types::String& text) const {
    return Painter.MeasureText(text.View());
}

void DrawingContext::DrawText(const Types::String& text, const Rect& area, Alignment alignment,
                              TextMode mode) {
    Native::Rect place{area.Left, area.Top, area.Right - area.Left, area.Bottom - area.Top};
    auto layout = Native::TextLayout::OneLine;
    if (mode == AsWritten) {
        layout = Native::TextLayout::Plain;
    } else if (mode == Block && MeasureText(text).width >= place.width) {
        layout = Native::TextLayout::Wrapped;
        Size needed = CalculateWrappedTextSize(text, Window::DpiFont::Get(Dpi, FontStyle == Bold),
                                               place.width);
        if (needed.height < place.height + 1) {
            int32_t down = (place.height - needed.height + 1) / 2;
            place.y += down;
            place.height -= down;
        }
    }
    Painter.DrawText(text.View(), place, layout, Native::Alignment(alignment));
}

void DrawingContext::FillFramedRect(const Rect& area, uint32_t fill, uint32_t frame) {
    Painter.Fill(area.ToNative(), fill);
    Painter.DrawFrame(area.ToNative(), frame);
}

void DrawingContext::DrawImage(const uint8_t* pixels, bool hasAlpha, uint32_t width,
                               uint32_t height, const Rect& area) {
    Painter.DrawImage(pixels, {int32_t(width), int32_t(height)}, hasAlpha, BottomUp,
                      area.ToNative());
}

Size CalculateWrappedTextSize(const Types::String& text, Native::Font font, int32_t width) {
    return Native::MeasureWrappedText(font, text.View(), width);
}

Native::Font Window::DpiFont::Get(uint32_t dpi, bool bold) {
    constexpr int32_t pixelsAt96Dpi = 12;
    return {int32_t(pixelsAt96Dpi * dpi / 96), bold};
}

}  // namespace Core::Windows
