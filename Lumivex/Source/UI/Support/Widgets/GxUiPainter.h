#pragma once

#include "Core/Types/String.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

// Draws the parts of one widget in the space's style, each on top of the one before.
class GxUiPainter {
public:
    using Color = Core::Types::Color;
    using BlendMode = PrimitiveBuffer::BlendMode;

    GxUiPainter(const GxUiWindow& window, const GxUiDrawContext& context,
                const PrimitiveBuffer::DrawState& state)
        : context(context), state(state), window(window), style(window.space.style) {}

    // From here on Dim shows this state of the widget.
    void SetIntensity(bool isEnabled, bool isActive);
    Color Dim(Color color) const;

    void Fill(const Rect& rect, Color color, BlendMode blendMode = BlendMode::Opaque);
    void FillOutlined(const Rect& rect, Color color);  // both dimmed
    void Hover(const Rect& rect) { Fill(rect, style.hoverColor, style.hoverBlendMode); }
    void DrawImage(const Rect& rect, const Core::Imaging::Image& image, Color color,
                   BlendMode blendMode);

    // One line, over the whole window.
    void DrawText(const Core::Types::String& text, TextAlignment alignment, Color color,
                  bool isBold = false);
    Rect GetTextExtent(const Core::Types::String& text, TextAlignment alignment) const;

    int32_t GetLineWidth() const { return window.space.ToPixels(1); }

    const GxUiDrawContext& context;
    PrimitiveBuffer::DrawState state;

private:
    float GetTextHeight() const { return style.textSize * window.space.GetDpiScale(); }

    const GxUiWindow& window;
    const GxUiSpace::Style& style;
    float intensity = 1;
};

}  // namespace UI::Support
