#pragma once

#include <cstdint>
#include <string_view>

#include "Platform/Windowing/Types.h"

class QPainter;

namespace Platform::Windowing {

enum class SystemColour {
    Window,  // pages and fields
    WindowText,
    ButtonFace,  // dialogs
    ButtonText,
    Highlight,
    HighlightText,
    GrayText,
    Workspace,
};
Colour GetSystemColour(SystemColour colour);

enum class TextLayout {
    OneLine,  // vertically centred, what does not fit ends in an ellipsis
    Plain,    // from the top, only the text's own line ends break it
    Wrapped,  // from the top, broken between words
};

// Draws during a Paint or DrawRow message. One made without a target only measures.
class Painter {
public:
    Painter() = default;
    explicit Painter(QPainter* target) : target(target) {}

    Font font;
    Colour textColour = 0;

    Size MeasureText(std::u32string_view text) const;
    void DrawText(std::u32string_view text, Rect area, TextLayout layout,
                  Alignment alignment = Alignment::Left);
    void Fill(Rect area, Colour colour);
    void DrawFrame(Rect area, Colour colour);  // one pixel wide, inside the area
    void DrawFocusFrame(Rect area);
    // Rows of blue, green, red, alpha (not multiplied in), stretched to the area.
    void DrawImage(const uint8_t* pixels, Size size, bool hasAlpha, bool bottomUp, Rect area);
    // Keeps further drawing inside the area; an empty one lifts the limit.
    void SetClip(Rect area);

private:
    QPainter* target = nullptr;
};

int32_t GetTextHeight(Font font);
Size MeasureText(Font font, std::u32string_view text);
Size MeasureWrappedText(Font font, std::u32string_view text, int32_t width);

}  // namespace Platform::Windowing
