#pragma once

#include "UI/Support/Widgets/GxUiScrollbar.h"

namespace UI::Support {

// Shows a part of a larger window, with scrollbars where they are needed. Put the widgets into
// `content` and give that its full size; the view places it.
class GxUiScrollView : public GxUiWindow, private GxUiScrollbarHandler {
public:
    explicit GxUiScrollView(GxUiWindow& parent);

    void SetRect(const Rect& newRect) override;
    bool HandleMouse(const GxUiMouseEvent& event) override;

    void ScrollIntoView(const GxUiWindow& window);  // one within the content
    // What the view needs to show the content's whole width.
    int32_t GetWidthForHeight(int32_t height) const;

    const Core::Types::Ref<GxUiWindow> viewport, content;
    const Core::Types::Ref<GxUiScrollbar> verticalScrollbar, horizontalScrollbar;

private:
    class ContentWindow;

    void HandleScrollbarPositionChanged(GxUiScrollbar&) override { Reposition(); }

    void PlaceScrollbar(GxUiScrollbar& bar, bool isNeeded);
    int32_t GetOverflow(const GxUiScrollbar& bar) const;  // of the content, along the bar
    int32_t GetOffset(const GxUiScrollbar& bar) const;
    void Scroll(GxUiScrollbar& bar, float delta);
    void Reposition();
};

}  // namespace UI::Support
