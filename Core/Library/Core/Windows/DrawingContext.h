#pragma once

#include <cstdint>

#include "Core/Types/String.h"
#include "Core/Windows/WindowHandle.h"
#include "Platform/Windowing/Painter.h"

namespace Core::Windows {

// What paint handlers draw and measure with. Without a target it only measures.
class DrawingContext {
public:
    enum Alignment : int32_t { Left, Centre, Right };
    enum TextMode : int32_t {
        OneLine,    // vertically centred, cut with an ellipsis
        AsWritten,  // from the top
        Block,      // wrapped when it does not fit one line, and centred vertically
    };
    enum Style : int32_t { Normal, Bold };

    explicit DrawingContext(uint32_t dpi, Style style = Normal, Native::Painter target = {});

    Size MeasureText(const Types::String& text) const;
    // Leaves the last column and row of the area free.
    void DrawText(const Types::String& text, const Rect& area, Alignment alignment, TextMode mode);
    void FillFramedRect(const Rect& area, uint32_t fill, uint32_t frame);  // 0xAARRGGBB
    // Rows of blue, green, red, alpha, stretched to the area.
    void DrawImage(const uint8_t* pixels, bool hasAlpha, uint32_t width, uint32_t height,
                   const Rect& area);

    Native::Painter Painter;  // its font and text colour may be changed
    uint32_t Dpi;
    bool BottomUp = false;  // order of the rows given to DrawImage
    Style FontStyle;
};

}  // namespace Core::Windows
