#pragma once

#include "Core/Types/Collections/PtrArrayList.h"
#include "Core/Windows/LayoutItem.h"

namespace Core::Windows {

namespace Controls {
class PushButton;
}
class TableLayout;

// Items in a row or column, in the order in which they were added.
class BoxLayout : public LayoutItem {
public:
    enum Orientations : int32_t { Horizontal, Vertical };
    explicit BoxLayout(Orientations orientation);

    LayoutWindowItem* AddWindow(WindowHandle window, Size size, Point stretch = {},
                                uint32_t flags = 0);
    LayoutWindowItem* AddSpace(Size size, Point stretch = {});
    // Nested layouts have no margin and take their share of the spare room.
    BoxLayout* AddBoxLayout(Orientations orientation);
    TableLayout* AddTableLayout(uint32_t columns, uint32_t rows);
    void AddButtonPair(Controls::PushButton& first, Controls::PushButton& second);

    void SetHidden(bool hidden) override;
    Size GetMinimumSize(WindowHandle window) const override;
    void Arrange(WindowHandle window, int32_t x, int32_t y, int32_t width, int32_t height) override;

    Types::Collections::PtrArrayList<LayoutItem> Items;
    Orientations Orientation;
    int32_t Margin = 12;  // around all items
    int32_t Spacing;      // between them; not scaled, so that it is what the controls were made for
};

}  // namespace Core::Windows
