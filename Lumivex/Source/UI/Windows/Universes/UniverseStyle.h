#pragma once

#include <cstdint>

#include "Core/Types/String.h"
#include "UI/Support/Widgets/GxUiTypes.h"

namespace UI::Support {
class GxUiSpace;
}

// How both displays of a universe look. Colours are 0xAARRGGBB, lengths pixels at 96 dpi.
namespace UI::Windows::UniverseStyle {

constexpr uint32_t backgroundColor = 0xFFF5F5F5;
constexpr uint32_t cellColor = 0xFFFFFFFF;
constexpr uint32_t dropHighlightColor = 0xFFECF5FF;
constexpr uint32_t textColor = 0xFF000000;
constexpr uint32_t blockColor = 0xFFC8C8C8, selectedBlockColor = 0xFFFF6400;
constexpr uint32_t levelColor = 0xFFE1E1E1, selectedLevelColor = 0xFFFF9600;
constexpr uint32_t hoverColor = 0x40FF9600;
constexpr uint32_t knobColor = 0xC0000000;

constexpr int32_t fontSize = 16;
constexpr int32_t spacing = 4;

constexpr int32_t cellPadding = 2;
constexpr int32_t cellWidth = 50;      // within the padding
constexpr int32_t cellRowHeight = 16;  // of the number, and of the level
constexpr int32_t laneHeight = 16;
constexpr float separatorFraction = 0.8f;

constexpr int32_t fixtureBlockWidth = 180;
constexpr int32_t fixtureRowHeight = 18;  // of its two headers, and of each slider
constexpr int32_t iconColumnWidth = 20;
constexpr int32_t levelTextWidth = 38;

// "128" or "50 %". Numbers of channels and levels of 8 bits cost no memory.
Core::Types::String FormatNumber(uint32_t number);
Core::Types::String FormatLevel(uint32_t level, uint32_t maximum, bool inDmx);

// Draws on one layer until it is told to go on to the next, so that all that has one colour can
// become one batch.
class Painter {
public:
    Painter(const Support::GxUiSpace& space, const Support::GxUiDrawContext& context,
            Support::PrimitiveBuffer::DrawState& state);

    void Fill(const Support::Rect& area, uint32_t color);
    // One line in the middle of the area's height. What would pass its width is left out.
    void DrawText(const Core::Types::String& text, const Support::Rect& area,
                  Support::TextAlignment alignment);
    float MeasureText(const Core::Types::String& text) const;
    void NextLayer() { ++state.layer; }

private:
    const Support::GxUiDrawContext& context;
    Support::PrimitiveBuffer::DrawState& state;
    const int32_t textHeight;
    const float textScale;
};

}  // namespace UI::Windows::UniverseStyle
