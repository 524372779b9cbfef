/*
 * Measures and places items in a grid, where an item may span columns. GetMinimumSize and Arrange
 * each ask the items for their minimum sizes afresh, so nothing measured is kept between calls.
 * Arrange works in three passes: it collects minimum and stretch for each row and column, lets Fit
 * turn these into final lengths, then walks the cells again and hands each item its rectangle.
 * ForEachItem gives both the same view of the grid, with empty and covered cells left out.
 */
#include "Core/Windows/TableLayout.h"

#include <algorithm>

#include "Core/Assert.h"
#include "Core/Windows/BoxLayout.h"

namespace Core::Windows {
namespace {

// A row or a column.
struct Track {
    int32_t minimum = 0;
    int32_t stretch = 0;
};

struct Sums {
    explicit Sums(const std::vector<Track>& tracks) {
        for (const Track& track : tracks) {
            minimum += track.minimum;
            stretch += track.stretch;
        }
    }
    int32_t minimum = 0;
    int32_t stretch = 0;
};

// Turns the minimum of each track into its length. Without enough room all of them, and the gaps
// between them, shrink by the factor that is returned.
float Fit(std::vector<Track>& tracks, int32_t needed, int32_t room) {
    // Too little room: 100 for 200 gives 0.5, and nothing is spare. Enough room: 300 for 200
    // leaves 100, which stretches of 1 and 3 split into 25 and 75. Fractions are cut off, so some
    // pixels may stay unused.
    float shrink = room < needed ? float(room) / needed : 1;
    int32_t spare = room - int32_t(needed * shrink);
    int32_t stretch = Sums(tracks).stretch;
    for (Track& track : tracks) {
        track.minimum = int32_t(track.minimum * shrink);
        if (stretch > 0)
            track.minimum += int32_t(float(track.stretch) / stretch * spare);
    }
    return shrink;
}

}  // namespace

TableLayout::TableLayout(uint32_t columns, uint32_t rows)
    : Columns(columns), Rows(rows), cells(size_t(columns) * rows) {
    // By default the table itself takes spare room both ways inside another layout.
    Stretch = {1, 1};
}

template <typename Item>
Item* TableLayout::SetItem(std::unique_ptr<Item> item, uint32_t column, uint32_t row) {
    CORE_ASSERT("Core/Library/Core/Windows/TableLayout", column < Columns && row < Rows);
    Item* added = item.get();
    // Destroys the item that was in the cell, so pointers handed out for it end here.
    cells[size_t(row) * Columns + column] = std::move(item);
    return added;
}

LayoutWindowItem* TableLayout::SetWindow(WindowHandle window, Size size, Point stretch,
                                         uint32_t column, uint32_t row, uint32_t flags) {
    LayoutWindowItem* item = SetItem(std::make_unique<LayoutWindowItem>(), column, row);
    item->Window = window;
    item->MinimumSize = size;
    item->Stretch = stretch;
    item->Flags = flags;
    return item;
}

LayoutWindowItem* TableLayout::SetWindowWithSizeCallback(WindowHandle window,
                                                         std::function<Size()> callback,
                                                         Point stretch, uint32_t column,
                                                         uint32_t row) {
    LayoutWindowItem* item =
        SetWindow(window, {}, stretch, column, row, LayoutWindowItem::NotTaller);
    item->SizeCallback = std::move(callback);
    return item;
}

BoxLayout* TableLayout::AddBoxLayout(uint32_t column, uint32_t row) {
    BoxLayout* layout = SetItem(std::make_unique<BoxLayout>(BoxLayout::Horizontal), column, row);
    layout->Margin = 0;
    return layout;
}

void TableLayout::ForEachItem(uint32_t row,
                              const std::function<void(LayoutItem&, uint32_t)>& call) const {
    for (uint32_t column = 0; column < Columns;) {
        LayoutItem* item = cells[size_t(row) * Columns + column].get();
        if (item)
            call(*item, column);
        // Cells under a spanning item are skipped, even if filled. At least one column is passed,
        // so a span of 0 cannot stall the loop.
        column += item ? std::max(item->ColumnSpan, 1) : 1;
    }
}

void TableLayout::SetHidden(bool hidden) {
    Hidden = hidden;
    for (auto& item : cells) {
        if (item)
            item->SetHidden(hidden);
    }
}

Size TableLayout::GetMinimumSize(WindowHandle window) const {
    if (Hidden)
        return {};
    int32_t margins = 2 * ScaleForDpi(window, Margin);
    Size total{margins + int32_t(Columns - 1) * Spacing, margins + int32_t(Rows - 1) * Spacing};
    std::vector<int32_t> widths(Columns);
    for (uint32_t row = 0; row < Rows; ++row) {
        int32_t height = 0;
        ForEachItem(row, [&](LayoutItem& item, uint32_t column) {
            Size size = item.GetMinimumSize(window);
            height = std::max(height, size.height);
            // An item over several columns asks an equal part of each: 100 over two raises both to
            // at least 50.
            for (int32_t i = 0; i < item.ColumnSpan; ++i)
                widths[column + i] = std::max(widths[column + i], size.width / item.ColumnSpan);
        });
        total.height += height;
    }
    for (int32_t width : widths)
        total.width += width;
    return total;
}

void TableLayout::Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width,
                          int32_t height) {
    std::vector<Track> columns(Columns);
    std::vector<Track> rows(Rows);
    int32_t widest = 0;  // items of one row, side by side
    for (uint32_t row = 0; row < Rows; ++row) {
        int32_t rowWidth = 0;
        ForEachItem(row, [&](LayoutItem& item, uint32_t column) {
            Size size = item.GetMinimumSize(window);
            rowWidth += size.width;
            rows[row].minimum = std::max(rows[row].minimum, size.height);
            if (!item.Hidden)
                rows[row].stretch = std::max(rows[row].stretch, item.Stretch.y);
            // Items over several columns count only in the width of their row; what they need is
            // shared out below.
            if (item.ColumnSpan == 1) {
                columns[column].minimum = std::max(columns[column].minimum, size.width);
                columns[column].stretch = std::max(columns[column].stretch, item.Stretch.x);
            }
        });
        widest = std::max(widest, rowWidth);
    }
    // What items over several columns need beyond these.
    Sums sums(columns);
    // Columns of 50 and 60 under an item of 150 lack 40. Stretches of 1 and 3 take 10 and 30 of
    // it; without stretch each column gets 20.
    int32_t extra = std::max(widest - sums.minimum, 0);
    for (Track& column : columns) {
        column.minimum +=
            sums.stretch > 0 ? column.stretch * extra / sums.stretch : extra / int32_t(Columns);
    }

    int32_t margin = ScaleForDpi(window, Margin);
    int32_t neededWidth = 2 * margin + int32_t(Columns - 1) * Spacing + sums.minimum + extra;
    int32_t neededHeight = 2 * margin + int32_t(Rows - 1) * Spacing + Sums(rows).minimum;
    // Fit overwrites each minimum with the final length, so the needed sizes must be summed
    // before.
    int32_t columnGap = int32_t(Spacing * Fit(columns, neededWidth, width));
    int32_t rowGap = int32_t(Spacing * Fit(rows, neededHeight, height));

    y += margin;
    for (uint32_t row = 0; row < Rows; ++row) {
        int32_t left = x + margin;
        uint32_t next = 0;
        ForEachItem(row, [&](LayoutItem& item, uint32_t column) {
            // Moves on past every column before this item's, empty or covered ones included, with
            // a gap after each.
            for (; next < column; ++next)
                left += columns[next].minimum + columnGap;
            // The gaps inside a span belong to the item: 50 and 60 with a gap of 7 give 117.
            int32_t itemWidth = (item.ColumnSpan - 1) * columnGap;
            for (int32_t i = 0; i < item.ColumnSpan; ++i)
                itemWidth += columns[column + i].minimum;
            item.Arrange(window, left, y, itemWidth, rows[row].minimum);
        });
        y += rows[row].minimum + rowGap;
    }
}

}  // namespace Core::Windows
