#pragma once

#include <optional>

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

class GxUiScrollbar;

class GxUiScrollbarHandler {
public:
    virtual void HandleScrollbarPositionChanged(GxUiScrollbar& scrollbar) = 0;  // by the user

protected:
    ~GxUiScrollbarHandler() = default;
};

// A thumb to drag; its track is not drawn. The wheel goes on to its parent.
class GxUiScrollbar : public GxUiWindow {
public:
    GxUiScrollbar(GxUiWindow& parent, Orientation orientation, GxUiScrollbarHandler& handler)
        : GxUiWindow(parent, 0), axis(orientation), handler(handler) {}

    Size GetPreferredSize() const override;
    bool HandleMouse(const GxUiMouseEvent& event) override;
    void HandleDraw(const GxUiDrawContext& context, const DrawState& state) override;

    const Axis axis;
    // Both from 0 to 1
    float proportion = 1;  // of the content that can be seen
    float position = 0;
    bool enabled = true;

private:
    struct Drag {
        int32_t startPoint;
        float startPosition;
    };

    int32_t GetThumbLength() const;
    int32_t GetTravel() const { return axis.Along(GetSize()) - GetThumbLength(); }
    Rect GetThumb() const;

    GxUiScrollbarHandler& handler;
    std::optional<Drag> drag;
};

}  // namespace UI::Support
