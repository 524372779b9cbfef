/*
 * Places windows, nested layouts and spaces one after another along an axis. Measure adds up what
 * the items prefer; Arrange measures again, shrinks the lengths if the room is too small or else
 * shares out the rest by weight. It then gives each window its rectangle, and nested layouts
 * theirs to arrange in turn.
 */
#include "UI/Support/Widgets/GxUiLayout.h"

#include <algorithm>

#include "UI/Support/Widgets/GxUiWindow.h"

namespace UI::Support {

bool GxUiLayout::Item::Counts() const {
    // The watch is checked first, so a destroyed window is not asked whether it is visible. Spaces
    // and nested layouts always count.
    return !window || (!watch.expired() && window->IsVisible());
}

void GxUiLayout::AddItem(GxUiWindow& window, int32_t weight) {
    items.push_back({.window = &window, .watch = window.GetWatch(), .weight = weight});
}

void GxUiLayout::AddItem(Core::Types::Ref<GxUiLayout> layout, int32_t weight) {
    items.push_back({.layout = std::move(layout), .weight = weight});
}

void GxUiLayout::AddSpace(int32_t size, int32_t weight) {
    items.push_back({.fixedSize = size, .weight = weight});
}

void GxUiLayout::RemoveWindow(const GxUiWindow& window) {
    // Compares addresses only, and does not search nested layouts.
    std::erase_if(items, [&window](const Item& item) { return item.window == &window; });
}

Size GxUiLayout::Measure(const Item& item) const {
    if (item.window)
        return item.window->GetPreferredSize();
    return item.layout ? item.layout->Measure() : axis.MakeSize(space.ToPixels(item.fixedSize), 0);
}

Size GxUiLayout::Measure() const {
    int32_t along = 0, across = 0, gap = 0;
    for (const Item& item : items) {
        if (!item.Counts())
            continue;
        const Size size = Measure(item);
        along += gap + axis.Along(size);
        across = std::max(across, axis.Across(size));
        // Set only after an item that counts, so there is no gap before the first and hidden ones
        // add none.
        gap = space.ToPixels(spacing);
    }
    const int32_t margins = space.ToPixels(2 * margin);
    const Size size = axis.MakeSize(along + margins, across + margins);
    return {std::max(size.width, space.ToPixels(minimumWidth)),
            std::max(size.height, space.ToPixels(minimumHeight))};
}

void GxUiLayout::Arrange(const Rect& rect) {
    const Size room{std::max(rect.GetWidth(), 0), std::max(rect.GetHeight(), 0)};
    const int32_t preferred = axis.Along(Measure()), available = axis.Along(room);
    const float shrink = preferred > available ? float(available) / preferred : 1;
    // A preferred 200 in a room of 150 shrinks by 0.75 and leaves no extra. In 260 it leaves 60,
    // which weights of 1 and 2 split into 20 and 40.
    const int64_t extra = std::max(available - int32_t(preferred * shrink), 0);
    int64_t totalWeight = 0;
    for (const Item& item : items)
        totalWeight += item.Counts() ? item.weight : 0;

    const Point corner{rect.Left, rect.Top};
    const int32_t border = space.ToPixels(margin);
    const int32_t thickness = std::max(axis.Across(room) - 2 * border, 0);
    int32_t position = axis.Along(corner) + int32_t(border * shrink);
    for (const Item& item : items) {
        if (!item.Counts())
            continue;
        // Rounded down: 100 over three equal weights gives 33 each, and one pixel stays empty at
        // the end.
        const int64_t share = totalWeight > 0 ? extra * item.weight / totalWeight : 0;
        const int32_t length = int32_t(axis.Along(Measure(item)) * shrink) + int32_t(share);
        const Rect place = MakeRect(axis.MakePoint(position, axis.Across(corner) + border),
                                    axis.MakeSize(length, thickness));
        if (item.window)
            item.window->SetRect(place);
        else if (item.layout)
            item.layout->Arrange(place);
        position += length + space.ToPixels(int32_t(spacing * shrink));
    }
}

}  // namespace UI::Support
