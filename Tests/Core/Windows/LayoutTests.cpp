/*
 * Checks the arithmetic of box and table layouts without opening a window: the items are bare
 * spaces or get an empty handle, so sizes follow from minimum, stretch, margin and spacing alone.
 * The tests build a layout, ask for its minimum size or arrange it in a rectangle, and compare the
 * Cell found in the items afterwards.
 */
#include <vector>

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/TableLayout.h"

#include <gtest/gtest.h>

namespace {

using namespace Core::Windows;
using Native::Rect;

// Stretching items share the whole room that the fixed ones leave, not just the surplus over their
// minimums: 100 - 20 = 80 is split 1:3 into 20 and 60. With a room of 30 for minimums of 40,
// lengths shrink by 30/40, and 7.5 is expected as 8.
TEST(LayoutTests, SharesTheRoomOfABoxByStretch) {
    struct {
        int room;
        std::vector<std::pair<int, int>> items;  // minimum and stretch
        std::vector<int> lengths;
    } cases[] = {
        {100, {{20, 0}, {10, 1}, {10, 3}}, {20, 20, 60}},
        {30, {{20, 0}, {10, 1}, {10, 3}}, {15, 8, 8}},
        {100, {{50, 1}, {10, 1}}, {50, 50}},
        {100, {{70, 1}, {10, 1}}, {70, 30}},
        // What the first takes beyond its share must not come from the second's minimum.
        {100, {{70, 1}, {30, 1}, {0, 1}}, {70, 30, 0}},
    };
    for (auto& [room, items, lengths] : cases) {
        BoxLayout layout(BoxLayout::Horizontal);
        layout.Margin = layout.Spacing = 0;
        std::vector<LayoutWindowItem*> added;
        for (auto [minimum, stretch] : items)
            added.push_back(layout.AddSpace({minimum, 10}, {stretch, 0}));
        layout.Arrange({}, 5, 0, room, 40);
        int x = 5;
        for (size_t i = 0; i < added.size(); ++i) {
            EXPECT_EQ(added[i]->Cell, (Rect{x, 0, lengths[i], 40})) << room << " " << i;
            x += lengths[i];
        }
    }
}

TEST(LayoutTests, LeavesHiddenItemsOutOfABox) {
    BoxLayout layout(BoxLayout::Vertical);
    layout.AddSpace({100, 14});
    BoxLayout* buttons = layout.AddBoxLayout(BoxLayout::Horizontal);
    buttons->AddSpace({75, 23});
    buttons->AddSpace({75, 23});
    EXPECT_EQ(layout.GetMinimumSize({}), (Size{156 + 24, 14 + 7 + 23 + 24}));
    // A hidden row also gives up the spacing of 7 before it, which leaves 100 + 24 by 14 + 24.
    buttons->SetHidden(true);
    EXPECT_EQ(layout.GetMinimumSize({}), (Size{124, 38}));
}

TEST(LayoutTests, AlignsTheCellsOfATable) {
    TableLayout layout(2, 2);
    LayoutWindowItem* label = layout.SetWindow({}, {60, 15}, {}, 0, 0);
    LayoutWindowItem* field = layout.SetWindow({}, {50, 21}, {1, 0}, 1, 0);
    LayoutWindowItem* longer = layout.SetWindow({}, {80, 15}, {}, 0, 1);
    BoxLayout* nested = layout.AddBoxLayout(1, 1);
    LayoutWindowItem* inner = nested->AddSpace({10, 30}, {1, 0});
    EXPECT_EQ(layout.GetMinimumSize({}), (Size{24 + 80 + 7 + 50, 24 + 21 + 7 + 30}));

    layout.Arrange({}, 0, 0, 261, 182);  // 100 x 100 more than that
    EXPECT_EQ(label->Cell, (Rect{12, 12, 80, 21}));
    EXPECT_EQ(field->Cell, (Rect{99, 12, 150, 21}));
    EXPECT_EQ(longer->Cell, (Rect{12, 40, 80, 130}));
    EXPECT_EQ(inner->Cell, (Rect{99, 40, 150, 130}));

    // Below the minimum of 161, columns and spacing shrink by 80/161 and are rounded down (80 to
    // 39, 7 to 3, 50 to 24), while the margin stays 12.
    layout.Arrange({}, 0, 0, 80, 41);  // half
    EXPECT_EQ(field->Cell, (Rect{12 + 39 + 3, 12, 24, 10}));
}

TEST(LayoutTests, GivesItemsOfATableSeveralColumns) {
    TableLayout layout(3, 2);
    layout.Margin = 0;
    for (uint32_t column = 0; column < 3; ++column)
        layout.SetWindow({}, {20, 10}, {column == 1, 0}, column, 0);
    LayoutWindowItem* wide = layout.SetWindow({}, {100, 10}, {}, 0, 1);
    wide->ColumnSpan = 2;
    LayoutWindowItem* last = layout.SetWindow({}, {20, 10}, {}, 2, 1);
    // The 100 of the wide item is split evenly over its two columns and the gap comes on top, so
    // its cell below is 107 wide.
    EXPECT_EQ(layout.GetMinimumSize({}), (Size{50 + 7 + 50 + 7 + 20, 27}));
    layout.Arrange({}, 0, 0, 134, 27);
    EXPECT_EQ(wide->Cell, (Rect{0, 17, 107, 10}));
    EXPECT_EQ(last->Cell, (Rect{114, 17, 20, 10}));
}

}  // namespace
