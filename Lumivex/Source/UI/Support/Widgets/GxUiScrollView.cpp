/*
 * Keeps a content window inside a clipping viewport and moves it as two scrollbars say. The bars'
 * positions, from 0 to 1, are the record of how far the view is scrolled; the wheel, a dragged
 * thumb and ScrollIntoView change them, and Reposition turns them into the content's place. A new
 * size of the content runs the view's SetRect, which decides anew which bars are needed.
 */
#include "UI/Support/Widgets/GxUiScrollView.h"

#include <algorithm>

namespace UI::Support {

namespace {

constexpr float pixelsPerWheelUnit = 10;

}  // namespace

class GxUiScrollView::ContentWindow final : public GxUiWindow {
public:
    explicit ContentWindow(GxUiScrollView& view) : GxUiWindow(*view.viewport, 0), view(view) {}

    void SetRect(const Rect& newRect) override {
        const Size oldSize = GetSize();
        GxUiWindow::SetRect(newRect);
        if (!view.GetRect().Valid)
            return;
        // A new size may change which bars are needed, so the view is laid out again. A mere move
        // is put right by Reposition, whose own call of SetRect lands here too and ends once the
        // place fits.
        if (GetSize() != oldSize)
            view.SetRect(view.GetRect());
        else
            view.Reposition();
    }

private:
    GxUiScrollView& view;
};

GxUiScrollView::GxUiScrollView(GxUiWindow& parent)
    : GxUiWindow(parent, 0),
      viewport(new GxUiWindow(*this, Clip)),
      content(new ContentWindow(*this)),
      verticalScrollbar(new GxUiScrollbar(*this, Orientation::Vertical, *this)),
      horizontalScrollbar(new GxUiScrollbar(*this, Orientation::Horizontal, *this)) {}

void GxUiScrollView::SetRect(const Rect& newRect) {
    GxUiWindow::SetRect(newRect);
    const Size room = GetSize(), wanted = content->GetSize();
    const int32_t barWidth = verticalScrollbar->GetPreferredSize().width;
    const int32_t barHeight = horizontalScrollbar->GetPreferredSize().height;
    // Each bar takes room, and so may call for the other.
    const bool isTooWide = room.width < wanted.width;
    // With 100 x 100 of room, bars of 10 and a content of 95 x 120, the vertical bar leaves 90
    // across, and so the horizontal one is needed too.
    const bool needsVertical = room.height < wanted.height + (isTooWide ? barHeight : 0);
    const bool needsHorizontal = room.width < wanted.width + (needsVertical ? barWidth : 0);
    viewport->SetRect(MakeRect({}, {std::max(room.width - (needsVertical ? barWidth : 0), 1),
                                    std::max(room.height - (needsHorizontal ? barHeight : 0), 1)}));
    // The viewport must have its size by now, as the bars are measured against it.
    PlaceScrollbar(*verticalScrollbar, needsVertical);
    PlaceScrollbar(*horizontalScrollbar, needsHorizontal);
    Reposition();
}

void GxUiScrollView::PlaceScrollbar(GxUiScrollbar& bar, bool isNeeded) {
    // Set first, because GetOverflow gives 0 for a bar that is not enabled.
    bar.enabled = isNeeded;
    bar.SetVisible(isNeeded);
    if (!isNeeded) {
        bar.position = 0;
        return;
    }
    const Axis& axis = bar.axis;
    const Size seen = viewport->GetSize();
    // 100 pixels seen and 300 beyond them give 0.25.
    bar.proportion = float(axis.Along(seen)) / (axis.Along(seen) + GetOverflow(bar));
    bar.SetRect(MakeRect(axis.MakePoint(0, axis.Across(seen)),
                         axis.MakeSize(axis.Along(seen), axis.Across(bar.GetPreferredSize()))));
}

int32_t GxUiScrollView::GetOverflow(const GxUiScrollbar& bar) const {
    const int32_t overflow =
        bar.axis.Along(content->GetSize()) - bar.axis.Along(viewport->GetSize());
    return bar.enabled ? std::max(overflow, 0) : 0;
}

int32_t GxUiScrollView::GetOffset(const GxUiScrollbar& bar) const {
    return int32_t(GetOverflow(bar) * bar.position + 0.5f);
}

void GxUiScrollView::Reposition() {
    const Point corner{-GetOffset(*horizontalScrollbar), -GetOffset(*verticalScrollbar)};
    const Rect place = MakeRect(corner, content->GetSize());
    if (content->GetRect().Valid && place != content->GetRect())
        content->SetRect(place);
}

void GxUiScrollView::Scroll(GxUiScrollbar& bar, float delta) {
    if (const int32_t overflow = GetOverflow(bar)) {
        // Steps in whole pixels from the rounded offset: at 150 of 300, a delta of 2.5 goes back
        // by 25 to 125.
        const float offset = GetOffset(bar) - std::trunc(pixelsPerWheelUnit * delta);
        bar.position = std::clamp(offset / overflow, 0.0f, 1.0f);
    }
}

bool GxUiScrollView::HandleMouse(const GxUiMouseEvent& event) {
    if (event.kind != MouseEvent::Wheel && event.kind != twoAxisScroll)
        return false;
    if (event.kind == twoAxisScroll)
        Scroll(*horizontalScrollbar, event.delta.x);
    Scroll(*verticalScrollbar, event.delta.y);
    Reposition();
    return true;
}

void GxUiScrollView::ScrollIntoView(const GxUiWindow& window) {
    const Rect place = window.GetAbsoluteRect();
    const Point corner = content->ToLocal({place.Left, place.Top});
    for (GxUiScrollbar* bar : {verticalScrollbar.Get(), horizontalScrollbar.Get()}) {
        const Axis& axis = bar->axis;
        const int32_t spare = axis.Along(viewport->GetSize()) - axis.Along(window.GetSize());
        const int32_t start = axis.Along(corner);
        // Moves no further than needed: a window 20 long at 150, in a view of 100 scrolled to 0,
        // gives 70 and shows at the far end. One longer than the view has a negative spare, and
        // its start wins.
        const int32_t offset = std::min(std::max(GetOffset(*bar), start - spare), start);
        if (const int32_t overflow = GetOverflow(*bar))
            bar->position = std::clamp(float(offset) / overflow, 0.0f, 1.0f);
    }
    Reposition();
}

int32_t GxUiScrollView::GetWidthForHeight(int32_t height) const {
    const Size wanted = content->GetSize();
    return wanted.width +
           (height < wanted.height ? verticalScrollbar->GetPreferredSize().width : 0);
}

}  // namespace UI::Support
