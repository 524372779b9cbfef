#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class UIProperty;

// The cell of a property in a table that is made of widgets. It shows the text, or that the values
// of the property's group differ, and leaves the mouse to the table.
class UIPropertyWindow final : public GxUiWindow {
public:
    // What the table decides about its cells. Lengths are pixels at 96 dpi.
    class CellStyle {
    public:
        struct Metrics {
            Core::Types::Color textColor, highlightedTextColor;
            int32_t fontSize, inset;
        };

        virtual bool DrawCustom(PrimitiveBuffer&, DrawState&) { return false; }  // true when it has
        virtual bool IsHighlighted() const = 0;
        virtual Metrics GetMetrics() const = 0;

    protected:
        ~CellStyle() = default;
    };

    // Property and style outlive the cell.
    UIPropertyWindow(GxUiWindow& table, const UIProperty& property, CellStyle& style)
        : GxUiWindow(table, 0), property(property), style(style) {}

    Size GetPreferredSize() const override;
    void Draw(const GxUiDrawContext& context, DrawState& state) override;

private:
    const UIProperty& property;
    CellStyle& style;
};

}  // namespace UI::Support
