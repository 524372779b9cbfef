#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "Core/Windows/LayoutItem.h"

namespace Core::Windows {

class BoxLayout;

// Items in the cells of a grid. Each column is as wide as its widest item, each row as high as its
// highest; spare room goes to those with items that stretch. Filling a cell replaces its item.
class TableLayout : public LayoutItem {
public:
    TableLayout(uint32_t columns, uint32_t rows);

    LayoutWindowItem* SetWindow(WindowHandle window, Size size, Point stretch, uint32_t column,
                                uint32_t row, uint32_t flags = 0);
    // Not taller than the callback says, and centred.
    LayoutWindowItem* SetWindowWithSizeCallback(WindowHandle window, std::function<Size()> callback,
                                                Point stretch, uint32_t column, uint32_t row);
    BoxLayout* AddBoxLayout(uint32_t column, uint32_t row);  // horizontal, without a margin

    void SetHidden(bool hidden) override;
    Size GetMinimumSize(WindowHandle window) const override;
    void Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) override;

    const uint32_t Columns;
    const uint32_t Rows;
    int32_t Margin = 12;
    int32_t Spacing = 7;  // not scaled

private:
    template <typename Item>
    Item* SetItem(std::unique_ptr<Item> item, uint32_t column, uint32_t row);
    // Calls with each item of a row and its first column; empty cells are left out.
    void ForEachItem(uint32_t row, const std::function<void(LayoutItem&, uint32_t)>& call) const;

    std::vector<std::unique_ptr<LayoutItem>> cells;  // row by row
};

}  // namespace Core::Windows
