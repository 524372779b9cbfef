/*
 * Flattens menu trees into short strings, so that one comparison covers which entries are there,
 * their order and their nesting. A submenu becomes the outline of its own items in parentheses,
 * found by recursion. The test raises Available flags on one table step by step, so each
 * expectation rests on the flags set before it.
 */
#include <gtest/gtest.h>

#include "UI/Support/Actions/MenuItems.h"
#include "UI/Support/Actions/UserActionTable.h"

namespace UI::Support {
namespace {

// "x" for an action and "-" for a separator
std::string Outline(const MenuItems::List& items) {
    std::string text;
    for (const MenuItem& item : items)
        text += item.action ? "x" : item.IsSeparator() ? "-" : "(" + Outline(item.items) + ")";
    return text;
}

TEST(MenuItemsTests, MenusOverTheStageListOnlyWhatApplies) {
    UserActionTable actions;
    const auto getSelecting = [&] {
        return Outline(MenuItems::KeepAvailable(MenuItems::GetSelecting(actions)));
    };
    EXPECT_EQ(getSelecting(), "");
    actions.SelectAllByFixtureType.Available = true;
    EXPECT_EQ(getSelecting(), "(x)");
    actions.SelectAllByLayerAction.Available = actions.DeselectAction.Available = true;
    EXPECT_EQ(getSelecting(), "(x-x)x");

    actions.DeleteAction.Available = actions.ClearPlotAdjustmentsAction.Available = true;
    actions.MeasureAction.Available = true;
    EXPECT_EQ(Outline(MenuItems::KeepAvailable(MenuItems::GetEditing(actions))), "x-(x)-x");

    // The list is not passed through KeepAvailable here, so entries show whatever their flags. One
    // mapping adds a submenu and one more action after it.
    EXPECT_EQ(Outline(MenuItems::GetMapping(actions, {})), "xx-x");
    EXPECT_EQ(Outline(MenuItems::GetMapping(actions, {actions.Grid})), "xx-(x)xx");
}

}  // namespace
}  // namespace UI::Support
