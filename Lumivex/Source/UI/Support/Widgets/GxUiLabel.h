#pragma once

#include "Core/Types/String.h"
#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

// One line of text. Aligned to the left, one that is too long ends in "..".
class GxUiLabel : public GxUiWindow {
public:
    explicit GxUiLabel(GxUiWindow& parent, Core::Types::String text = nullptr)
        : GxUiWindow(parent, 0), text(std::move(text)) {}

    Size GetPreferredSize() const override;
    void HandleDraw(const GxUiDrawContext& context, const DrawState& state) override;

    Core::Types::String text;
    TextAlignment alignment = TextAlignment::Left;
    bool isBold = false;
    bool isFaint = false;  // for what matters less
};

}  // namespace UI::Support
