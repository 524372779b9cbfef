#include "Core/Windows/BoxLayout.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/TableLayout.h"

namespace Core::Windows {
namespace {

struct Share {
    LayoutItem* item;
    int32_t minimum;
    int32_t stretch;
    int32_t length = 0;
};

// Gives out the room by stretch, but to each item at least what it needs. Without enough room for
// that all shrink alike.
void Distribute(std::vector<Share>& shares, int32_t room) {
    int32_t needed = 0;
    int32_t stretch = 0;
    for (Share& share : shares) {
        share.length = share.minimum;
        needed += share.minimum;
        stretch += share.stretch;
    }
    if (room < needed) {
        for (Share& share : shares)
            share.length = int32_t(float(share.minimum) * room / needed + 0.5f);
        return;
    }
    int32_t spare = room;
    for (const Share& share : shares) {
        if (share.stretch == 0)
            spare -= share.minimum;
    }
    // Items that need more than their share take it from the others, which may bring these below
    // their minimum in turn.
    std::vector<Share*> open;
    for (Share& share : shares) {
        if (share.stretch > 0)
            open.push_back(&share);
    }
    for (size_t before = 0; before != open.size();) {
        before = open.size();
        int32_t taken = 0;
        int32_t left = stretch;
        std::erase_if(open, [&](Share* share) {
            share->length = int32_t(float(share->stretch) * spare / stretch + 0.5f);
            if (share->length >= share->minimum)
                return false;
            share->length = share->minimum;
            taken += share->minimum;
            left -= share->stretch;
            return true;
        });
        spare -= taken;
        stretch = left;
    }
}

}  // namespace

BoxLayout::BoxLayout(Orientations orientation)
    : Orientation(orientation), Spacing(orientation == Vertical ? 7 : 6) {
    Stretch = {1, 1};
}

LayoutWindowItem* BoxLayout::AddWindow(WindowHandle window, Size size, Point stretch,
                                       uint32_t flags) {
    LayoutWindowItem* item = AddSpace(size, stretch);
    item->Window = window;
    item->Flags = flags;
    return item;
}

LayoutWindowItem* BoxLayout::AddSpace(Size size, Point stretch) {
    LayoutWindowItem* item = Items.Add(std::make_unique<LayoutWindowItem>());
    item->MinimumSize = size;
    item->Stretch = stretch;
    return item;
}

BoxLayout* BoxLayout::AddBoxLayout(Orientations orientation) {
    BoxLayout* layout = Items.Add(std::make_unique<BoxLayout>(orientation));
    layout->Margin = 0;
    return layout;
}

TableLayout* BoxLayout::AddTableLayout(uint32_t columns, uint32_t rows) {
    TableLayout* layout = Items.Add(std::make_unique<TableLayout>(columns, rows));
    layout->Margin = 0;
    return layout;
}

void BoxLayout::AddButtonPair(Controls::PushButton& first, Controls::PushButton& second) {
    AddWindow(first, first.GetPreferredSize());
    AddWindow(second, second.GetPreferredSize());
}

void BoxLayout::SetHidden(bool hidden) {
    Hidden = hidden;
    for (LayoutItem* item : Items)
        item->SetHidden(hidden);
}

Size BoxLayout::GetMinimumSize(WindowHandle window) const {
    if (Hidden)
        return {};
    Size sum;
    Size largest;
    int32_t count = 0;
    for (LayoutItem* item : Items) {
        if (item->Hidden)
            continue;
        Size size = item->GetMinimumSize(window);
        sum.width += size.width;
        sum.height += size.height;
        largest.width = std::max(largest.width, size.width);
        largest.height = std::max(largest.height, size.height);
        ++count;
    }
    int32_t margins = ScaleForDpi(window, 2 * Margin);
    int32_t gaps = std::max(count - 1, 0) * Spacing;
    if (Orientation == Vertical)
        return {margins + largest.width, margins + sum.height + gaps};
    return {margins + sum.width + gaps, margins + largest.height};
}

void BoxLayout::Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) {
    bool vertical = Orientation == Vertical;
    std::vector<Share> shares;
    for (LayoutItem* item : Items) {
        if (item->Hidden)
            continue;
        Size size = item->GetMinimumSize(window);
        shares.push_back({item, vertical ? size.height : size.width,
                          vertical ? item->Stretch.y : item->Stretch.x});
    }
    int32_t margin = ScaleForDpi(window, Margin);
    int32_t gaps = std::max(int32_t(shares.size()) - 1, 0) * Spacing;
    Distribute(shares, std::max((vertical ? height : width) - 2 * margin - gaps, 0));

    x += margin;
    y += margin;
    width = std::max(width - 2 * margin, 0);
    height = std::max(height - 2 * margin, 0);
    for (const Share& share : shares) {
        if (vertical) {
            share.item->Arrange(window, x, y, width, share.length);
            y += share.length + Spacing;
        } else {
            share.item->Arrange(window, x, y, share.length, height);
            x += share.length + Spacing;
        }
    }
}

}  // namespace Core::Windows
