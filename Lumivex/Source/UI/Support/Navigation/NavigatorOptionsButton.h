#pragma once

#include <optional>
#include <vector>

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class NavigatorOptionsButton;

class NavigatorOptionsButtonHandler {
public:
    // Also for the one that was selected already. It may destroy the button.
    virtual void OnOptionSelected(NavigatorOptionsButton& button, int32_t index) = 0;

protected:
    ~NavigatorOptionsButtonHandler() = default;
};

// A row of icons on one plate, of which one is selected.
class NavigatorOptionsButton final : public GxUiWindow {
public:
    // The images are white, and outlive the button.
    NavigatorOptionsButton(GxUiWindow& parent, std::vector<const Core::Imaging::Image*> images,
                           Core::Types::Color color, NavigatorOptionsButtonHandler& handler);

    Size GetPreferredSize() const override;
    bool OnMouse(const GxUiMouseEvent& event) override;
    void Draw(const GxUiDrawContext& context, DrawState& state) override;

    int32_t selectedIndex = 0;
    bool enabled = true;

private:
    static constexpr int32_t cellSize = 24;  // at 96 dpi

    int32_t GetCount() const { return int32_t(images.size()); }

    const std::vector<const Core::Imaging::Image*> images;
    const Core::Types::Color color;
    NavigatorOptionsButtonHandler& handler;
    std::optional<int32_t> pressedIndex;
};

}  // namespace UI::Support
